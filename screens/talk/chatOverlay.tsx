/*
 * Places the chat panel in an aside on a wide layout and in a sheet on others. Whether it is open
 * is kept in hostChatStateStore, and each way of closing goes through the same close, which
 * changes it there. The draft is kept in ChatOverlay, above both forms, so it outlives closing the
 * chat and a change of layout.
 */
import { useEffect, useRef, useState } from 'react';
import {
  AvatarStack,
  classNames,
  IconButton,
  keepPage,
  routeStore,
  Sheet,
  useDesktopLayout,
  useModal,
} from '@/components';
import { hostChatStateStore, setChatOpen } from '@/stores';
import { andNames, useStationHosts } from './chatHosts';
import { ChatPanel, type ChatPanelProps } from './chatPanel';
import './chatOverlay.css';

const title = 'Message the hosts';
/**
 * Made once, outside the components, so that it stays the same function down to the memoized
 * messages.
 */
const close = () => void setChatOpen(false);

/** The chat with the hosts: beside the page where there is room, else in a sheet. */
export function ChatOverlay() {
  const open = hostChatStateStore((state) => state.open);
  const isWide = useDesktopLayout();
  const [draft, setDraft] = useState('');
  const panel = { draft, onDraft: setDraft, onClose: close };
  // Only an open sheet needs this. Closing the chat or widening the window runs the cleanup that
  // keepPage has returned.
  useEffect(() => {
    if (!open || isWide) return;
    return keepPage(() => {
      close();
      return false;
    });
  }, [open, isWide]);
  // Here closing unmounts ChatSide, and its cleanup can hand the focus back. The sheet stays
  // mounted and is told through open.
  if (isWide) return open && <ChatSide {...panel} />;
  return (
    <Sheet open={open} onClose={close} title={title} layer="chat" className="qn-chat-sheet">
      <ChatPanel {...panel} />
    </Sheet>
  );
}

function ChatSide(props: ChatPanelProps) {
  const hosts = useStationHosts();
  const side = useRef<HTMLElement>(null);
  // Now Playing covers the page. There the chat keeps the keys to itself, as a sheet does.
  const isOver = routeStore(({ path }) => path === '/now-playing');
  useModal('chat', isOver, side, close);
  useEffect(() => {
    const element = side.current;
    // Read before the next line moves the focus, or it would be the chat's own field.
    const from = document.activeElement;
    element?.querySelector('textarea')?.focus({ preventScroll: true });
    const leave = (event: KeyboardEvent) => {
      // An Escape that something inside has already used is left alone, and so is one that belongs
      // to an input method still composing text.
      if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
      // What lies under it stays open.
      event.preventDefault();
      close();
    };
    element?.addEventListener('keydown', leave);
    return () => {
      element?.removeEventListener('keydown', leave);
      // With the aside gone, a focus that was inside it falls to the body. If the listener has
      // moved on to another control, the focus stays there.
      const isLost = document.activeElement === document.body;
      if (isLost && from instanceof HTMLElement) from.focus({ preventScroll: true });
    };
  }, []);
  return (
    <aside
      ref={side}
      className={classNames('qn-chat-side', isOver && 'qn-chat-side--over')}
      aria-label={title}
      tabIndex={-1}
    >
      <header className="qn-chat-side__top">
        <AvatarStack people={hosts} size={30} aria-hidden />
        <p>
          <b>{title}</b>
          <span>{andNames(hosts)}</span>
        </p>
        <IconButton icon="close" label="Close the chat" size="sm" onClick={close} />
      </header>
      <ChatPanel {...props} />
    </aside>
  );
}
