export { type DevicesState, devicesStore, knownDeviceName, type LinkedDevice } from '@/core/server';
export { account } from './account';
export { clearAir, leaveAir } from './air';
export * from './call';
export * from './chat';
export * from './desktop';
export * from './devices';
export { useEars, useEarsChoice } from './ears';
export * from './hosts';
export * from './libraryDialogs';
export * from './musicFolders';
export { playInOneTab } from './oneTab';
export {
  followOtherTabs,
  restartOtherTabs,
  restOtherTabs,
  signedOutKey,
  startAnew,
} from './otherTabs';
export * from './pendingAction';
export * from './player';
export * from './playing';
export * from './profile';
export * from './providers';
export { quickAnswersStore } from './quickAnswers';
export * from './radio';
export { connectServer, defaultServerUrl, serverHost, UnsyncedChanges } from './serverAddress';
export * from './serverUpdate';
export * from './session';
export * from './settings';
export { flushChanges, signOutAndReload } from './signOut';
export * from './stationFocus';
export * from './stations';
export * from './yourList';
