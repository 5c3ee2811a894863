/*
 * Draws a reply while it is being written, and the line that tells how long a host has thought.
 * LiveReply takes what there is from the store, in the order thoughts, loading, tool and text, and
 * shows three dots while there is none of these. ThoughtLine also serves finished messages, where
 * live is not set.
 */
import { Icon, useNow } from '@/components';
import { elapsedReasoningMs } from '@/core/calls';
import { hostChatStateStore } from '@/stores';
import './liveReply.css';

/** What there is of the reply that is being written. It alone draws again with each word. */
export function LiveReply({ name }: { name: string }) {
  const live = hostChatStateStore((state) => state.live);
  // Keeps the seconds counting when no new words come. It stands before the return below because
  // hooks may not be skipped.
  const now = useNow(1000);
  if (!live) return null;
  const { reasoning, reasoningSince, loading, tool, text } = live;
  // Text of nothing but spaces counts as none, so the dots stay.
  const hasText = text.trim() !== '';
  return (
    <>
      {reasoning && (
        <ThoughtLine
          text={reasoning}
          ms={elapsedReasoningMs(live, now)}
          live={reasoningSince !== undefined}
        />
      )}
      {loading && (
        <p className="qn-live-reply__doing">
          <Icon name="spinner" size={16} className="qn-live-reply__spinner" />
          {loading}
        </p>
      )}
      {tool && (
        <p className="qn-live-reply__doing">
          <Icon name="wrench" size={16} />
          {tool}…
        </p>
      )}
      {hasText && <p className="qn-message__text qn-live-reply__text">{text}</p>}
      {!reasoning && !loading && !tool && !hasText && (
        <p
          className="qn-message__text qn-live-reply__dots"
          role="img"
          aria-label={`Waiting for ${name}`}
        >
          <i />
          <i />
          <i />
        </p>
      )}
    </>
  );
}

interface ThoughtLineProps {
  text: string;
  ms?: number;
  live?: boolean;
}

/** How long a host has thought, with the thoughts folded away. */
export function ThoughtLine({ text, ms = 0, live }: ThoughtLineProps) {
  // While live, 400 ms shows as 1 s. Once finished, anything under 1000 ms, or no time at all,
  // reads just "Thought", and 2600 ms reads "Thought for 3 s".
  const seconds = Math.max(1, Math.round(ms / 1000));
  const label = live
    ? `Thinking… ${seconds} s`
    : ms >= 1000
      ? `Thought for ${seconds} s`
      : 'Thought';
  // The chat's log announces its changes, so aria-live is off while the seconds run, or a screen
  // reader could read out each one.
  const line = (
    <>
      <Icon name="lightbulb" size={16} />
      <span aria-live={live ? 'off' : undefined}>{label}</span>
    </>
  );
  // Without any thoughts to unfold, the line stands alone.
  if (!text) return <p className="qn-thought">{line}</p>;
  return (
    <details className="qn-thought">
      <summary>{line}</summary>
      <p>{text}</p>
    </details>
  );
}
