import type { ImportSnapshot } from '@/core/text';
import type { ScanPlan } from '../plan/reconcile';
import type { FolderReport } from '../plan/reports';
import type { MusicAccess, MusicRoot, ScanGaps, ScannerPlatform } from '../types';
import type { FolderSyncResult } from './run';

export interface DeviceMusicSettings {
  enabled: boolean;
  autoUpdate: boolean;
  /** Folders that the listener left out. */
  excluded: string[];
  /** A sync has begun and not ended well. */
  pending?: true;
  lastScanAt?: number;
}

export interface MusicFoldersState {
  settings: DeviceMusicSettings;
  platform?: ScannerPlatform;
  access: MusicAccess | 'unsupported';
  roots: readonly MusicRoot[];
  suggested?: string;
  phase: 'idle' | 'scanning' | 'adding' | 'error';
  /** A look goes on behind a plan that is already shown. */
  checking?: boolean;
  error?: string;
  plan?: ScanPlan;
  gaps?: ScanGaps;
  rootReports?: Record<string, FolderReport>;
  progress?: { done: number; total: number };
  activity?: ImportSnapshot;
  result?: FolderSyncResult;
  /** Songs that are gone and were kept until the listener says so. */
  held?: { count: number };
}

export const defaultSettings: DeviceMusicSettings = {
  enabled: false,
  autoUpdate: true,
  excluded: [],
};
