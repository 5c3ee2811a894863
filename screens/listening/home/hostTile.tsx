/*
 * Draws one host as a small card that opens the host's page. The caller says whether the host
 * leads, while the tile finds out for itself from the radio store whether the host is speaking.
 */
import { Avatar, Badge, Card, navigate } from '@/components';
import type { Host } from '@/core/db';
import { radioStore } from '@/stores';
import { NoAiLine } from '../../settings/noAiLine';
import './hostTile.css';

/** A host in a few words. */
export function HostTile({ host, leads }: { host: Host; leads: boolean }) {
  const { id, name, avatar, tagline } = host;
  // Gives a boolean, so of all the radio's changes only this host starting or ending to speak
  // draws the tile again.
  const speaking = radioStore((radio) => radio.speakingHostId === id);
  return (
    <Card className="qn-host-tile" padding="compact" onClick={() => navigate(`/hosts/${id}`)}>
      <Avatar avatar={avatar} name={name} size={48} speaking={speaking} aria-hidden />
      <span className="qn-host-tile__text">
        <span className="qn-host-tile__name">
          {name}
          {leads && <Badge>Lead</Badge>}
        </span>
        <span className="qn-host-tile__tagline">{tagline}</span>
        <NoAiLine host={host} />
      </span>
    </Card>
  );
}
