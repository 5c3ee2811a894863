/*
 * Holds the error classes of the Spotify code and turns refused answers into text that a listener
 * can act on. Where a body names no error, the text falls back to the bare status number.
 */
import { parseJson } from '@/core/text';
export type SpotifyAuthCode =
  'no_client_id' | 'exchange_failed' | 'denied' | 'expired' | 'state_mismatch' | 'not_connected';

export class SpotifyAuthError extends Error {
  override name = 'SpotifyAuthError';

  constructor(
    message: string,
    readonly code: SpotifyAuthCode = 'not_connected',
  ) {
    super(message);
  }
}

/**
 * Callers branch on the status: 404 makes the Connect player look for another device, and 401
 * counts as signed out. An error made by hand must choose its status with that in mind.
 */
export class SpotifyApiError extends Error {
  override name = 'SpotifyApiError';

  constructor(
    message: string,
    /** 0 when Spotify could not be reached. */
    readonly status: number,
    /** Spotify's own word for it: "PREMIUM_REQUIRED". */
    readonly reason?: string,
  ) {
    super(message);
  }
}

export class SpotifySdkError extends Error {
  override name = 'SpotifySdkError';

  constructor(
    message: string,
    readonly kind: 'premium' | 'unsupported' | 'auth' | 'playback',
  ) {
    super(message);
  }
}

export const premiumText = 'Playing Spotify from Tembrel needs Spotify Premium.';
const noDeviceText = 'Open Spotify on one of your devices, then press play here.';
const notListedText =
  'This Spotify account is not added to your Spotify app (Dashboard > User management).';

/** What the Web API refused, from its answer's body. */
export function toSpotifyApiError(status: number, body: string): SpotifyApiError {
  const { error } = (parseJson(body) ?? {}) as { error?: { message?: string; reason?: string } };
  const { message = `Spotify answered ${status}`, reason } = error ?? {};
  // Only the text is replaced; the reason stays on the error for callers to check.
  const text = () => {
    if (reason === 'PREMIUM_REQUIRED') return premiumText;
    if (reason === 'NO_ACTIVE_DEVICE') return noDeviceText;
    return status === 403 && /not registered/i.test(message) ? notListedText : message;
  };
  return new SpotifyApiError(text(), status, reason);
}

/** Why a sign-in or a refresh was refused, from the answer's body. */
export function tokenErrorText(status: number, body: string): string {
  // Here "error" is a plain code, not the object that a Web API answer carries.
  const { error, error_description: description } = (parseJson(body) ?? {}) as {
    error?: string;
    error_description?: string;
  };
  if (error === 'invalid_client') return 'Spotify does not know this Client ID.';
  if (description?.includes('redirect'))
    return 'The redirect URI is not registered in your Spotify app.';
  // An empty description also falls through to the code, which "??" would not do.
  return description || error || `Spotify answered ${status}`;
}
