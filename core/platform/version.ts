/** The app's own version, which servers and stores compare with theirs. */
export { version as appVersion } from '../../package.json';
