/*
 * Draws a Library card from the summary of the devices store: tiles for the shown devices, or one
 * tile with the text for a pending or unlinked state. It links to the devices' music when there
 * are devices, and to settings otherwise. An invitation can be put away, and a flag in the
 * key-value store remembers that between visits.
 */
import { useEffect, useState } from 'react';
import { Card, Icon, IconButton, Link, toast } from '@/components';
import { getKv, putKv } from '@/core/db';
import { devicesManager } from '@/core/devices';
import { devicesSummary } from '../../settings/devices/deviceTexts';
import { DeviceTile } from '../../settings/devices/deviceTile';
import './devicesLibraryCard.css';

const inviteHiddenKey = 'ui:devices:invite-hidden';

/** The way to the music on the listener's other devices, or to linking them. */
export function DevicesLibraryCard() {
  const { kind, title, text, invite, shown } = devicesSummary(devicesManager.store());
  const [hidden, hide] = useHiddenInvitation();
  // The hidden flag counts for an invitation alone; a summary without one shows even after the
  // invitation was put away.
  if (kind === 'none' || (invite && hidden)) return null;
  return (
    <Card className="qn-devices-card">
      <Link
        to={kind === 'devices' ? '/library/devices' : '/settings/devices'}
        className="qn-devices-card__link"
      >
        {kind === 'devices' ? (
          shown.map(({ id, platform, online = false }) => (
            <DeviceTile key={id} platform={platform} online={online} />
          ))
        ) : (
          <DeviceTile platform={kind === 'pending' ? 'clock' : 'monitor-smartphone'} />
        )}
        <span>
          <b>{title}</b>
          <span>{text}</span>
        </span>
        {!invite && <Icon name="chevron-right" size={18} />}
      </Link>
      {invite && <IconButton icon="close" label="Hide from Library" size="sm" onClick={hide} />}
    </Card>
  );
}

/** Hidden until it is known that the listener hasn't put it away. */
function useHiddenInvitation(): [boolean, () => void] {
  const [hidden, setHidden] = useState(true);
  useEffect(() => {
    // A missing record counts as not hidden. A failed read leaves the starting true in place, so
    // the invitation stays out of sight.
    getKv<boolean>(inviteHiddenKey).then(
      (record) => setHidden(record?.value === true),
      () => {},
    );
  }, []);
  // The state changes before the write, so the card goes at once. If the write fails, the
  // invitation can come back on a later visit.
  const hide = () => {
    setHidden(true);
    putKv(inviteHiddenKey, true).catch(() => {});
    toast({
      title: 'Hidden from Library',
      description: 'Set it up any time in Settings, Your devices.',
    });
  };
  return [hidden, hide];
}
