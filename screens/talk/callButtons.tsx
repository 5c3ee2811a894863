/*
 * Offers a call and a message to the hosts, as icons or as labelled buttons depending on the
 * variant. Both forms share the same handlers and the same unread count, so they behave alike
 * wherever they are placed.
 */
import { Button, IconButton } from '@/components';
import { countNoun } from '@/core/text';
import { callStateStore, hostChatStateStore, isInCall, setChatOpen, startCall } from '@/stores';
import './callButtons.css';

interface CallButtonsProps {
  /**
   * "sheet" and "hero" give buttons with text; the other three give the same pair of icons.
   */
  variant: 'bar' | 'mini' | 'sheet' | 'hero' | 'icons';
}

/** The two ways to reach the hosts. */
export function CallButtons({ variant }: CallButtonsProps) {
  const inCall = callStateStore(isInCall);
  const unread = hostChatStateStore((state) => state.unread);
  // Disabled during a call, so a second one can't be started from here. Messages stay possible.
  const call = { disabled: inCall, onClick: () => void startCall() };
  // An aria-label replaces the content of a button for screen readers, badge included, so the
  // count has to be part of it: 3 unread gives "Message the hosts, 3 new".
  const message = {
    'aria-label': `Message the hosts${unread ? `, ${unread} new` : ''}`,
    onClick: () => void setChatOpen(true),
  };
  if (variant !== 'sheet' && variant !== 'hero') {
    return (
      <span className="qn-call-icons">
        <IconButton icon="phone" label="Call the station" variant="solid" size="sm" {...call} />
        <span className="qn-message-button">
          <IconButton
            icon="message-circle"
            label="Message the hosts"
            variant="solid"
            size="sm"
            {...message}
          />
          <UnreadBadge n={unread} />
        </span>
      </span>
    );
  }
  const size = variant === 'hero' ? 'lg' : 'sm';
  // "hero" renders the long and the short text side by side in separate spans, "sheet" the short
  // one alone.
  const text = (long: string, short: string) => (
    <>
      {variant === 'hero' && <span className="qn-call-button__long">{long}</span>}
      <span className="qn-call-button__short">{short}</span>
    </>
  );
  return (
    <>
      <Button icon="phone" size={size} aria-label="Call the station" {...call}>
        {text('Call the station', 'Call')}
      </Button>
      <Button icon="message-circle" size={size} {...message}>
        {text('Message the hosts', 'Message')}
        <UnreadBadge n={unread} />
      </Button>
    </>
  );
}

/**
 * Shows nothing at 0, the number up to 9 and "9+" from 10 on, while the label keeps the exact
 * count.
 */
function UnreadBadge({ n }: { n: number }) {
  if (!n) return null;
  return (
    <span className="qn-unread" role="img" aria-label={countNoun(n, 'new message')}>
      {n > 9 ? '9+' : n}
    </span>
  );
}
