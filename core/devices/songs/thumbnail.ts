/** A cover that can't be made smaller goes out as it is up to this size, and none comes larger. */
export const maxCoverBytes = 262_144;

const encodings = [
  { type: 'image/webp', quality: 0.82 },
  { type: 'image/jpeg', quality: 0.85 },
];

/** A cover small enough to go to another device. */
export async function makeCoverThumbnail(image: Blob, maxSide = 320): Promise<Blob> {
  if (typeof createImageBitmap !== 'function') throw new Error('No image decoder here');
  const canvas = await drawSmall(image, maxSide);
  try {
    for (const { type, quality } of encodings) {
      const blob = await encode(canvas, type, quality);
      // A browser that can't write the type gives a PNG, which may be larger than the cover.
      if (blob?.type === type) return blob;
    }
    throw new Error('The cover could not be made smaller');
  } finally {
    // Its picture would stay until the browser tidies up, for which thousands of them make it halt
    // the page again and again.
    canvas.width = canvas.height = 0;
  }
}

async function drawSmall(
  image: Blob,
  maxSide: number,
): Promise<OffscreenCanvas | HTMLCanvasElement> {
  const bitmap = await createImageBitmap(image);
  try {
    const scale = Math.min(1, maxSide / Math.max(bitmap.width, bitmap.height, 1));
    const side = (length: number) => Math.max(1, Math.round(length * scale));
    const canvas = makeCanvas(side(bitmap.width), side(bitmap.height));
    const context = canvas.getContext('2d') as CanvasDrawImage | null;
    if (!context) throw new Error('No 2D canvas here');
    context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
    return canvas;
  } finally {
    bitmap.close();
  }
}

function makeCanvas(width: number, height: number): OffscreenCanvas | HTMLCanvasElement {
  if (typeof OffscreenCanvas === 'function') return new OffscreenCanvas(width, height);
  return Object.assign(document.createElement('canvas'), { width, height });
}

const encode = (canvas: OffscreenCanvas | HTMLCanvasElement, type: string, quality: number) =>
  'convertToBlob' in canvas
    ? canvas.convertToBlob({ type, quality })
    : new Promise<Blob | null>((done) => canvas.toBlob(done, type, quality));
