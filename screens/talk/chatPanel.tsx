import {
  type FormEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useRef,
} from 'react';
import { Chip, Icon, IconButton, runAction, scrollBehavior, TextArea, Toggle } from '@/components';
import { hostChatStateStore, setChatOnAir, stopHostAnswer, writeToHosts } from '@/stores';
import { andNames, useStationHosts } from './chatHosts';
import { ChatMessages } from './chatMessages';
import './chatPanel.css';

export interface ChatPanelProps {
  /** What the listener has written and not sent. */
  draft: string;
  onDraft(text: string): void;
  onClose(): void;
}

const chatIdeas = [
  "How's my day looking?",
  'Play something upbeat next',
  'Remember that I like jazz',
  'Remind me to call Mom at 6',
];

/** How far from its end a log still counts as read to the end. */
const nearEnd = 120;

/** A press of the mouse or a finger leaves the focus in the field, and a phone's keyboard open. */
const pressed = { onMouseDown: (event: MouseEvent) => event.preventDefault() };

/** "Stop the answer" goes with the answer; who had the focus there goes on writing. */
const passFocusOn = (button: HTMLButtonElement) => () => {
  if (document.activeElement === button) button.form?.querySelector('textarea')?.focus();
};

export function ChatPanel({ draft, onDraft, onClose }: ChatPanelProps) {
  const messages = hostChatStateStore((state) => state.messages);
  const busy = hostChatStateStore((state) => state.busy);
  const onAir = hostChatStateStore((state) => state.onAir);
  const hosts = useStationHosts();
  const field = useRef<HTMLTextAreaElement>(null);

  const send = async (text: string) => {
    if (!text.trim()) return;
    onDraft('');
    // The button that was pressed by the keyboard goes away, or can't be pressed any more.
    if (document.activeElement instanceof HTMLButtonElement) field.current?.focus();
    if (!(await runAction(() => writeToHosts(text)))) onDraft(text);
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void send(draft);
  };
  const sendByEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void send(draft);
  };

  return (
    <div className="qn-chat">
      <Log count={messages.length}>
        {messages.length > 0 ? (
          <ChatMessages messages={messages} onLeave={onClose} />
        ) : (
          <div className="qn-chat__start">
            <Icon name="message-circle" size={28} />
            <p>Write to {andNames(hosts)}. They answer right away, and the music keeps playing.</p>
            <div className="qn-chat__ideas">
              {chatIdeas.map((idea) => (
                <Chip key={idea} size="sm" {...pressed} onClick={() => void send(idea)}>
                  {idea}
                </Chip>
              ))}
            </div>
          </div>
        )}
      </Log>
      <form className="qn-chat__compose" onSubmit={submit}>
        <TextArea
          ref={field}
          aria-label="Message"
          placeholder={`Message ${hosts[0]?.name ?? 'the hosts'}...`}
          value={draft}
          onChange={onDraft}
          onKeyDown={sendByEnter}
          rows={1}
          autoResize
          enterKeyHint="send"
          data-autofocus
        />
        {busy && (
          <IconButton
            ref={passFocusOn}
            icon="stop"
            label="Stop the answer"
            variant="solid"
            {...pressed}
            onClick={() => void stopHostAnswer()}
          />
        )}
        <IconButton
          icon="arrow-up"
          label="Send"
          variant="primary"
          type="submit"
          disabled={!draft.trim()}
          {...pressed}
        />
      </form>
      <Toggle
        size="sm"
        label="Hosts may mention our chat on air"
        checked={onAir}
        onChange={(on) => void runAction(() => setChatOnAir(on))}
      />
    </div>
  );
}

const scrollToEnd = (log: HTMLElement | null, behavior: ScrollBehavior) =>
  log?.scrollTo({ top: log.scrollHeight, behavior });

/** Follows the talk, unless the listener has gone back to read. */
function Log({ count, children }: { count: number; children: ReactNode }) {
  const log = useRef<HTMLDivElement>(null);
  const isRead = useRef(true);

  useEffect(() => {
    scrollToEnd(log.current, count < 2 ? 'instant' : scrollBehavior());
  }, [count]);
  useEffect(() => {
    const element = log.current;
    const content = element?.firstElementChild;
    if (!content) return;
    const resizing = new ResizeObserver(() => {
      if (isRead.current) scrollToEnd(element, 'instant');
    });
    resizing.observe(content);
    // A long draft, or a phone's keyboard, takes some of the room.
    resizing.observe(element);
    return () => resizing.disconnect();
  }, []);
  return (
    <div
      ref={log}
      className="qn-chat__log"
      role="log"
      aria-label="Chat with the hosts"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls what the eye does
      tabIndex={0}
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        isRead.current = scrollHeight - scrollTop - clientHeight < nearEnd;
      }}
    >
      <div className="qn-chat__content">{children}</div>
    </div>
  );
}
