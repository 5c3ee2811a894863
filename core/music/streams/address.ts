/** One form for each address, so that a station isn't added twice. */
export function normalizeStreamUrl(text: string): string {
  const address = text.trim();
  const full = /^[a-z][a-z\d+.-]*:\/\//i.test(address) ? address : `https://${address}`;
  // Browsers take a blank in a host for a strange letter.
  const host = /^[^/]*\/\/([^/?#]*)/.exec(full)?.[1] ?? '';
  const url = !/\s/.test(host) && URL.canParse(full) ? new URL(full) : undefined;
  if (!url || !/^https?:$/.test(url.protocol)) throw new Error('Use an http or https address');
  return url.href;
}
