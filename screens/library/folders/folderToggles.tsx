/*
 * Draws a toggle for the folders of a scan plan and hands each change to the engine through `run`.
 * The checked state comes from the plan, so a toggle follows what the engine made of the change.
 */
import { Toggle, useGrowing } from '@/components';
import type { ScanPlan } from '@/core/folders';
import { folderName, songs } from './folderTexts';
import type { RunOnFolders } from './musicFoldersDialog';

interface FolderTogglesProps {
  folders: ScanPlan['folders'];
  run: RunOnFolders;
}

/** Which folders the library takes up. A large collection has thousands. */
export function FolderToggles({ folders, run }: FolderTogglesProps) {
  // Rows past `drawn` stay out of the page.
  const { drawn, end } = useGrowing<HTMLDivElement>(folders.length);
  return (
    <div className="qn-folders__list">
      {folders.slice(0, drawn).map(({ key, count, included }) => (
        <Toggle
          key={key}
          label={folderName(key)}
          description={`${songs(count)} · ${key || 'Top folder'}`}
          checked={included}
          onChange={(checked) => run((engine) => engine.setFolder(key, checked))}
        />
      ))}
      {end && <div ref={end} />}
    </div>
  );
}
