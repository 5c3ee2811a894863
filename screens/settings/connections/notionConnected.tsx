/*
 * Shows what a connected Notion is used for: the pages hosts read, the page they write to, two
 * switches, the log and the way to disconnect. The settings belong to the parent: changes go out
 * through onSave, and new values come back as props. The only local copy is the position of a
 * switch while its save is under way. One NotionPagePicker serves both choices, and the picking
 * state says which mode it is in and which opening this is.
 */
import { useEffect, useState } from 'react';
import {
  AccountActions,
  AccountHint,
  Button,
  ConfirmSheet,
  Row,
  runAction,
  Toggle,
  type ToggleProps,
  timeAgo,
  useAsync,
} from '@/components';
import { type NotionChoice, type NotionSettings, notionClient } from '@/core/server';
import { NotionLog } from './notionLog';
import { NotionPagePicker, type PickedPage } from './notionPagePicker';

/** On a page of Notion, where the listener also picks what is shared. */
export const connectNotion = () => runAction(() => notionClient.connect('/settings/connections'));

interface NotionConnectedProps {
  settings: NotionSettings;
  connectedAt: number | undefined;
  /** The listener has just connected it, and may not have picked anything yet. */
  pickFirst: boolean;
  /**
   * Tells the parent that the first pick has been dealt with, so that it takes pickFirst back.
   */
  onPicking(): void;
  onSave(change: NotionChoice): Promise<void>;
}

type Picking = 'read' | 'write';

export function NotionConnected(props: NotionConnectedProps) {
  const { settings, connectedAt, pickFirst, onPicking, onSave } = props;
  const { read, write, writesOn = false, recapOn = false } = settings;
  // Undefined until the picker is first opened. Closing only sets open to false; mode and turn
  // stay, so the picker remains mounted until the next opening replaces it.
  const [picking, setPicking] = useState<{ mode: Picking; turn: number; open: boolean }>();
  const [leaving, setLeaving] = useState(false);
  const problems = useReadProblems(read);

  // Raises turn with each opening, and as the picker's key that mounts a new one. The automatic
  // opening below is turn 0, so the next pick is turn 1; without it the first pick is turn 1 as
  // well.
  const pick = (mode: Picking) =>
    setPicking((last) => ({ mode, turn: (last?.turn ?? 0) + 1, open: true }));
  const hasPages = read.length > 0;
  useEffect(() => {
    if (!pickFirst) return;
    // Called whether or not the picker opens. If pickFirst stayed true, the effect would run again
    // when the last page is taken away and open the picker unasked.
    onPicking();
    // Someone who connects again with pages still picked isn't asked for them.
    if (!hasPages) setPicking({ mode: 'read', turn: 0, open: true });
  }, [pickFirst, onPicking, hasPages]);

  const disconnect = async () => {
    const gone = await runAction(notionClient.disconnect, { success: 'Notion disconnected' });
    // After a failure the sheet stays open, and the listener can try again.
    if (gone) setLeaving(false);
  };

  return (
    <>
      <div>
        <Row
          className="qn-right"
          leading="book-open"
          title="Hosts can read"
          subtitle={[read.map(({ title }) => title).join(', ') || 'Nothing picked yet', problems]
            .filter(Boolean)
            .join(' · ')}
          trailing={
            <Button size="sm" aria-label="Choose what hosts can read" onClick={() => pick('read')}>
              Choose
            </Button>
          }
        />
        <Row
          className="qn-right"
          leading="edit"
          title="Hosts write to"
          subtitle={writeText(write)}
          trailing={
            <Button
              size="sm"
              variant={write ? 'secondary' : 'primary'}
              aria-label="Choose where hosts write"
              onClick={() => pick('write')}
            >
              Choose
            </Button>
          }
        />
      </div>
      <ServerToggle
        label="Hosts may add notes when I ask"
        description="Only when you ask on a call or from your AI app. They say so on air, and you can undo it below."
        checked={writesOn}
        onSave={(writesOn) => onSave({ writesOn })}
      />
      <ServerToggle
        label="Daily recap"
        description="Once each evening, a short note about the day on air."
        checked={recapOn}
        onSave={(recapOn) => onSave({ recapOn })}
      />
      <NotionLog />
      <AccountActions>
        <Button onClick={connectNotion}>Change shared pages</Button>
        <Button
          variant="ghost"
          className="qn-connections__danger"
          aria-label="Disconnect Notion"
          onClick={() => setLeaving(true)}
        >
          Disconnect
        </Button>
      </AccountActions>
      <AccountHint>
        Your hosts never change or delete what you wrote. Undo removes only the note they added.
        {connectedAt !== undefined && ` Connected ${timeAgo(connectedAt)}.`}
      </AccountHint>
      {picking && (
        <NotionPagePicker
          // Each opening starts from what is stored.
          key={picking.turn}
          open={picking.open}
          mode={picking.mode}
          selected={picking.mode === 'read' ? read : writePage(write)}
          newPage={write?.mode !== 'direct'}
          onClose={() => setPicking({ ...picking, open: false })}
          onSave={onSave}
          onShareMore={connectNotion}
        />
      )}
      <ConfirmSheet
        open={leaving}
        onClose={() => setLeaving(false)}
        title="Disconnect Notion?"
        description="Your hosts stop reading and writing right away, and Tembrel forgets the connection and the list of what was added. Notes already in your Notion stay there."
        confirmLabel="Disconnect"
        danger
        onConfirm={disconnect}
      />
    </>
  );
}

