export type { ScanPlan } from './plan/reconcile';
export { folderReportText } from './plan/reports';
export { deviceSongUrl, scannerPlatform } from './scanners';
export type { FolderSyncResult } from './sync/run';
export type { MusicFoldersState } from './sync/state';
