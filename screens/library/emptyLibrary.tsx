/*
 * Shows the ways to bring in music as a grid of buttons, for a library that has none. The list is
 * built anew on each render from the file pickers, the music scanner and the session, and ways
 * that don't apply here are left out. When the screen goes away, the focus is rescued a frame
 * later, because the pressed button goes with it.
 */
import { useEffect } from 'react';
import { classNames, Icon, type IconName, navigate, rescueFocus } from '@/components';
import { hasServerLibrary } from '@/core/music';
import { libraryDialogs, sessionStore } from '@/stores';
import type { FilePickers } from './addMusic/filePickers';
import { musicScanner } from './slots';
import './emptyLibrary.css';
import { syncServerLibraryNow } from './syncServer';

/**
 * One button of the grid. Titles serve as React keys, so they must differ.
 */
interface Way {
  icon: IconName;
  title: string;
  text: string;
  /**
   * Left out means shown.
   */
  hidden?: boolean;
  /**
   * The result is ignored, so a way may return a promise or nothing. One that can fail has to
   * report that itself.
   */
  run(): unknown;
}

/**
 * The order is the order on screen, and the first visible way gets the main style. The first entry
 * has no hidden flag, so that is the songs from this device. The scanner decides between two ways
 * that open the same dialog: android shows the phone's music, another scanner shows the music
 * folder, and without a scanner neither appears.
 */
const waysIn = (pickers: FilePickers, hasServer: boolean): Way[] => [
  {
    icon: 'music',
    title: 'Songs from this device',
    text: 'MP3, M4A, FLAC, OGG, WAV',
    run: pickers.pickFiles,
  },
  {
    icon: 'smartphone',
    title: 'Music on this phone',
    text: 'Finds the songs already here',
    hidden: musicScanner() !== 'android',
    run: libraryDialogs.deviceMusic,
  },
  {
    icon: 'folder-plus',
    title: 'Your music folder',
    text: 'Plays from where it is, kept up to date',
    hidden: !musicScanner() || musicScanner() === 'android',
    run: libraryDialogs.deviceMusic,
  },
  {
    icon: 'folder',
    title: 'A whole folder',
    text: 'Keeps albums and playlists',
    hidden: !pickers.canPickFolder,
    run: pickers.pickFolder,
  },
  {
    icon: 'plug',
    title: 'Music services',
    text: 'Spotify, YouTube Music, Subsonic',
    // Wrapped so that the navigation happens on the click, not while the list is being built.
    run: () => navigate('/settings/music-services'),
  },
  {
    icon: 'radio',
    title: 'Internet radio',
    text: 'Any stream address',
    run: libraryDialogs.addStream,
  },
  {
    icon: 'file-music',
    title: 'A playlist file',
    text: 'M3U, M3U8 or PLS',
    run: pickers.pickPlaylist,
  },
  {
    icon: 'server',
    title: 'Your music server',
    text: 'Songs on your Tembrel server',
    hidden: !hasServer,
    run: syncServerLibraryNow,
  },
];

/** Every way to bring music, for a library without any. */
export function EmptyLibrary({ pickers }: { pickers: FilePickers }) {
  // Read through the store's hook, so the server way appears or goes when the session changes.
  const hasServer = sessionStore(hasServerLibrary);
  // The chosen way goes when the first song arrives.
  useEffect(() => () => void requestAnimationFrame(rescueFocus), []);
  // Hidden ways are filtered out before the map, so index 0 is the first button that is really
  // shown. If the first entry were ever hidden, the main style would pass to the next one.
  return (
    <section className="qn-no-music" aria-labelledby="bring-your-music">
      <span className="qn-no-music__art" aria-hidden="true">
        <Icon name="music" size={30} />
      </span>
      <h2 className="qn-no-music__title" id="bring-your-music">
        Bring your music
      </h2>
      <p className="qn-no-music__text">
        Your songs stay on this device and play offline. Your hosts will talk about them between
        tracks.
      </p>
      <div className="qn-no-music__ways">
        {waysIn(pickers, hasServer)
          .filter(({ hidden }) => !hidden)
          .map(({ icon, title, text, run }, i) => (
            <button
              key={title}
              type="button"
              className={classNames('qn-way', i === 0 && 'qn-way--main')}
              onClick={() => void run()}
            >
              <span className="qn-way__icon">
                <Icon name={icon} size={20} />
              </span>
              <span className="qn-way__title">{title}</span>
              <span className="qn-way__text">{text}</span>
            </button>
          ))}
      </div>
      <p className="qn-no-music__hint">or drop files and folders anywhere in this window</p>
    </section>
  );
}
