const side = 256;

/** The middle of a photo, small enough to be kept in the host's record. */
export async function avatarFromPhoto(photo: Blob): Promise<string> {
  const image = await createImageBitmap(photo);
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = side;
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error('Could not read the photo');
  const { width, height } = image;
  const cut = Math.min(width, height);
  surface.drawImage(image, (width - cut) / 2, (height - cut) / 2, cut, cut, 0, 0, side, side);
  image.close();
  return canvas.toDataURL('image/jpeg', 0.85);
}
