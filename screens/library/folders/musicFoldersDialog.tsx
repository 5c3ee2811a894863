/*
 * Draws the dialog that finds music on a phone or in chosen folders and brings it into the
 * library. The engine's state arrives through `musicFoldersStore`; `Body` and `Buttons` test it in
 * the same order, so text and footer speak of the same stage. Requests go back through `run`,
 * which loads the engine before it acts. Opening the dialog loads and refreshes the engine and,
 * with access granted, looks for music. `sync` then carries out the plan and closes the dialog,
 * leaves a question open or reports in a toast.
 */
import { useEffect, useRef, useState } from 'react';
import { Button, Icon, Notice, runAction, Sheet, toast } from '@/components';
import { type MusicFoldersState, scannerPlatform } from '@/core/folders';
import { onAppWake } from '@/core/platform';
import { libraryDialogs, loadMusicFolders, musicFoldersStore } from '@/stores';
import { ImportActivityPanel } from '../addMusic/importPanel';
import { mainAction, songs, stoppedSummary, syncDetails } from './folderTexts';
import { FolderIntro, PhoneIntro } from './intros';
import { PlanView } from './planView';
import { RootList } from './rootList';
import './folders.css';

type Folders = Awaited<ReturnType<typeof loadMusicFolders>>;
/** Runs what the listener asked of the folders, and reports a failure. */
export type RunOnFolders = (action: (folders: Folders) => Promise<unknown>) => void;

/**
 * Loading and acting share one `runAction`, so a failure of either is handled there. The promise
 * is dropped, so callers cannot wait for the end.
 */
const run: RunOnFolders = (action) => void runAction(async () => action(await loadMusicFolders()));

/** Finds the music of this device, and keeps the library in step with it. */
export function MusicFoldersDialog({ open }: { open: boolean }) {
  const state = musicFoldersStore((view) => view.state);
  // Kept up here because the text in the body and the label in the footer both depend on it.
  const [asked, setAsked] = useState(false);
  useLooks(open);
  const isPhone = scannerPlatform() === 'android';
  return (
    <Sheet
      open={open}
      onClose={libraryDialogs.close}
      title={isPhone ? 'Find music on this device' : 'Music folders'}
      footer={
        state && (
          <Buttons state={state} isPhone={isPhone} asked={asked} onAsk={() => setAsked(true)} />
        )
      }
    >
      <div className="qn-folders">
        {state ? <Body state={state} isPhone={isPhone} asked={asked} /> : <Looking />}
      </div>
    </Sheet>
  );
}

/** Looks when the dialog opens, and again when access was given in the system's settings. */
function useLooks(open: boolean): void {
  // A ref, because the last access seen is only compared and never drawn, and it must outlast a
  // single look.
  const access = useRef<MusicFoldersState['access']>(undefined);
  useEffect(() => {
    if (!open) return;
    const look = async (always: boolean) => {
      // The order matters: access is read from the state only after `load` and `refresh` have
      // finished.
      const folders = await loadMusicFolders();
      await folders.load();
      await folders.refresh();
      // Worked out before the new value is stored. When the app wakes, 'blocked' followed by
      // 'granted' looks again, while 'granted' followed by 'granted' does not, so coming back to
      // the app starts no needless scan.
      const isNew = access.current !== 'granted';
      access.current = folders.state.access;
      if (access.current === 'granted' && (always || isNew)) await folders.look();
    };
    void runAction(() => look(true));
    // What `onAppWake` returns becomes the cleanup of the effect, which React runs when the dialog
    // closes or goes away.
    return onAppWake(() => void runAction(() => look(false)));
  }, [open]);
}

const Looking = () => (
  <p className="qn-folders__busy" role="status">
    <Icon name="spinner" size={20} /> Looking for music…
  </p>
);

interface PartProps {
  state: MusicFoldersState;
  isPhone: boolean;
  /** The phone's question was answered while the dialog was open. */
  asked: boolean;
}

/**
 * The order of the checks is part of the logic: work in progress comes first, then missing access
 * or folders, then the plan. `Buttons` must keep the same order, or the footer would answer
 * another question than the text asks.
 */
