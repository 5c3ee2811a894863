/** The app's own version, which servers and stores compare with theirs. */
export const appVersion = '0.1.26';
