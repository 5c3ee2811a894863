/*
 * Gathers an artwork's bytes from the device's link into one Blob. A link that can't be opened, an
 * error, too many bytes and 20 seconds without an end come out alike, as undefined. That time
 * starts once the link is open.
 */
import type { LinkOpener } from '../links/deviceLinks';
import { maxCoverBytes } from './thumbnail';

const timeoutMs = 20_000;

/** Fetches a cover from the device that has it. */
export async function fetchRemoteCover(
  links: LinkOpener,
  deviceId: string,
  artworkId: string,
): Promise<Blob | undefined> {
  try {
    const link = await links.open(deviceId);
    const cover = await new Promise<Blob | undefined>((resolve) => {
      const parts: Uint8Array<ArrayBuffer>[] = [];
      let type = 'image/jpeg';
      let size = 0;
      const reading = link.art(artworkId, {
        head: ({ mime }) => {
          type = mime || type;
        },
        data: (bytes) => {
          size += bytes.length;
          if (size > maxCoverBytes) return giveUp();
          // The copy keeps the part as it is now, whatever later happens to the buffer behind
          // bytes.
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
      const giveUp = () => {
        reading.cancel();
        done();
      };
      const late = setTimeout(giveUp, timeoutMs);
    });
    // An end without bytes, or a type such as text/html, counts as no cover.
    return cover?.size && cover.type.startsWith('image/') ? cover : undefined;
  } catch {
    // The song shows without its cover, which is asked for again when the device comes back.
    return undefined;
  }
}
