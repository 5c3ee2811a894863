export { auth } from './auth';
export { signInErrorText } from './errorTexts';
export { isAppMode } from './session';
export type { Credentials } from './signing';
