import { useEffect } from 'react';
import { navigate, routeStore, toast } from '@/components';
import { devicesManager } from '@/core/devices';
import { ApprovalDialog } from './approvalDialog';
import { RecoveryKeyDialog } from './recoveryKeyDialog';
import './devicePrompts.css';

/** What the listener's devices ask or tell over any page. */
export function DevicePrompts() {
  useApprovedNotice();
  return (
    <>
      <ApprovalDialog />
      <RecoveryKeyDialog />
    </>
  );
}

/** The listener has to come back to this device, where the code is to be compared too. */
function useApprovedNotice() {
  const isApproved = devicesManager.store(({ pairing }) => pairing?.stage === 'approved');
  const onDevicesPage = routeStore(({ path }) => path === '/settings/devices');
  useEffect(() => {
    if (!isApproved || onDevicesPage) return;
    return toast({
      title: 'This device was approved',
      description: 'Compare the code once more to connect it.',
      duration: 0,
      action: { label: 'Show code', onClick: () => navigate('/settings/devices') },
    });
  }, [isApproved, onDevicesPage]);
}
