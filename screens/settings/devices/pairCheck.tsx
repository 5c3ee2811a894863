import { useEffect, useState } from 'react';
import { Button, type ButtonProps, Notice } from '@/components';
import {
  approvalProblemText,
  type DeviceRecord,
  devicesManager,
  type OutgoingPairing,
} from '@/core/devices';
import './pairCheck.css';

interface PairCodeProps {
  /** Missing until both devices know it. */
  code?: string;
  label?: string;
}

/** Read out digit by digit, since it is compared with another screen. */
export function PairCode({ code, label = 'Code' }: PairCodeProps) {
  const groups = code?.split(/[\s-]+/).filter(Boolean);
  const spoken = groups?.map((group) => [...group].join(' ')).join(', ') ?? 'not here yet';
  return (
    <p className="qn-pair-code" data-loading={!groups || undefined}>
      <span className="qn-unseen">{`${label}: ${spoken}`}</span>
      {(groups ?? ['···', '··· ']).map((group) => (
        <span key={group} aria-hidden="true">
          {group.trim()}
        </span>
      ))}
    </p>
  );
}

/** Longer than a press takes that was meant for what stood there before. */
const restMs = 700;

/** Comes with the code, wherever the listener's finger is by then: it takes no press at once. */
export function CodeButton({ disabled, ...button }: ButtonProps) {
  const [rests, setRests] = useState(true);
  useEffect(() => {
    const end = setTimeout(() => setRests(false), restMs);
    return () => clearTimeout(end);
  }, []);
  return <Button variant="primary" disabled={rests || disabled} {...button} />;
}

interface PairCheckProps {
  device: DeviceRecord;
  approval?: OutgoingPairing;
  onRetry(): void;
}

/** The code of a device that asks to join, as far as the two have got. */
export function PairCheck({ device: { name }, approval, onRetry }: PairCheckProps) {
  if (approval?.stage === 'code')
    return (
      <div className="qn-pair-check">
        <PairCode code={approval.code} label={`Code for ${name}`} />
        <p>
          Check this code shows on <b>{name}</b>.
        </p>
      </div>
    );
  const problem = approvalProblemText(approval?.problem, name);
  if (approval?.stage === 'offline')
    return (
      <Notice role="status" icon="cloud-off">
        {problem}
      </Notice>
    );
  if (approval?.stage === 'failed')
    return (
      <Notice
        role="status"
        tone="warm"
        icon="circle-alert"
        actions={
          <Button size="sm" variant="ghost" onClick={onRetry}>
            Try again
          </Button>
        }
      >
        {problem}
      </Notice>
    );
  return (
    <div className="qn-pair-check" aria-busy="true">
      <PairCode label={`Code for ${name}`} />
      <p>Connecting to {name}…</p>
    </div>
  );
}

/**
 * Runs the check of codes with a device, and anew when it comes back. Once the listener has answered,
 * what it showed stays to be read until the question is gone.
 */
export function usePairing(
  device: DeviceRecord | undefined,
  isAnswered: boolean,
): { approval?: OutgoingPairing; retry(): void } {
  const { phase, approvals } = devicesManager.store();
  const { id, online } = device ?? {};
  const isReady = phase === 'ready';
  // biome-ignore lint/correctness/useExhaustiveDependencies: a device that comes or goes is paired again
  useEffect(() => {
    if (id && isReady) pair(id);
  }, [id, online, isReady]);
  const current = approvals?.get(id ?? '');
  const [last, setLast] = useState(current);
  if (!isAnswered && current !== last) setLast(current);
  return { approval: isAnswered ? last : current, retry: () => id && pair(id) };
}

/** How it goes shows in the approvals. */
const pair = (id: string) => void devicesManager.pair(id).catch(() => {});
