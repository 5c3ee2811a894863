/*
 * Edits which hosts a station has and in what order. The parent owns the ids: they are resolved to
 * hosts from the store, the rows and chips are drawn from those, and each click sends a whole new
 * list of ids through onChange. Nothing changes here until the parent passes that list back in.
 */
import {
  Avatar,
  Badge,
  Button,
  Chip,
  FormSection,
  Hint,
  IconButton,
  List,
  navigate,
  Row,
} from '@/components';
import { brainLabel, hostHasBrain, isScripted } from '@/core/brains';
import type { Brain, Host } from '@/core/db';
import { hostsByIds, hostsStore, providersStore } from '@/stores';
import './hostLineup.css';

interface HostLineupProps {
  hostIds: readonly string[];
  onChange(hostIds: string[]): void;
}

/**
 * The section's description spells this number out as "four", so the two must change together.
 */
export const maxHosts = 4;

export function HostLineup({ hostIds, onChange }: HostLineupProps) {
  const hosts = hostsStore((state) => state.hosts);
  const brains = providersStore((state) => state.brains);
  // Changes start from the hosts that exist: the id of a deleted one would take a place.
  const lineup = hostsByIds(hosts, hostIds);
  // Compares objects and not ids, so it relies on hostsByIds handing back the same objects that
  // the store holds.
  const others = hosts.filter((host) => !lineup.includes(host));
  // Each change goes through here, which holds the limit and turns hosts back into ids.
  const put = (next: Host[]) => onChange(next.slice(0, maxHosts).map(({ id }) => id));
  // Gives a new array. With A, B and C on the mic, making C the lead puts C before what is left,
  // so the order becomes C, A, B.
  const without = (host: Host) => lineup.filter((other) => other !== host);

  return (
    <FormSection
      title="Hosts"
      description="Up to four voices on the mic. The first one leads the show."
    >
      <List role="list">
        {lineup.map((host, place) => (
          <Row
            key={host.id}
            role="listitem"
            className="qn-lineup__host"
            leading={<Avatar avatar={host.avatar} name={host.name} size={40} aria-hidden />}
            title={
              <>
                {host.name} {place === 0 && <Badge tone="warm">Lead</Badge>}
              </>
            }
            subtitle={brainLine(host, brains)}
            trailing={
              <>
                {place > 0 && (
                  <IconButton
                    icon="arrow-up"
                    label={`Make ${host.name} the lead`}
                    onClick={() => put([host, ...without(host)])}
                  />
                )}
                <IconButton
                  icon="close"
                  label={`Take ${host.name} off the mic`}
                  disabled={lineup.length === 1}
                  onClick={() => put(without(host))}
                />
              </>
            }
          />
        ))}
      </List>
      {lineup.length < maxHosts && (
        <div className="qn-lineup__more">
          {others.map((host) => (
            <Chip key={host.id} icon="plus" onClick={() => put([...lineup, host])}>
              {host.name}
            </Chip>
          ))}
          <Button variant="ghost" size="sm" icon="plus" onClick={() => navigate('/hosts/new')}>
            New host
          </Button>
        </div>
      )}
      {lineup.length > 1 && <Hint>{howTheyThink(lineup, brains)}</Hint>}
    </FormSection>
  );
}

/**
 * A brainId that matches no brain reads the same as a scripted brain.
 */
function brainLine({ brainId }: Host, brains: readonly Brain[]): string {
  const brain = brains.find(({ id }) => id === brainId);
  return brain && !isScripted(brain) ? brainLabel(brain) : 'No AI yet, reads scripted lines';
}

/**
 * The check for no brain at all has to come first: hosts without one may hold equal brainIds and
 * would otherwise pass as sharing a brain.
 */
function howTheyThink(lineup: readonly Host[], brains: readonly Brain[]): string {
  if (!lineup.some((host) => hostHasBrain(host, brains))) {
    return 'Connect an AI in Brains to bring them to life. Until then they read short scripted lines.';
  }
  // Ids a, a count as shared; a, b do not.
  return lineup.every(({ brainId }) => brainId === lineup[0]?.brainId)
    ? 'They share a brain, so each break is written as one conversation.'
    : 'Each host thinks with their own brain and they take turns.';
}
