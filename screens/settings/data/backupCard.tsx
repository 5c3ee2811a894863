/*
 * Exports the device's data to a downloaded file and starts the import of such a file. For the
 * export, the two toggles go straight into exportBackup. For the import, a hidden file input
 * stores the chosen file, which opens a confirmation sheet; only its confirm button calls
 * restoreBackup.
 */
import { useRef, useState } from 'react';
import {
  AccountActions,
  AccountCard,
  Button,
  ConfirmSheet,
  downloadBlob,
  formatBytes,
  runAction,
  Toggle,
  toast,
} from '@/components';
import { exportBackup } from '@/core/account';
import { appVersion } from '@/core/platform';
import { restoreBackup } from './restoreBackup';

/**
 * songBytes is undefined until the storage figures are in; the song toggle shows no description
 * until then.
 */
export function BackupCard({ songBytes }: { songBytes: number | undefined }) {
  const [songs, setSongs] = useState(false);
  const [keys, setKeys] = useState(false);
  const [exporting, setExporting] = useState(false);
  // Doubles as the open state of the import sheet: a file opens it, undefined closes it.
  const [chosen, setChosen] = useState<File>();
  const picker = useRef<HTMLInputElement>(null);

  const save = async () => {
    setExporting(true);
    await runAction(async () => {
      // The download and the toast follow only if the export succeeds. The toast's counts default
      // to 0 for kinds that the result doesn't list.
      const { file, name, counts } = await exportBackup({ songs, keys, appVersion });
      downloadBlob(file, name);
      const { hosts = 0, stations = 0, tracks = 0 } = counts;
      toast.success(
        'Backup saved',
        `${hosts} hosts, ${stations} stations, ${tracks} songs listed · ${formatBytes(file.size)}`,
      );
    });
    setExporting(false);
  };

  return (
    <AccountCard
      icon="database"
      title="Backup"
      status="One file with your hosts, stations, library, history and settings"
    >
      <Toggle
        label="Include song files"
        description={
          songBytes !== undefined &&
          `Adds ${formatBytes(songBytes)}. Without it the backup lists your songs but not the audio.`
        }
        checked={songs}
        onChange={setSongs}
      />
      <Toggle
        label="Include API keys"
        description="Off keeps your AI and voice keys out of the file."
        checked={keys}
        onChange={setKeys}
      />
      <AccountActions>
        <Button variant="primary" icon="download" loading={exporting} onClick={save}>
          Export backup
        </Button>
        <Button onClick={() => picker.current?.click()}>Import backup</Button>
      </AccountActions>
      <input
        ref={picker}
        type="file"
        accept="application/json,.json"
        hidden
        onChange={({ target }) => {
          // Must come before the reset below, which empties the input's file list. The File object
          // itself stays usable afterwards.
          setChosen(target.files?.[0]);
          // The same file can be chosen again.
          target.value = '';
        }}
      />
      <ImportSheet file={chosen} onClose={() => setChosen(undefined)} />
    </AccountCard>
  );
}

function ImportSheet({ file, onClose }: { file: File | undefined; onClose(): void }) {
  // Its text stays while it closes.
  const shown = useRef(file);
  // Keeps the last file that was there. When the prop goes back to undefined, the name and size in
  // the closing sheet don't jump to "the backup" and zero bytes.
  if (file) shown.current = file;
  const { name = '', size = 0 } = shown.current ?? {};
  return (
    <ConfirmSheet
      open={file !== undefined}
      onClose={onClose}
      title="Replace this device’s data?"
      description={`Everything here is replaced with ${name || 'the backup'} (${formatBytes(size)}). Signed in? Your account merges it on the next sync.`}
      confirmLabel="Import"
      onConfirm={async () => {
        // Closes only when the restore reports success; after a failure the sheet stays open with
        // the same file.
        if (file && (await restoreBackup(file))) onClose();
      }}
    />
  );
}
