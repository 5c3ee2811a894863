import { errorText } from './format';
import { toast } from './toast';

/** Runs what the listener asked for and reports how it went, so a button needs no error handling. */
export async function runAction(
  action: () => Promise<unknown>,
  { success }: { success?: string } = {},
): Promise<boolean> {
  try {
    await action();
  } catch (error) {
    console.error('[tembrel] action failed', error);
    toast.error('Something went wrong', errorText(error));
    return false;
  }
  if (success) toast.success(success);
  return true;
}
