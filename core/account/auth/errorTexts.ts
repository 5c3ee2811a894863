/**
 * Turns the error code of a sign-in into a sentence to show. Listed codes have their own text;
 * another one gets a general sentence, which quotes the code only if it consists of lower-case
 * letters and underscores, 40 at most.
 */
const texts = new Map(
  Object.entries({
    access_denied: 'You cancelled the sign-in.',
    identity_in_use: 'That account is already linked to another Tembrel account.',
    signups_closed: 'This server is not taking new accounts.',
    provider_disabled: 'That sign-in is not set up on this server.',
    state_invalid: 'The sign-in link expired. Try again.',
    app_outdated: 'Update the Tembrel app to sign in.',
    not_started: 'That sign-in was not started in this app. Try again from here.',
    link_expired: 'The link expired. Try again.',
    token_revoked: 'The provider refused the sign-in. Try again.',
    identity_invalid: 'The sign-in could not be verified. Try again.',
  }),
);

/** The code comes from an address that anybody can write, and is shown. */
export const safeErrorCode = (code: string): string =>
  /^[a-z_]{1,40}$/.test(code) ? code : 'provider_error';

/**
 * "<b>" does not fit the pattern and reads "Sign-in failed (provider_error).", while an unlisted
 * "server_busy" is quoted as it stands.
 */
export const signInErrorText = (code: string): string =>
  texts.get(code) ?? `Sign-in failed (${safeErrorCode(code)}).`;
