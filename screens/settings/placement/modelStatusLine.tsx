import { useMyDeviceId } from '@/app/stores';
import {
  isPlaceable,
  type ModelProvider,
  type ProviderKind,
  placedOn,
  useModelState,
} from '@/core/brains';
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

/** Whether a model at home can be reached. It comes by itself, so it never scrolls the page. */
export function ModelStatusLine({ kind, provider, providers, recognizer }: ModelStatusLineProps) {
  const status = useModelState(({ statuses }) => statuses[`${kind}:${provider.id}`]);
  const me = useMyDeviceId();
  if (!status || !isPlaceable(kind, provider)) return null;
  const { tone, text } = reachStatus(kind, status, {
    here: placedOn(kind, provider)?.deviceId === me,
    fallbackName: providers.find(({ id }) => id === provider.fallbackId)?.name,
    recognizer,
  });
  return (
    <p className={`qn-reach qn-reach--${tone}`} role="status">
      {text}
    </p>
  );
}
