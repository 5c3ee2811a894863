/*
 * Lists the chosen music folders with what is known of each, and offers to relocate, drop or add
 * one. With `run` the buttons pass their request to the engine; without it the same list is only
 * for reading, as in the dialog while access is missing.
 */
import { useRef } from 'react';
import { Button, IconButton, useKeptFocus } from '@/components';
import { folderReportText, type MusicFoldersState } from '@/core/folders';
import type { RunOnFolders } from './musicFoldersDialog';

interface RootListProps {
  state: MusicFoldersState;
  /** Without it the folders can only be looked at. */
  run?: RunOnFolders;
}

export function RootList({ state, run }: RootListProps) {
  // `platform` matters only for relocating, which is offered on the desktop alone.
  const { roots, gaps, rootReports, platform } = state;
  const list = useRef<HTMLUListElement>(null);
  // Removing a folder takes the pressed button out of the page along with its row, and the
  // keyboard focus would be lost with it.
  useKeptFocus(list, 'li');
  return (
    <>
      <ul ref={list} className="qn-folders__roots" aria-label="Your music folders">
        {roots.map(({ id, label }) => {
          // Reports are found by id, while `gaps.missing` holds labels. A missing folder shows
          // that note instead of its report, and one without a report shows just its label.
          const report = rootReports?.[id];
          const texts = report && folderReportText(report);
          return (
            <li key={id}>
              <div>
                <b title={label}>{label}</b>
                {gaps?.missing.includes(label) ? (
                  <p>Not reachable right now. Its songs stay in your library.</p>
                ) : (
                  texts && (
                    <>
                      <p>{texts.line}</p>
                      {texts.warnings.map((text) => (
                        <p key={text}>{text}</p>
                      ))}
                    </>
                  )
                )}
              </div>
              {run && platform === 'desktop' && (
                <IconButton
                  icon="folder"
                  size="sm"
                  label={`${label} moved: choose where it is now`}
                  onClick={() => run((folders) => folders.relocateRoot(id))}
                />
              )}
              {run && (
                <IconButton
                  icon="close"
                  size="sm"
                  label={`Stop using ${label}`}
                  onClick={() => run((folders) => folders.removeRoot(id))}
                />
              )}
            </li>
          );
        })}
      </ul>
      {run && (
        <div>
          <Button
            size="sm"
            icon="folder-plus"
            onClick={() =>
              run(async (folders) => {
                // The look waits for `addRoot` to finish, and a falsy answer skips it.
                if (await folders.addRoot()) await folders.look();
              })
            }
          >
            Add another folder
          </Button>
        </div>
      )}
    </>
  );
}
