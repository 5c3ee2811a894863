import { desktopRemote, plugin, remotePath } from '@/core/platform';
import { hasSongWorker } from './workerBridge';

interface RemoteSong {
  deviceId: string;
  songId: string;
}

let phoneBase: Promise<string> | undefined;

/** Where this phone's shell serves the songs; an ask that failed is made again. */
function askPhoneBase(phone: NonNullable<ReturnType<typeof plugin<'TembrelRemote'>>>) {
  phoneBase ??= phone.status().then(({ base }) => base);
  phoneBase.catch(() => {
    phoneBase = undefined;
  });
  return phoneBase;
}

/** Where this shell's player finds a song of another device; nothing where it can't stream one. */
export async function remoteSongAddress(song: RemoteSong): Promise<string | undefined> {
  const path = `${encodeURIComponent(song.deviceId)}/${encodeURIComponent(song.songId)}`;
  if (desktopRemote) return location.origin + remotePath + path;
  const phone = plugin('TembrelRemote');
  if (phone) return location.origin + (await askPhoneBase(phone)) + path;
  return (await hasSongWorker()) ? `/_tb_remote/${path}` : undefined;
}
