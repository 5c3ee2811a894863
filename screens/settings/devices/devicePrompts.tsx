import { ApprovalDialog } from './approvalDialog';
import { RecoveryKeyDialog } from './recoveryKeyDialog';
import './devicePrompts.css';

/** What the listener's devices ask or tell over any page. */
export function DevicePrompts() {
  return (
    <>
      <ApprovalDialog />
      <RecoveryKeyDialog />
    </>
  );
}
