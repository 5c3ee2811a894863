/*
 * Draws a host as a wide tinted card with face, tagline and energy, and opens the host's page on a
 * click. The tint is taken from the avatar by hostTint, which is exported so that other screens
 * can colour themselves the same way. Here the caller says whether the host is speaking.
 */
import type { CSSProperties } from 'react';
import { Avatar, avatarColors, Card, defaultAvatarColor, navigate } from '@/components';
import type { Host } from '@/core/db';
import { NoAiLine } from '../settings/noAiLine';
import './tintedCard.css';
import './hostCard.css';

/** The colour a host brings to what stands around them. */
export function hostTint({ avatar, name }: Pick<Host, 'avatar' | 'name'>): string {
  // An empty colour counts as none, and the default is then derived from the name. The second of
  // the avatar's colours serves as the tint.
  return avatarColors(avatar.color || defaultAvatarColor(name))[1];
}

export function HostCard({ host, speaking }: { host: Host; speaking: boolean }) {
  return (
    <Card
      className="qn-tinted-card qn-host-card"
      style={{ '--tint': hostTint(host) } as CSSProperties}
      onClick={() => navigate(`/hosts/${host.id}`)}
    >
      <Avatar
        avatar={host.avatar}
        name={host.name}
        size={64}
        speaking={speaking}
        // The name stands beside it.
        aria-hidden
      />
      <span className="qn-tinted-card__text">
        <span className="qn-tinted-card__name">{host.name}</span>
        <span className="qn-tinted-card__about">{host.tagline}</span>
        <NoAiLine host={host} />
      </span>
      <span className="qn-host-card__meta">
        <span aria-hidden="true">Energy</span>
        <EnergyMeter value={host.energy} label="Energy" />
      </span>
    </Card>
  );
}

const pips = [1, 2, 3, 4, 5];

/**
 * An energy of 3 lights pips 1, 2 and 3. The others get undefined and not false, because React
 * would write data-lit="false" and a style that asks for the attribute would still match. The
 * label speaks for the whole row.
 */
function EnergyMeter({ value, label }: { value: number; label: string }) {
  return (
    <span className="qn-energy" role="img" aria-label={`${label} ${value} of 5`}>
      {pips.map((pip) => (
        <i key={pip} className="qn-energy__pip" data-lit={pip <= value || undefined} />
      ))}
    </span>
  );
}
