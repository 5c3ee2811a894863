import { classNames } from '@/components';
import {
  isLocalModel,
  isPlaceable,
  type ModelProvider,
  type ProviderKind,
  placedOn,
  useModelState,
} from '@/core/brains';
import { useMyDeviceId } from '@/stores';
import { reachStatus } from './reachTexts';
import './modelStatusLine.css';

interface ModelStatusLineProps {
  kind: ProviderKind;
  provider: ModelProvider;
  /** To name the one that stands in. */
  providers: readonly ModelProvider[];
  /** Whether this device understands speech by itself. */
  recognizer?: boolean;
}

/**
 * Whether a model at home can be reached. The answer comes by itself: its line is there before, so
 * that nothing moves, and it never scrolls the page.
 */
export function ModelStatusLine({ kind, provider, providers, recognizer }: ModelStatusLineProps) {
  const status = useModelState(({ statuses }) => statuses[`${kind}:${provider.id}`]);
  const me = useMyDeviceId();
  if (!isLocalModel(kind, provider) && !(status && isPlaceable(kind, provider))) return null;
  const reach =
    status &&
    reachStatus(kind, status, {
      here: placedOn(kind, provider)?.deviceId === me,
      fallbackName: providers.find(({ id }) => id === provider.fallbackId)?.name,
      recognizer,
    });
  return (
    <p className={classNames('qn-reach', reach && `qn-reach--${reach.tone}`)} role="status">
      {reach?.text}
    </p>
  );
}
