/*
 * Works out, from the offered update, the shell's install state and whether a call is open,
 * everything the update controls show. The install state is first dropped if it belongs to another
 * version; its phase then gives the flags, and the flags choose the labels, the hint and the
 * progress line. A last step changes the line while a call is open. Nothing is stored here: the
 * same facts give the same view.
 */
import type { DesktopInstall, DesktopUpdate } from '@/core/platform';
import { formatSize } from '@/core/text';

export interface DesktopUpdateFacts {
  update?: DesktopUpdate;
  install?: DesktopInstall;
  /** A call with the hosts is open: a restart would cut it off. */
  callLive?: boolean;
}

/** What the listener reads and can press about an update of the desktop app. */
export interface DesktopUpdateView {
  /** The shell can install it; otherwise it is downloaded by hand. */
  offered: boolean;
  /**
   * False during a call as well, although the button itself still shows when the update is
   * offered.
   */
  canStart: boolean;
  busy: boolean;
  failed: boolean;
  ready: boolean;
  /** It downloads by itself, in the background. */
  quiet: boolean;
  /** It can be put off. */
  later: boolean;
  tone: 'neutral' | 'success' | 'error';
  downloadLabel: string;
  startLabel: string;
  hint: string;
  line?: string;
  /**
   * Whole percent from 0 to 100, set only while downloading; it stays 0 as long as the size is
   * unknown.
   */
  percent?: number;
  /** The same in a terminal. */
  command?: string;
}

const stays = 'Your stations, hosts, library and sign-in stay.';

export function desktopUpdateView(facts: DesktopUpdateFacts): DesktopUpdateView {
  const { update, callLive = false } = facts;
  const install = installFor(facts);
  const phase = install?.phase;
  const offered = update?.install !== undefined && update.install !== '';
  const loading = phase === 'downloading' || phase === 'verifying';
  // A background download is quiet and not busy, so the start button stays usable and the update
  // can still be put off.
  const quiet = loading && install?.background === true;
  const busy = (loading && !quiet) || phase === 'restarting';
  // With the code "no_update" the start label stays "Update now", but the message and its error
  // tone still come through from progressOf.
  const failed = phase === 'failed' && install?.code !== 'no_update';
  const ready = phase === 'ready' && offered;
  const byPackage = update?.install === 'deb';
  const progress = install && progressOf(install, update, { quiet, ready });
  const view: DesktopUpdateView = {
    offered,
    canStart: offered && !busy && !callLive,
    busy,
    failed,
    ready,
    quiet,
    later: !busy && !update?.required,
    tone: 'neutral',
    downloadLabel: failed ? 'Download instead' : 'Download',
    startLabel: failed
      ? 'Try again'
      : !ready
        ? 'Update now'
        : byPackage
          ? 'Install'
          : 'Restart to update',
    hint: hintText(update, { offered, ready, quiet, byPackage }),
    ...progress,
  };
  // In these phases the line tells how to finish by hand, so the text about the call must not take
  // its place.
  const isHandedOver = phase === 'saved' || phase === 'opened';
  // Changes only the text; canStart is already false during a call. A failure keeps its own
  // message and tone in front: "No room." becomes "No room. Finish your call first: updating
  // restarts Tembrel."
  if (!callLive || !offered || busy || quiet || isHandedOver) return view;
  const wait = 'Finish your call first: updating restarts Tembrel.';
  return failed
    ? { ...view, line: `${view.line} ${wait}` }
    : { ...view, line: wait, tone: 'neutral' };
}

/** What is known of installing another version says nothing about this one. */
function installFor({ update, install }: DesktopUpdateFacts): DesktopInstall | undefined {
  if (!install || install.phase === 'idle') return undefined;
  // A version missing on either side counts as a match. With 0.2.0 offered, a state for 0.1.9 is
  // dropped, and the view looks as if nothing had started.
  const isThisOne = !update || !install.version || install.version === update.version;
  return isThisOne ? install : undefined;
}

