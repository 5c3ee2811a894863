import { ServerClient } from './client';

export const serverClient = new ServerClient();

export const apiRequest = serverClient.request;
export const apiResponse = serverClient.requestRaw;

export const isOnlineEdition = (): boolean => serverClient.config?.edition === 'online';
