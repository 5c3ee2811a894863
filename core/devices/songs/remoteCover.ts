import { saveBlob } from '@/core/db';
import { remoteArtId } from '@/core/music';
import type { LinkOpener } from '../links/deviceLinks';

const timeoutMs = 20_000;

/** Fetches a cover from the device that has it and keeps it here. Gives whether it did. */
export async function fetchRemoteCover(
  links: LinkOpener,
  deviceId: string,
  artworkId: string,
): Promise<boolean> {
  try {
    const link = await links.open(deviceId);
    const cover = await new Promise<Blob | undefined>((resolve) => {
      const parts: Uint8Array<ArrayBuffer>[] = [];
      let type = 'image/jpeg';
      const reading = link.art(artworkId, {
        head: ({ mime }) => {
          type = mime || type;
        },
        data: (bytes) => {
          parts.push(bytes.slice());
          reading.consumed(bytes.length);
        },
        end: () => done(new Blob(parts, { type })),
        error: () => done(),
      });
      const done = (blob?: Blob) => {
        clearTimeout(late);
        resolve(blob);
      };
      const late = setTimeout(() => {
        reading.cancel();
        resolve(undefined);
      }, timeoutMs);
    });
    if (!cover?.size || !cover.type.startsWith('image/')) return false;
    await saveBlob(cover, remoteArtId(artworkId));
    return true;
  } catch {
    // The song shows without its cover, which is asked for again when the device comes back.
    return false;
  }
}
