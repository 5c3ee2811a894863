/*
 * Draws the words of a call as a log that scrolls, with the listener's unfinished words last. A
 * host's line that has text gets a button that hands the whole line to onReport. Two effects keep
 * the end in sight: one follows new lines and partial words, the other follows changes in the size
 * of the log.
 */
import { useEffect, useRef } from 'react';
import { IconButton, scrollBehavior } from '@/components';
import type { CallLine, CallState } from '@/core/calls';
import { hostsStore } from '@/stores';
import './captions.css';

interface CaptionsProps {
  call: CallState;
  onReport(line: CallLine): void;
}

/** What both sides have said. */
export function Captions({ call, onReport }: CaptionsProps) {
  const { lines, partial, error, scripted, status } = call;
  const hosts = hostsStore((state) => state.hosts);
  const end = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new line is to be seen
  useEffect(() => {
    // The target is the empty element after the last line. With "nearest" nothing moves when it is
    // already in view.
    end.current?.scrollIntoView({ behavior: scrollBehavior(), block: 'nearest' });
  }, [lines.length, partial]);
  // The typing field takes room from them.
  useEffect(() => {
    // The marker at the end is a direct child of the log, so its parent is the element that
    // scrolls. Wrapping the marker in another element would break this.
    const log = end.current?.parentElement;
    if (!log) return;
    // When the log gets smaller its scroll position stays, which would leave the newest lines
    // below the edge. An observer also reports once when it starts, so the log opens at its end.
    const resized = new ResizeObserver(() => log.scrollTo(0, log.scrollHeight));
    resized.observe(log);
    return () => resized.disconnect();
  }, []);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls what the eye does
    <div className="qn-captions" role="log" aria-label="Captions" tabIndex={0}>
      {error && <p className="qn-captions__note">{error}</p>}
      {scripted && status !== 'ended' && (
        <p className="qn-captions__note">
          Your hosts have no AI brain set up, so they can take song requests and notes only.
        </p>
      )}
      {lines.map((line) =>
        line.who === 'you' ? (
          <p key={line.id} className="qn-captions__you">
            {line.text}
          </p>
        ) : (
          <div key={line.id} className="qn-captions__host">
            <b>{hosts.find(({ id }) => id === line.hostId)?.name ?? 'Host'}</b>
            {line.text.trim() && (
              <IconButton
                icon="flag"
                size="sm"
                label="Report this reply"
                onClick={() => onReport(line)}
              />
            )}
            <p>{line.text}</p>
          </div>
        ),
      )}
      {partial && <p className="qn-captions__you qn-captions__you--partial">{partial}</p>}
      <div ref={end} />
    </div>
  );
}
