/**
 * The host an address names, in lower case without brackets or a closing dot. Listeners type
 * addresses with and without a scheme, so "localhost:8880" has to read as a host with a port.
 */
function hostOf(address: string | undefined): string | undefined {
  const text = address?.trim();
  if (!text) return undefined;
  const hasScheme = /^[a-z][a-z0-9+.-]*:(?!\d)/i.test(text);
  if (hasScheme && !/^https?:\/\//i.test(text)) return undefined;
  try {
    const { hostname } = new URL(hasScheme ? text : `http://${text}`);
    return hostname.toLowerCase().replace(/^\[|\]$|\.$/g, '') || undefined;
  } catch {
    return undefined;
  }
}

/** The four numbers of an IPv4 address, also of one mapped into IPv6 (as URLs write it). */
function ipv4(host: string): number[] | undefined {
  const mapped = /^::ffff:([0-9a-f]{1,4}):([0-9a-f]{1,4})$/.exec(host);
  if (mapped) {
    return mapped.slice(1).flatMap((group) => {
      const value = Number.parseInt(group, 16);
      return [value >> 8, value & 255];
    });
  }
  const parts = /^(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3})$/.exec(host)?.slice(1).map(Number);
  return parts?.every((part) => part <= 255) ? parts : undefined;
}

function isLoopbackHost(host: string): boolean {
  return (
    ['localhost', '::1', '0.0.0.0', '::'].includes(host) ||
    host.endsWith('.localhost') ||
    ipv4(host)?.[0] === 127
  );
}

function isPrivateIpv4([a = 0, b = 0]: number[]): boolean {
  return (
    a === 10 ||
    (a === 172 && b >= 16 && b <= 31) ||
    (a === 192 && b === 168) ||
    (a === 169 && b === 254) ||
    (a === 100 && b >= 64 && b <= 127)
  );
}

/** Names that only a home network or a mesh VPN resolves. */
const localName = /\.(local|home\.arpa|lan|internal|ts\.net)$/;
const localIpv6 = /^(f[cd][0-9a-f]{0,2}|fe[89ab][0-9a-f]?):/;

/** The address is on this computer. */
export function isLoopbackUrl(address: string | undefined): boolean {
  const host = hostOf(address);
  return host !== undefined && isLoopbackHost(host);
}

/** The address is on this computer or its network: no server on the internet can reach it. */
export function isLocalNetworkUrl(address: string | undefined): boolean {
  const host = hostOf(address);
  if (host === undefined) return false;
  if (isLoopbackHost(host)) return true;
  const numbers = ipv4(host);
  if (numbers) return isPrivateIpv4(numbers);
  if (host.includes(':')) return localIpv6.test(host);
  return !host.includes('.') || localName.test(host);
}
