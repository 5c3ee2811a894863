/*
 * Joins the desktop shell's update calls to the stores and draws the buttons and progress for
 * them. Answers from the shell go into desktopStore; the hook reads them back together with the
 * call state and has desktopUpdateView turn them into a view. The component gets that view as a
 * prop and doesn't read the stores itself.
 */
import { useState } from 'react';
import { Button, errorText, toast } from '@/components';
import { type DesktopUpdate, desktopBridge } from '@/core/platform';
import { callStateStore, desktopStore, isInCall } from '@/stores';
import { type DesktopUpdateView, desktopUpdateView } from './desktopView';
import './updateNowActions.css';

/**
 * Both stores are read as hooks, so the view is worked out again when the install state changes or
 * a call begins or ends.
 */
export const useDesktopUpdateView = (update: DesktopUpdate | undefined): DesktopUpdateView => {
  const install = desktopStore((state) => state.install);
  const callLive = callStateStore(isInCall);
  return desktopUpdateView({ update, install, callLive });
};

async function installDesktopUpdate(): Promise<void> {
  const install = await desktopBridge?.installUpdate?.();
  // Without a bridge or an answer the store keeps its last state.
  if (install) desktopStore.setState({ install });
}

/** Asks the shell to look for an update now. */
export async function checkDesktopUpdate() {
  const answer = await desktopBridge?.checkForUpdate();
  // An answer without an update clears the stored one; no answer at all leaves it alone.
  if (answer) desktopStore.setState({ update: answer.update });
  return answer;
}

export async function snoozeDesktopUpdate(): Promise<void> {
  await desktopBridge?.snoozeUpdate();
  // Runs only once the shell has taken the snooze. If that call fails, the update stays in the
  // store and can show again.
  desktopStore.setState({ update: undefined });
}

export interface UpdateNowActionsProps {
  view: DesktopUpdateView;
  size?: 'sm' | 'md';
  onDownload?(): void;
  onLater?(): void;
  laterLabel?: string;
}

/** How far an update of the desktop app is, and what can be done about it. */
export function UpdateNowActions({
  view,
  size = 'md',
  onDownload,
  onLater,
  laterLabel = 'Later',
}: UpdateNowActionsProps) {
  // Covers the time between the press and the shell's answer, before the view itself turns busy.
  const [starting, setStarting] = useState(false);
  const { offered, busy, line, percent, command } = view;
  const start = async () => {
    setStarting(true);
    // Caught here, so the line after it still runs and the button doesn't keep loading after a
    // failure.
    await installDesktopUpdate().catch((error) =>
      toast.error('Could not start the update', errorText(error)),
    );
    setStarting(false);
  };
  const download = () => {
    // Opening the page isn't waited for; onDownload runs right away.
    void desktopBridge?.openUpdate();
    onDownload?.();
  };
  return (
    <div className="qn-update-now">
      {line && (
        <p
          role={view.tone === 'error' ? 'alert' : 'status'}
          className={`qn-update-now__line qn-update-now__line--${view.tone}`}
        >
          {line}
        </p>
      )}
      {percent !== undefined && <progress aria-label="Download" max={100} value={percent} />}
      {command && (
        <p>
          Or in a terminal: <code>{command}</code>
        </p>
      )}
      <div className="qn-update-now__buttons">
        {offered && (
          <Button
            variant="primary"
            size={size}
            loading={starting || busy}
            disabled={!view.canStart}
            onClick={start}
          >
            {view.startLabel}
          </Button>
        )}
        {!busy && (
          <Button variant={offered ? 'ghost' : 'primary'} size={size} onClick={download}>
            {offered ? view.downloadLabel : 'Download'}
          </Button>
        )}
        {!busy && onLater && (
          <Button variant="ghost" size={size} onClick={onLater}>
            {laterLabel}
          </Button>
        )}
      </div>
    </div>
  );
}
