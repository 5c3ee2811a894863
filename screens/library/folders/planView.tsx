/*
 * Shows what a scan found: the totals, the folders with their toggles and the switch for automatic
 * updates. Nothing is held here: the toggles draw from the plan and the settings and write through
 * `run`, so a change shows once the engine's state reflects it.
 */
import { Hint, Toggle } from '@/components';
import type { MusicFoldersState, ScanPlan } from '@/core/folders';
import { devicesStore } from '@/core/server';
import { countNoun } from '@/core/text';
import { songs } from './folderTexts';
import { FolderToggles } from './folderToggles';
import type { RunOnFolders } from './musicFoldersDialog';

interface PlanViewProps {
  state: MusicFoldersState;
  plan: ScanPlan;
  isPhone: boolean;
  run: RunOnFolders;
}

/** What was found, folder by folder. */
export function PlanView({ state: { settings }, plan, isPhone, run }: PlanViewProps) {
  // Undefined while `me` is not known, which leads to the text about songs that play only on this
  // device.
  const shares = devicesStore(({ me }) => me?.serves);
  const { folders, duplicates, unreachable } = plan;
  // `included` plays no part: folders of 10 and 5 songs give 15 even with the second one switched
  // off. Switching off every folder therefore does not bring up the "No music found" text.
  const count = folders.reduce((sum, folder) => sum + folder.count, 0);
  // Zero covers both no folders and folders without songs.
  if (!count) {
    return (
      <>
        <p>No music found{isPhone ? ' on this device' : ' in this folder'}.</p>
        <p>
          Songs you download or copy {isPhone ? 'to your phone' : 'here'} show up the next time
          Tembrel looks.
        </p>
      </>
    );
  }
  return (
    <>
      <p className="qn-folders__found">
        Found {songs(count)} in {countNoun(folders.length, 'folder')}
        {duplicates > 0 && ` · ${songs(duplicates)} already in your library`}
      </p>
      {unreachable > 0 && (
        <p>
          {songs(unreachable)} in a folder Tembrel could not read right now stay in your library.
          They play again once it is reachable.
        </p>
      )}
      <FolderToggles folders={folders} run={run} />
      <Toggle
        label="Keep my music up to date"
        description="When you open Tembrel (and every 20 minutes or so), new songs are added and deleted ones are removed. Songs in a folder that is not reachable stay."
        checked={settings.autoUpdate}
        onChange={(autoUpdate) => run((engine) => engine.saveSettings({ autoUpdate }))}
      />
      <Hint>
        {shares
          ? 'Your songs stay on this device and are never uploaded. Your other devices can play them while this one shares its music (Settings, Your devices).'
          : 'These songs play only on this device. They are not uploaded and do not sync to your other devices.'}
      </Hint>
    </>
  );
}