/**
 * Takes onSave in place of onChange, because the switch needs a promise to know whether its new
 * position was stored.
 */
interface ServerToggleProps extends Omit<ToggleProps, 'onChange'> {
  onSave(on: boolean): Promise<void>;
}

/** Turns at once, however long the server takes, and back when it couldn't store that. */
function ServerToggle({ checked, onSave, ...toggle }: ServerToggleProps) {
  // The position asked for but not yet confirmed by the checked prop; undefined means that the
  // prop alone counts.
  const [asked, setAsked] = useState<boolean>();
  // React allows a component to set its own state while rendering. Once checked has caught up, the
  // request is dropped: with checked false and asked true the switch shows on, then checked turns
  // true and asked goes, so a later false from the server shows again.
  if (asked === checked) setAsked(undefined);
  const change = async (on: boolean) => {
    setAsked(on);
    // After a success asked is kept until the new checked arrives; clearing it here would flip the
    // switch back for a moment.
    if (!(await runAction(() => onSave(on)))) setAsked(undefined);
  };
  return <Toggle {...toggle} checked={asked ?? checked} onChange={change} />;
}

/** Why pages that were picked can't be read. */
function useReadProblems(read: NotionSettings['read']): string {
  // Joined into one string so that the dependency compares by value: a new array with the same
  // pages "a" and "b" is "a,b" again and causes no new request. With no pages the string is falsy
  // and the server isn't asked.
  const ids = read.map(({ id }) => id).join();
  const { data } = useAsync(async () => (ids ? await notionClient.context() : undefined), [ids]);
  const problems = data?.problems ?? [];
  // Without problems this is an empty string, which filter(Boolean) in the subtitle drops together
  // with its separator.
  return problems.map(({ title, message }) => `${title}: ${message}`).join('; ');
}

function writeText(write: NotionSettings['write']): string {
  if (!write) return 'Not picked yet';
  const { title = 'Notion', mode, parentTitle } = write;
  // A page of mode new is told by where it lies: title "Radio" with parentTitle "Home" gives
  // "Radio page inside Home". An empty or missing parentTitle becomes "your page", and in other
  // modes the title stands alone.
  return mode === 'new' ? `${title} page inside ${parentTitle || 'your page'}` : title;
}

/** The page that was picked: a page of the hosts' own lies inside it. */
const writePage = (write: NotionSettings['write']): PickedPage[] =>
  write ? [{ id: (write.mode === 'new' && write.parentId) || write.id, type: 'page' }] : [];
