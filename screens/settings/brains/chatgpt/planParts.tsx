/*
 * Draws the pieces that screens about the ChatGPT plan are put together from: the sign-in button,
 * a line and a notice on usage, a welcome sheet and a panel for people without a server session.
 * Nothing here holds state or calls the server. What varies comes in as props, and a press goes
 * out through a callback, a route change or the one usage address.
 */
import { Button, type ButtonProps, Icon, Notice, navigate, OutsideLink, Sheet } from '@/components';
import { openLink } from '@/core/platform';
import { chatgptUsageUrl } from '@/core/server';
import { ChatGPTMark, ChatGPTTile } from '../../chatgptMark';
import './plan.css';

/**
 * Takes `loading` out of the props, so the inner Button never sees it and stays focusable;
 * dropping `onClick` is what stops a second press meanwhile. `rest` is spread last, so a prop
 * passed by the caller wins over one of the same name set here.
 */
export function ChatGPTButton({ loading, onClick, ...rest }: ButtonProps) {
  return (
    <Button
      data-oai-siwc-button=""
      // Disabled in earnest it would lose the focus, and the keyboard its place.
      aria-disabled={loading || undefined}
      aria-busy={loading || undefined}
      onClick={loading ? undefined : onClick}
      {...rest}
    >
      {loading ? (
        <>
          <Icon name="spinner" size={18} className="qn-plan-spinner" />
          Opening ChatGPT...
        </>
      ) : (
        <>
          <ChatGPTMark size={18} />
          Continue with ChatGPT
        </>
      )}
    </Button>
  );
}

const ChatGPTUsageLink = () => (
  <OutsideLink href={chatgptUsageUrl}>
    Manage usage <Icon name="external-link" size={14} className="qn-plan-outside" />
  </OutsideLink>
);

export const ChatGPTUsingLine = () => (
  <p className="qn-plan-using">
    <ChatGPTMark size={16} />
    <span>
      Using ChatGPT plan · <ChatGPTUsageLink />
    </span>
  </p>
);

export const ChatGPTUsageLimit = () => (
  <Notice
    role="status"
    icon={<ChatGPTTile />}
    title={
      <>
        <small className="qn-plan-over">ChatGPT</small>
        Usage limit reached
      </>
    }
    actions={
      <Button size="sm" variant="primary" onClick={() => openLink(chatgptUsageUrl)}>
        Manage usage
      </Button>
    }
  >
    Review your plan or this app's limit in ChatGPT settings. Until then the scripted fallback fills
    in.
  </Notice>
);

/**
 * Closing the sheet and pressing the button both end in `onDone`, so the caller has one place to
 * record that the welcome was seen. The sheet doesn't hide itself: it shows until `open` turns
 * false.
 */
export const ChatGPTWelcome = ({ open, onDone }: { open: boolean; onDone(): void }) => (
  <Sheet
    open={open}
    onClose={onDone}
    size="sm"
    title={
      <span className="qn-plan-welcome">
        <ChatGPTTile size={28} />
        You’re using your ChatGPT plan
      </span>
    }
    footer={
      <Button variant="primary" onClick={onDone} data-autofocus>
        Got it
      </Button>
    }
  >
    <p>
      Eligible usage in this app uses your ChatGPT plan. <ChatGPTUsageLink /> in your ChatGPT
      settings.
    </p>
  </Sheet>
);

/**
 * The button leads to the app's own sign-in route and starts no ChatGPT sign-in.
 */
export const ChatGPTServerNeeded = () => (
  <section className="qn-plan-panel">
    <h3>Sign in to your Tembrel server first</h3>
    <p>
      Your ChatGPT plan runs through your Tembrel server, which keeps the ChatGPT sign-in safe for
      you. It works on every device you sign in to.
    </p>
    <Button variant="primary" onClick={() => navigate('/sign-in')}>
      Sign in
    </Button>
  </section>
);