function Body({ state, isPhone, asked }: PartProps) {
  const { phase, access, roots, activity, progress, result, held, checking, plan, error } = state;
  if (phase === 'adding') {
    if (activity?.total) return <ImportActivityPanel activity={activity} />;
    // `done` counts finished songs, and the line names the one being worked on: 4 of 10 done reads
    // "Adding 5 of 10". At 10 of 10 the `min` keeps it from reading 11. Without progress the total
    // is 0 and the general text shows.
    const { done = 0, total = 0 } = progress ?? {};
    return (
      <p role="status">
        {total ? `Adding ${Math.min(done + 1, total)} of ${total}` : 'Updating your library'}
      </p>
    );
  }
  if (phase === 'scanning') return <Looking />;
  if (isPhone && access !== 'granted') return <PhoneIntro access={access} asked={asked} />;
  if (!isPhone && !roots.length) return <FolderIntro suggested={state.suggested} />;
  // Phones without access and an empty list of folders were dealt with above, so there is at least
  // one folder here. The list gets no `run` and therefore shows no buttons until access is back.
  if (access !== 'granted') {
    return (
      <>
        <p>Your browser asks again for access to your music folder after it restarts.</p>
        <p>Choose “Allow on every visit” and it will not ask again.</p>
        <RootList state={state} />
      </>
    );
  }
  // These parts do not exclude one another: an error stands below the folders and the plan and
  // does not replace them.
  return (
    <>
      {held && <HeldSongs count={held.count} />}
      {result?.stopped && (
        <p>
          Stopped. {stoppedSummary(result)}{' '}
          {result.left ? 'Add the rest whenever you like: they are below.' : ''}
        </p>
      )}
      {!isPhone && <RootList state={state} run={run} />}
      {checking && <p role="status">Checking your folders for changes…</p>}
      {plan && <PlanView state={state} plan={plan} isPhone={isPhone} run={run} />}
      {phase === 'error' && (
        <Notice tone="danger" icon="warning" role="alert" ref={showWhole}>
          {error}
        </Notice>
      )}
    </>
  );
}

/** It stands below a list that may fill the sheet. */
const showWhole = (notice: HTMLElement | null) => notice?.scrollIntoView({ block: 'nearest' });

/**
 * The argument of `settleHeld` tells whether the songs go: `false` keeps them, `true` removes
 * them.
 */
const HeldSongs = ({ count }: { count: number }) => (
  <Notice
    tone="warm"
    icon="warning"
    role="alert"
    actions={
      <>
        <Button size="sm" onClick={() => run((folders) => folders.settleHeld(false))}>
          Keep them
        </Button>
        <Button
          size="sm"
          variant="danger"
          onClick={() => run((folders) => folders.settleHeld(true))}
        >
          Remove {songs(count)}
        </Button>
      </>
    }
  >
    <b>
      {songs(count)} {count === 1 ? 'was' : 'were'} not found in your music folders.
    </b>{' '}
    They are still in your library. If a drive or a network folder was not connected, connect it and
    nothing is lost. If you deleted them, remove them here.
  </Notice>
);

