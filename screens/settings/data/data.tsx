/*
 * Lays out the data settings: what is stored here, the backup card and the card for starting over.
 * The storage figures are loaded once when the page mounts and shared between the first two cards,
 * while the session decides which hints and actions appear. The page doesn't wait for the figures:
 * each place that shows them copes with undefined.
 */
import { AccountCard, AccountHint, formatBytes, useAsync } from '@/components';
import { sessionStore } from '@/stores';
import { Figure, Figures } from '../figures';
import { BackupCard } from './backupCard';
import { StartOverCard } from './startOverCard';
import { type StorageFigures, storageFigures } from './storageFigures';
import './data.css';

export function Data() {
  const signedIn = sessionStore(({ session }) => session !== undefined);
  const { data: figures } = useAsync(storageFigures, []);
  return (
    <>
      <OnThisDevice figures={figures} signedIn={signedIn} />
      <BackupCard songBytes={figures?.songBytes} />
      <StartOverCard signedIn={signedIn} />
    </>
  );
}

interface OnThisDeviceProps {
  figures: StorageFigures | undefined;
  signedIn: boolean;
}

function OnThisDevice({ figures, signedIn }: OnThisDeviceProps) {
  // The meter needs both numbers. Its width is kept between 1 and 100 percent: 2 used of 1000
  // would be 0.2 percent but is drawn as 1, so that a sliver stays visible.
  const { used, quota } = figures ?? {};
  return (
    <AccountCard icon="hard-drive" title="On this device" status={usageText(used, quota)}>
      <Figures numbersFirst>
        <Figure label="Hosts" value={figures?.hosts ?? '…'} />
        <Figure label="Stations" value={figures?.stations ?? '…'} />
        <Figure label="Songs" value={figures?.tracks.toLocaleString('en-US') ?? '…'} />
        <Figure label="Song files" value={figures ? formatBytes(figures.songBytes) : '…'} />
      </Figures>
      {used !== undefined && quota !== undefined && (
        <span className="qn-storage-meter" aria-hidden="true">
          <span style={{ width: `${Math.min(100, Math.max(1, (used / quota) * 100))}%` }} />
        </span>
      )}
      <AccountHint>
        {signedIn
          ? 'Hosts, stations, brains, voices and settings also sync to your account. Song files only live here and in backups.'
          : 'Local mode: everything lives only on this device. Make a backup now and then.'}
      </AccountHint>
    </AccountCard>
  );
}

/**
 * A missing quota only drops the "of … available" part; the used amount is still shown.
 */
function usageText(used: number | undefined, quota: number | undefined): string {
  if (used === undefined) return 'Counting…';
  return `${formatBytes(used)} used${quota === undefined ? '' : ` of ${formatBytes(quota)} available`}`;
}