function hintText(
  update: DesktopUpdate | undefined,
  {
    offered,
    ready,
    quiet,
    byPackage,
  }: Record<'offered' | 'ready' | 'quiet' | 'byPackage', boolean>,
): string {
  if (!offered)
    return 'Download opens the download page in your browser. Install it over this version: your stations, hosts and sign-in stay.';
  if (ready) {
    return byPackage
      ? `Install opens your system's installer with it. ${stays}`
      : `Restart to update installs it and restarts Tembrel in a few seconds. ${stays}`;
  }
  if (quiet)
    return `It's downloading in the background. Update now installs it as soon as the download is done. ${stays}`;
  // Without a size, or with 0, the sentence leaves the amount out.
  const size = update?.size ? ` (${formatSize(update.size)})` : '';
  const then = byPackage
    ? "opens your system's installer"
    : 'restarts Tembrel with the new version';
  return `Update now downloads it${size}, checks it and ${then}. ${stays}`;
}

type Progress = Partial<Pick<DesktopUpdateView, 'line' | 'tone' | 'percent' | 'command'>>;

/**
 * The result is spread over the view's defaults, so a field left out here keeps the default, and
 * undefined changes nothing.
 */
function progressOf(
  install: DesktopInstall,
  update: DesktopUpdate | undefined,
  { quiet, ready }: Record<'quiet' | 'ready', boolean>,
): Progress | undefined {
  const { phase, path } = install;
  switch (phase) {
    case 'downloading':
      return downloadProgress(install, update?.size, quiet);
    case 'verifying':
      return { line: 'Checking the file…' };
    case 'ready':
      // The phase alone is not enough: when the shell can't install the update, ready is false and
      // no line promises it.
      return ready
        ? { line: 'Downloaded and checked: ready to install.', tone: 'success' }
        : undefined;
    case 'restarting':
      return {
        line:
          install.method === 'windows'
            ? 'Installing. Tembrel restarts by itself in a moment.'
            : 'Restarting with the new version…',
        tone: 'success',
      };
    case 'saved':
      return {
        line: `Saved to ${path}. Open it to finish (Tembrel can't change the folder it runs from).`,
        tone: 'success',
      };
    // The command is added only when the shell gave a path, since it would name no file otherwise.
    case 'opened':
      return {
        line: "Your system's installer opened: choose Install or Upgrade, then start Tembrel again.",
        tone: 'success',
        ...(path && { command: `sudo apt install ${shellWord(path)}` }),
      };
    case 'failed': {
      // Only a failed background download is said to be tried again.
      const later = install.background ? ' Tembrel tries again by itself later.' : '';
      return {
        line: `${install.message || 'The update could not be installed.'}${later}`,
        tone: 'error',
      };
    }
    default:
      return undefined;
  }
}

function downloadProgress(
  { total: known, received: got = 0, retry }: DesktopInstall,
  size: number | undefined,
  quiet: boolean,
): Progress {
  // A total of 0 falls through to the update's own size: 1 byte received with total 0 and size
  // 10,000,000 gives 0 percent.
  const total = known || size || 0;
  // Capped, so that more bytes than announced can't push the bar past 100.
  const received = total ? Math.min(got, total) : got;
  // Rounded down, so 100 appears only when the whole amount has arrived.
  const percent = total ? Math.floor((received / total) * 100) : 0;
  const start = quiet ? 'Downloading in the background' : 'Downloading';
  const amount = total ? `: ${percent}% (${formatSize(received)} of ${formatSize(total)})` : '…';
  return {
    line: `${start}${amount}${retry ? ' · The connection dropped, trying again…' : ''}`,
    percent,
  };
}

/** The listener runs the command as root: nothing in a file's name may be more than a name. */
function shellWord(path: string): string {
  // A path of plain characters stays as it is. Any other is put in single quotes, and each quote
  // inside closes the string, adds an escaped quote and opens it again: /media/a'b;id.deb becomes
  // '/media/a'\''b;id.deb', so the shell reads the semicolon as part of the name.
  return /^[\w./+:@%=-]+$/.test(path) ? path : `'${path.replaceAll("'", "'\\''")}'`;
}
