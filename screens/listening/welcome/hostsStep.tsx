/*
 * Lets the listener toggle the station's hosts on cards. The order of picking is kept in hostIds,
 * and its first entry carries the Lead badge. Each press hands up a whole new list.
 */
import { Avatar, Badge, Hint } from '@/components';
import { hostsStore, useCurrentStation } from '@/stores';
import { maxHosts } from '../stationEditor/hostLineup';
import type { StepProps } from './choices';
import { ChoiceMark } from './onboardingOptions';
import { StepHead } from './stepHead';
import './choice.css';

export function HostsStep({ choices: { hostIds: picked }, onChange }: StepProps) {
  const station = useCurrentStation();
  const hosts = hostsStore((state) => state.hosts);
  const full = picked.length >= maxHosts;
  // Equal lengths mean the filter found nothing to remove, so the host is new and joins at the end
  // if there is room. Otherwise it is taken out, unless it is the last one left. From [a, b, c],
  // pressing a gives [b, c] and b leads.
  const press = (id: string) => {
    const others = picked.filter((other) => other !== id);
    if (others.length === picked.length) {
      if (!full) onChange({ hostIds: [...picked, id] });
    } else if (others.length) onChange({ hostIds: others });
  };
  return (
    <>
      <StepHead title="Pick your hosts">
        Up to four on {station?.name ?? 'your station'}. The first one you pick leads the show.
      </StepHead>
      <div className="qn-choices">
        {hosts.map(({ id, name, tagline, avatar }) => {
          // A card that can't be added is marked aria-disabled rather than disabled, so it can
          // still be focused; press does the refusing.
          const on = picked.includes(id);
          return (
            <button
              key={id}
              type="button"
              className="qn-choice"
              aria-pressed={on}
              aria-disabled={(full && !on) || undefined}
              onClick={() => press(id)}
            >
              <Avatar avatar={avatar} name={name} size={52} aria-hidden />
              <span className="qn-choice__text">
                <span className="qn-choice__title">
                  {name} {id === picked[0] && <Badge>Lead</Badge>}
                </span>
                <span className="qn-choice__about">{tagline}</span>
              </span>
              <ChoiceMark />
            </button>
          );
        })}
      </div>
      <Hint>Make your own hosts later, with their own voice and personality.</Hint>
    </>
  );
}
