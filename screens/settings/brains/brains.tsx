import { Button, Card, Hint, type IconName, Notice, SkeletonText, StatusLine } from '@/components';
import { findBrainPreset, hostHasBrain, isRealBrain } from '@/core/brains';
import type { Brain } from '@/core/db';
import { devicesStore, hostsStore, providersStore } from '@/stores';
import { hostNames } from '../hostNames';
import { PlacementLines } from '../placement/placementLines';
import { runsOnLabel } from '../placement/runsOn';
import { ProviderEntry } from '../providerEntry';
import { useRecheck } from '../recheck';
import { useSheetRequest } from '../sheetRequest';
import { type BrainRequest, BrainSheet } from './brainSheet';
import { useBrainTest } from './brainTest';
import '../providerPage.css';

export function Brains() {
  const brains = providersStore((state) => state.brains).filter(isRealBrain);
  const sheet = useSheetRequest<BrainRequest>();
  const ready = providersStore((state) => state.ready);
  useRecheck('brain', brains);
  if (!ready) return <SkeletonText lines={4} />;
  return (
    <div className="qn-provider-page">
      <NoAiNote anyBrain={brains.length > 0} />
      {brains.length > 0 && (
        <Card as="ul" padding="flush" className="qn-providers">
          {brains.map((brain) => (
            <BrainEntry
              key={brain.id}
              brain={brain}
              brains={brains}
              onOpen={() => sheet.show({ brain })}
            />
          ))}
        </Card>
      )}
      <Button variant="primary" icon="plus" onClick={() => sheet.show({})}>
        Add a brain
      </Button>
      <Hint>
        Hosts that share a brain write each break together in one go. Hosts with different brains
        take turns, each thinking with their own. The scripted fallback: when an AI is out of reach,
        too slow or at a plan or usage limit, the hosts read a few scripted lines for that break and
        the music keeps playing.
      </Hint>
      {sheet.request && (
        <BrainSheet key={sheet.turn} open={sheet.open} onClose={sheet.close} {...sheet.request} />
      )}
    </div>
  );
}

function NoAiNote({ anyBrain }: { anyBrain: boolean }) {
  const brains = providersStore((state) => state.brains);
  const hosts = hostsStore((state) => state.hosts);
  const scripted = hosts.filter((host) => !hostHasBrain(host, brains)).map(({ name }) => name);
  if (!scripted.length) return null;
  const have = scripted.length > 1 ? 'have' : 'has';
  return (
    <Notice
      icon="audio-lines"
      tone="warm"
      title={anyBrain ? `${scripted.join(', ')} ${have} no AI yet` : 'No AI connected yet'}
    >
      Until an AI is connected, the hosts read short scripted lines (song, time, weather, your day)
      so the music never goes quiet. Add one below to bring them to life.
    </Notice>
  );
}

function entryIcon({ kind, preset }: Brain): IconName {
  if (kind === 'tembrel') return 'sparkles';
  return findBrainPreset(preset)?.local ? 'cpu' : 'brain-circuit';
}

/** How requests get to a brain, in a few words. */
function roadText({ kind, transport, preset }: Brain, runsOn: string | undefined): string {
  if (kind === 'tembrel') return 'Tembrel AI';
  if (runsOn) return runsOn;
  if (transport === 'server') return 'via your server';
  return findBrainPreset(preset)?.local ? 'on your network' : 'from this device';
}

interface BrainEntryProps {
  brain: Brain;
  brains: readonly Brain[];
  onOpen(): void;
}

function BrainEntry({ brain, brains, onOpen }: BrainEntryProps) {
  const test = useBrainTest();
  const runsOn = devicesStore((state) => runsOnLabel('brain', brain, state));
  const thinking = hostsStore(({ hosts }) =>
    hostNames(hosts, ({ brainId }) => brainId === brain.id),
  );
  const model = brain.kind === 'tembrel' ? '' : brain.model || 'No model';
  return (
    <ProviderEntry
      icon={entryIcon(brain)}
      title={brain.name}
      meta={[model, roadText(brain, runsOn), thinking].filter(Boolean).join(' · ')}
      onOpen={onOpen}
      action={
        <Button size="sm" loading={test.busy} onClick={() => test.run(brain)}>
          Test
        </Button>
      }
    >
      {test.result && (
        <StatusLine tone={test.result.ok ? 'ok' : 'error'}>{test.result.message}</StatusLine>
      )}
      <PlacementLines
        kind="brain"
        provider={brain}
        providers={brains}
        onPlace={(deviceId) =>
          providersStore.getState().saveBrain({ ...brain, runsOn: { deviceId } })
        }
      />
    </ProviderEntry>
  );
}
