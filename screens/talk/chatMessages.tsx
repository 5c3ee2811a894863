/*
 * Draws the messages of the chat, and under a host's message what came with it: a notice,
 * something remembered, a proposed change or an offer. A pending message shows LiveReply, which
 * reads the growing text from the store by itself; once finished, the message shows its own
 * thought and text. One report sheet serves them all: a message hands up what is to be reported,
 * and ChatMessages adds the station's name.
 */
import { memo, useCallback, useState } from 'react';
import { Avatar, Icon, IconButton, Link } from '@/components';
import type { ChatMessage } from '@/core/calls';
import { hostsStore, useCurrentStation } from '@/stores';
import { ReportSheet, type ReportTarget } from '../listening/player/reportSheet';
import { ChatActionCard } from './chatActionCard';
import { useStationHosts } from './chatHosts';
import { FocusOfferCard } from './focusOfferCard';
import { LiveReply, ThoughtLine } from './liveReply';
import './chatMessages.css';

interface ChatMessagesProps {
  messages: readonly ChatMessage[];
  /** The listener goes to another page. */
  onLeave(): void;
}

export function ChatMessages({ messages, onLeave }: ChatMessagesProps) {
  const [reported, setReported] = useState<ReportTarget>();
  const stationName = useCurrentStation()?.name;
  // Message is memoized, so this function has to stay the same between drawings. A new one each
  // time would draw all messages again, for instance whenever the report sheet opens or closes.
  // The same goes for onLeave, which the caller must keep steady.
  const report = useCallback(
    (target: ReportTarget) => setReported({ ...target, stationName }),
    [stationName],
  );
  return (
    <>
      {messages.map((message) => (
        <Message key={message.id} message={message} onReport={report} onLeave={onLeave} />
      ))}
      <ReportSheet target={reported} onClose={() => setReported(undefined)} />
    </>
  );
}

interface MessageProps extends Pick<ChatMessagesProps, 'onLeave'> {
  message: ChatMessage;
  onReport(target: ReportTarget): void;
}

/**
 * The props are compared by identity, so a message that has changed must come as a new object to
 * be drawn again. The stores that are read inside still cause a drawing of their own.
 */
const Message = memo(({ message, onReport, onLeave }: MessageProps) => {
  const [lead] = useStationHosts();
  // The first of them will answer, though the chat is still finding out with which brain.
  const { who, hostId = lead?.id ?? '', text, at, pending, thought } = message;
  const { notice, remembered, actionId, offer } = message;
  const host = hostsStore(({ hosts }) => hosts.find(({ id }) => id === hostId));
  // This return has to stay below the hooks, for React needs the same hooks in the same order at
  // each drawing.
  if (who === 'you') return <p className="qn-message qn-message--you">{text}</p>;
  return (
    // Read aloud once it is whole, not word by word.
    <div className="qn-message" aria-busy={pending}>
      <div className="qn-message__host">
        <Avatar avatar={host?.avatar} name={host?.name ?? 'Host'} size={28} aria-hidden />
        <b>{host?.name ?? 'Host'}</b>
        {!pending && text.trim() && (
          <IconButton
            icon="flag"
            size="sm"
            label="Report this reply"
            onClick={() => onReport({ lines: [{ hostId, text }], at, reply: 'chat' })}
          />
        )}
      </div>
      {pending ? (
        <LiveReply name={host?.name ?? 'the host'} />
      ) : (
        <>
          {thought && <ThoughtLine {...thought} />}
          {text.trim() && <p className="qn-message__text">{text}</p>}
        </>
      )}
      {notice && <p className="qn-message__notice">{notice}</p>}
      {remembered && (
        <p className="qn-message__notice" role="status">
          <Icon name="brain" size={16} />
          <span>
            Remembered: {remembered}.{' '}
            <Link to="/settings/memory" onClick={onLeave}>
              See what your hosts remember
            </Link>
          </span>
        </p>
      )}
      {actionId && <ChatActionCard id={actionId} />}
      {offer && <FocusOfferCard offer={offer} />}
    </div>
  );
});
