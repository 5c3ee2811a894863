/** The matching key of a text: without accents, case and punctuation. */
export function normalizeText(text: string | undefined | null): string {
  return (text ?? '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replaceAll('&', ' and ')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}

export function splitArtistTitle(text: string): { artist?: string; title: string } {
  const at = text.indexOf(' - ');
  if (at < 1) return { title: text.trim() };
  return { artist: text.slice(0, at).trim(), title: text.slice(at + 3).trim() };
}
