import { createEmitter } from '@/core/flow';
import type { ProviderKind } from './placement';

/** The last known way to a provider and how it went; kept for the session. */
export interface ModelStatus {
  route: 'direct' | 'via-device';
  state: 'ok' | 'model-error' | 'unreachable' | 'device-offline';
  /** The device it runs on, when it is placed. */
  deviceId?: string;
  deviceName?: string;
  /** A sentence for the listener. */
  detail?: string;
  /** Its fallback has taken over. */
  fellBack?: boolean;
  at: number;
}

export interface ModelStatusChange {
  kind: ProviderKind;
  id: string;
  status: ModelStatus;
  prev?: ModelStatus;
}

const statuses = new Map<string, { kind: ProviderKind; id: string; status: ModelStatus }>();
const events = createEmitter<{ change: ModelStatusChange }>();

export function getModelStatus(kind: ProviderKind, id: string): ModelStatus | undefined {
  return statuses.get(`${kind}:${id}`)?.status;
}

export const listModelStatuses = () => [...statuses.values()];

/** A changed detail alone is no news: the same failure words itself anew with every request. */
export function setModelStatus(
  kind: ProviderKind,
  id: string,
  status: Omit<ModelStatus, 'at'> & { at?: number },
): void {
  const prev = getModelStatus(kind, id);
  const next = { ...status, at: status.at ?? Date.now() };
  statuses.set(`${kind}:${id}`, { kind, id, status: next });
  const isNews =
    prev?.route !== next.route ||
    prev.state !== next.state ||
    prev.deviceId !== next.deviceId ||
    Boolean(prev.fellBack) !== Boolean(next.fellBack);
  if (isNews) events.emit('change', { kind, id, status: next, prev });
}

export function onModelStatus(handler: (change: ModelStatusChange) => void): () => void {
  return events.on('change', handler);
}

/** Marks a provider whose fallback answered, so that the screens say so. */
export function markFellBack(kind: ProviderKind, id: string): void {
  const status = getModelStatus(kind, id);
  if (status && !status.fellBack) setModelStatus(kind, id, { ...status, fellBack: true });
}
