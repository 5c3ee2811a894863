export { auth } from './auth';
export { signInErrorText } from './errorTexts';
