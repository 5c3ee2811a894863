import { ServerClient, type ServerConfig } from './client';

export const serverClient = new ServerClient();

/** What the server at another address says of itself; nothing when none answers there. */
export async function askServer(baseUrl: string): Promise<ServerConfig | undefined> {
  // A client of its own: the session is for no other server.
  const client = new ServerClient();
  client.configure({ baseUrl });
  return client.askConfig().catch(() => undefined);
}

export const apiRequest = serverClient.request;
export const apiResponse = serverClient.requestRaw;

/**
 * What is known of the account and its server, and starts anew with another one. An answer that
 * comes late fills the former state, which nobody reads any more.
 */
export function perAccount<State extends object>(initial: () => State): () => State {
  let state = initial();
  serverClient.on('switched', () => {
    state = initial();
  });
  return () => state;
}

export const isOnlineEdition = (): boolean => serverClient.config?.edition === 'online';
