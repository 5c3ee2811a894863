import type { ServerConfig } from '@/core/server';

export type Provider = 'google' | 'apple' | 'x';

export interface SignInFacts {
  config?: ServerConfig;
  /** Whether the server answers. */
  available: boolean;
  /** The phone's or the desktop's shell, where a provider's page can bring its result back. */
  inShell: boolean;
  /** Empty for the server that the page came from. */
  serverUrl: string;
}

const isOn = (switches: unknown, name: string): boolean =>
  (switches as Record<string, unknown> | undefined)?.[name] === true;

/** With whose account the listener may sign in, in the order of the buttons. */
export function providersFor({ config, available, inShell, serverUrl }: SignInFacts): Provider[] {
  const online = config?.edition === 'online';
  // A page of one server can't take home a sign-in at another.
  const comesBack = online || (available && (inShell || serverUrl === ''));
  if (!comesBack) return [];
  const onlineOnly = online ? config.online?.signIn : undefined;
  return [
    ...(isOn(config?.signIn, 'google') ? (['google'] as const) : []),
    ...(isOn(onlineOnly, 'apple') ? (['apple'] as const) : []),
    ...(isOn(config?.signIn, 'x') ? (['x'] as const) : []),
  ];
}

export const hasPasswords = ({ config, available }: SignInFacts): boolean =>
  available && isOn(config?.signIn, 'local');
