import { runAction, toast } from '@/components';
import { importBackup } from '@/core/account';
import { sleep } from '@/core/flow';
import { account, leaveAir, restartOtherTabs, restOtherTabs } from '@/stores';

const reloadAfterMs = 900;
/** Long enough to read why an import failed. */
const readMs = 5000;

/** Exchanges this device's data for the file's; what fails early leaves the app as it was. */
export async function restoreBackup(file: File): Promise<boolean> {
  let resting = false;
  const rest = async () => {
    resting = true;
    restOtherTabs();
    await leaveAir();
    // The records that go would look deleted to it.
    await account.sync.stop(true);
  };
  const done = await runAction(async () => {
    const { exportedAt } = await importBackup(file, { rest });
    const made = exportedAt && new Date(exportedAt).toLocaleString('en-US');
    toast.success('Backup restored', made && `Made ${made}`);
  });
  if (!resting) return done;
  restartOtherTabs();
  const reload = sleep(done ? reloadAfterMs : readMs).then(() => location.reload());
  // A page at rest can't go on: after a failure the sheet stays busy until the fresh one comes.
  if (!done) await reload;
  return done;
}
