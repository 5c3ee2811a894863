/**
 * Turns typed text into scheme, host and path, or throws a sentence to show. Without a typed
 * scheme, names without a dot, IPv4 numbers, .local and .lan get http, other hosts https.
 */
const home = /^(localhost|\d+\.\d+\.\d+\.\d+|.*\.(local|lan)|[^.]*)$/i;

/** A typed server address as it is stored. Its errors are shown to the listener. */
export function normalizeServerAddress(text: string): string {
  const typed = text.trim();
  if (!typed) throw new Error('Enter your server address');
  const hasScheme = /^[a-z][a-z\d+.-]*:\/\//i.test(typed);
  const host = typed.split(/[/:]/, 1)[0] ?? '';
  const full = hasScheme ? typed : `${home.test(host) ? 'http' : 'https'}://${typed}`;
  if (!URL.canParse(full)) throw new Error('That does not look like a server address');
  const url = new URL(full);
  if (!/^https?:$/.test(url.protocol)) throw new Error('Use an http:// or https:// address');
  // /navi/rest/ping.view loses /rest and what follows it, which leaves /navi.
  const path = url.pathname
    .replace(/\/+$/, '')
    .replace(/\/(app|web)(\/.*)?$/i, '')
    .replace(/\/rest(\/.*)?$/i, '')
    .replace(/\/index\.html$/i, '');
  return `${url.protocol}//${url.host}${path}`;
}
