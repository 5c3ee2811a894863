/*
 * Holds the texts shown before there is a list of folders: one for a phone without access, one for
 * other platforms without a chosen folder. The phone's text depends on the state of access and on
 * whether the listener has already been asked in this dialog.
 */
import { type MusicFoldersState, scannerPlatform } from '@/core/folders';

interface PhoneIntroProps {
  access: MusicFoldersState['access'];
  asked: boolean;
}

export function PhoneIntro({ access, asked }: PhoneIntroProps) {
  // Checked before `asked`, because both can hold at once, and then the footer offers the settings
  // instead of another try.
  if (access === 'blocked') {
    return (
      <>
        <p>Music access is turned off for Tembrel.</p>
        <p>
          To look for music, open Settings, then Permissions, then Music and audio, and choose
          Allow.
        </p>
        <p>You can still add songs one at a time with Add songs.</p>
      </>
    );
  }
  if (asked) {
    return (
      <>
        <p>No problem. Tembrel did not look at anything.</p>
        <p>You can still add songs one at a time with Add songs, or try again and choose Allow.</p>
      </>
    );
  }
  return (
    <>
      <p>
        Tembrel can look for the songs already on your phone and add them to your library. Android
        will ask you to allow access to music and audio.
      </p>
      <ul>
        <li>Only music: no ringtones, recordings or voice notes.</li>
        <li>Your songs stay where they are. Nothing is copied or uploaded.</li>
        <li>You choose which folders to add.</li>
      </ul>
    </>
  );
}

/**
 * `suggested` is the path that the footer's "Use my Music folder" button hands to `addRoot`.
 */
export const FolderIntro = ({ suggested }: { suggested?: string }) => (
  <>
    <p>
      Add the folder where you keep your music. Tembrel plays the songs from there and keeps your
      library up to date when you add or delete songs.
    </p>
    <ul>
      <li>Nothing is copied or uploaded.</li>
      <li>Only music files are added.</li>
      {scannerPlatform() === 'web' && <li>Your browser asks once for access to the folder.</li>}
    </ul>
    {suggested && <p className="qn-folders__path">{suggested}</p>}
  </>
);