function Buttons({ state, isPhone, asked, onAsk }: PartProps & { onAsk(): void }) {
  const { phase, access, roots, suggested, plan, activity, checking, result } = state;
  const { close } = libraryDialogs;
  // Only the suggested folder comes with a path. The other buttons wrap the call in an arrow
  // function, since a bare handler would receive the click event as its path.
  const addRoot = (path?: string) =>
    run(async (folders) => {
      // Looks only after a truthy answer; otherwise the folders stay as they were and nothing is
      // scanned.
      if (await folders.addRoot(path)) await folders.look();
    });
  if (phase === 'adding') {
    // Undefined without an activity, which leaves the Stop button enabled.
    const stopping = activity?.stopping;
    return (
      <>
        <Button variant="ghost" onClick={close}>
          Keep adding in the background
        </Button>
        <Button icon="stop" disabled={stopping} onClick={() => run(async (f) => f.stop())}>
          {stopping ? 'Stopping…' : 'Stop'}
        </Button>
      </>
    );
  }
  if (phase === 'scanning') return null;
  // Serves the phone and the browser alike. Only 'granted' leads on to a look; after another
  // answer the state decides what is shown next.
  const allow = () => {
    onAsk();
    run(async (folders) => {
      if ((await folders.requestAccess()) === 'granted') await folders.look();
    });
  };
  if (isPhone && access !== 'granted') {
    return (
      <>
        <Button variant="ghost" onClick={close}>
          Not now
        </Button>
        {access === 'blocked' ? (
          <Button variant="primary" onClick={() => run((folders) => folders.openSettings())}>
            Open settings
          </Button>
        ) : (
          <Button variant="primary" onClick={allow}>
            {asked ? 'Try again' : 'Look for music'}
          </Button>
        )}
      </>
    );
  }
  if (!isPhone && !roots.length) {
    return suggested ? (
      <>
        <Button onClick={() => addRoot()}>Choose another folder</Button>
        <Button variant="primary" onClick={() => addRoot(suggested)}>
          Use my Music folder
        </Button>
      </>
    ) : (
      <Button variant="primary" icon="folder-plus" onClick={() => addRoot()}>
        Choose a folder
      </Button>
    );
  }
  if (access !== 'granted') {
    return (
      <Button variant="primary" onClick={allow}>
        Allow access
      </Button>
    );
  }
  // What a stopped run has left is still being counted.
  if (!plan || (checking && result?.stopped)) return null;
  // Access and a plan are certain from here on. `syncs` is false only when the folders are enabled
  // and the plan changes nothing; the button then reads "Done" and just closes the dialog.
  const { label, disabled, syncs } = mainAction(state, plan);
  return (
    <>
      {state.settings.enabled ? (
        <Button variant="ghost" onClick={askToRemove}>
          Remove from library
        </Button>
      ) : (
        <Button variant="ghost" onClick={close}>
          Cancel
        </Button>
      )}
      <Button
        variant="primary"
        disabled={disabled || checking}
        onClick={() => (syncs ? run(sync) : close())}
      >
        {label}
      </Button>
    </>
  );
}

/**
 * Carries out the plan and reports once, in the dialog or in a toast. Without a result it reports
 * nothing and leaves the dialog as it is.
 */
async function sync(folders: Folders): Promise<void> {
  const result = await folders.sync();
  if (!result) return;
  // Read after the sync has ended, because the listener may have closed or reopened the dialog
  // while it ran.
  const isOpen = libraryDialogs.current() === 'device';
  if (result.stopped) {
    // An open dialog already shows the summary of a stopped run in its body, so the toast is only
    // for a closed one.
    if (!isOpen) {
      toast({
        title: 'Stopped adding',
        description: `${stoppedSummary(result)} Open Music folders to add the rest whenever you like.`,
      });
    }
    return;
  }
  // Songs that are gone leave a question behind.
  const asks = folders.state.held !== undefined;
  // With songs held, the dialog stays open so that `HeldSongs` can put its question.
  if (isOpen && !asks) libraryDialogs.close();
  const details = syncDetails(result);
  // With 3 added and 2 updated, the title names the 3 and the description reads "2 updated". With
  // nothing added, held songs also keep back the "up to date" message, since their question is
  // still open.
  if (result.added) {
    toast.success(
      `Added ${songs(result.added)}`,
      details || 'They play from where they are on this device.',
    );
  } else if (!asks)
    toast({ title: 'Your library is up to date', description: details || undefined });
}

const askToRemove = () =>
  libraryDialogs.confirm({
    title: 'Remove device music from your library?',
    description:
      'The songs stay on this device. Playlists lose them. You can add them again any time.',
    confirm: 'Remove',
    danger: true,
    // `turnOff` gives the number of songs taken out, so the toast can only follow once it has
    // finished.
    async onConfirm() {
      const removed = await (await loadMusicFolders()).turnOff();
      toast({
        title: `Removed ${songs(removed)} from your library`,
        description: 'The files are still on this device.',
      });
    },
  });
