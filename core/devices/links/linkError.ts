/*
 * Gives each way of failing to get a link a code that callers can tell apart, with a message
 * beside it. The small makers keep the wording in one place, and toLinkError() turns whatever was
 * thrown into one of these errors.
 */
import { errorMessage } from '@/core/text';
import { CodedError } from '../codedError';

export type LinkErrorReason =
  | 'not_allowed'
  | 'no_hub'
  | 'offline'
  | 'unreachable'
  | 'not_sharing'
  | 'relay_off'
  | 'relay_limit';

/** Why there is no link to a device. */
export class LinkError extends CodedError<LinkErrorReason> {
  override readonly name = 'LinkError';
}

export const notSharingError = () =>
  new LinkError('not_sharing', 'The device does not share its music');
export const notAllowedError = () =>
  new LinkError('not_allowed', 'The device is not one of your approved devices');
export const noHubError = () => new LinkError('no_hub', 'Not connected to your devices');
export const offlineError = () => new LinkError('offline', 'The device is offline');
export const unreachableError = (message: string) => new LinkError('unreachable', message);

/** What ends a direct attempt comes as a word. */
export function toLinkError(error: unknown): LinkError {
  // Passed on as it is, so its code and message survive.
  if (error instanceof LinkError) return error;
  const reason = errorMessage(error);
  if (reason === 'not-sharing') return notSharingError();
  if (reason === 'signal-failed') return noHubError();
  // Other text is kept as the message; an error without any reads "No connection".
  return unreachableError(reason || 'No connection');
}
