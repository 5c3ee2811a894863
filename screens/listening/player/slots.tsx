import { type ComponentType, Suspense, useState } from 'react';
import { lazyScreen } from '@/components';
import { quickAnswersStore } from '@/stores';

/** Calling the station, and writing to its hosts. */
export { CallButtons } from '../../talk/callButtons';

const Nothing = () => null;
const cards = lazyScreen(
  () =>
    import('../quickAnswers/quickAnswers').catch(() => ({
      QuickAnswers: Nothing,
    })),
  'QuickAnswers',
);
const chip = lazyScreen(
  () =>
    import('../quickAnswers/quickAnswersChip').catch(() => ({
      QuickAnswersChip: Nothing,
    })),
  'QuickAnswersChip',
);

/** Nothing is fetched before the first card; from then on it stays, so that the last one can leave. */
function fromFirstCard<Props extends object>(Content: ComponentType<Props>) {
  return (props: Props) => {
    const wanted = quickAnswersStore((state) => state.cards.length > 0);
    const [shown, setShown] = useState(wanted);
    if (wanted && !shown) setShown(true);
    return shown ? (
      <Suspense>
        <Content {...props} />
      </Suspense>
    ) : null;
  };
}

/** What the hosts speak of, with its answers as buttons. */
export const QuickAnswers = fromFirstCard(cards.screen);
export const QuickAnswersChip = fromFirstCard(chip.screen);
