/*
 * Starts the app; in a browser it also sets up chunk-error reloads and the worker.
 */
import '@/components/base.css';
import { isDesktop, isNative } from '@/core/platform';
import { boot } from './boot';
import { registerShellWorker, reloadOnChunkError } from './offline';

void boot();
if (!isNative && !isDesktop) {
  reloadOnChunkError();
  registerShellWorker();
}
