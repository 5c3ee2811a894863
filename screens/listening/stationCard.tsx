/*
 * Draws one station as a card that opens its page on click. The station comes in as a prop, while
 * its hosts and the on-air state are read from stores. One badge fits at most, and being on air
 * wins over being tuned in.
 */
import type { CSSProperties } from 'react';
import { AvatarStack, Badge, Card, navigate, OnAirBadge, StationArt } from '@/components';
import type { Station } from '@/core/db';
import { hostsByIds, hostsStore, radioStore } from '@/stores';
import './tintedCard.css';
import './stationCard.css';

const talkRate = (talkEvery: number): string =>
  talkEvery === 1 ? 'Talks after every song' : `Talks every ${talkEvery} songs`;

/**
 * An empty description counts as none, so the card then shows the frequency, such as "88.1 FM".
 */
export function StationCard({ station, tunedIn }: { station: Station; tunedIn: boolean }) {
  const hosts = hostsStore((state) => state.hosts);
  // The radio's onAir alone would light up the badge on other stations' cards too, so the id has
  // to match as well.
  const onAir = radioStore((radio) => radio.onAir && radio.stationId === station.id);
  const { id, name, color, frequency, description, hostIds, talkEvery } = station;
  return (
    <Card
      className="qn-tinted-card qn-station-card"
      style={{ '--tint': color } as CSSProperties}
      onClick={() => navigate(`/stations/${id}`)}
    >
      <StationArt color={color} frequency={frequency} size={88} />
      <span className="qn-tinted-card__text qn-station-card__text">
        <span className="qn-tinted-card__name">{name}</span>
        <span className="qn-tinted-card__about">{description || `${frequency} FM`}</span>
      </span>
      <span className="qn-station-card__foot">
        <AvatarStack people={hostsByIds(hosts, hostIds)} size={22} />
        {talkRate(talkEvery)}
      </span>
      {onAir ? (
        <OnAirBadge onAir className="qn-station-card__badge" />
      ) : (
        tunedIn && <Badge className="qn-station-card__badge">Tuned in</Badge>
      )}
    </Card>
  );
}
