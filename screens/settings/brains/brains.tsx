/*
 * Draws the settings page for brains: a banner for the ChatGPT plan, a note on hosts without AI,
 * the list of brains and the sheet to add or edit one. The stores hold the brains, hosts and
 * devices, and each part reads what it needs from them. A single plan object is made at the top
 * and passed down, so banner, rows and sheet agree on the sign-in. Each row runs its own test.
 */
import { Button, Card, Hint, Notice, SkeletonText, StatusLine } from '@/components';
import { findBrainPreset, hostHasBrain, isRealBrain, roadOf } from '@/core/brains';
import type { Brain } from '@/core/db';
import { devicesStore, hostsStore, providersStore } from '@/stores';
import { ChatGPTMark, ChatGPTTile } from '../chatgptMark';
import { hostNames } from '../hostNames';
import { PlacementLines } from '../placement/placementLines';
import { runsOnLabel } from '../placement/runsOn';
import { ProviderEntry, type ProviderEntryProps } from '../providerEntry';
import { useRecheck } from '../recheck';
import { useSheetRequest } from '../sheetRequest';
import { type BrainRequest, BrainSheet } from './brainSheet';
import { useBrainTest } from './brainTest';
import { ChatGPTButton, ChatGPTWelcome } from './chatgpt/planParts';
import { startOptions } from './chatgpt/signInPanels';
import { type ChatGPTPlan, useChatGPTPlan } from './chatgpt/useChatGPTPlan';
import '../providerPage.css';

export function Brains() {
  const brains = providersStore((state) => state.brains).filter(isRealBrain);
  // Holds what the sheet is to edit or start from. Its turn is the key of BrainSheet, which reads
  // its first draft on mounting, so a new turn starts with a fresh draft.
  const sheet = useSheetRequest<BrainRequest>();
  const cg = useChatGPTPlan();
  const ready = providersStore((state) => state.ready);
  useRecheck('brain', brains);
  // Before the store is ready an empty list proves nothing, and the page would claim that no AI is
  // connected. The return stands below the hooks because React needs the same hooks on each
  // render.
  if (!ready) return <SkeletonText lines={4} />;
  return (
    <div className="qn-provider-page">
      {cg.serverOn && !brains.some(({ kind }) => kind === 'chatgpt') && (
        <PlanBanner cg={cg} onStart={() => sheet.show({ start: findBrainPreset('chatgpt') })} />
      )}
      <NoAiNote anyBrain={brains.length > 0} />
      {brains.length > 0 && (
        <Card as="ul" padding="flush" className="qn-providers">
          {brains.map((brain) => (
            <BrainEntry
              key={brain.id}
              brain={brain}
              brains={brains}
              cg={cg}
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
        <BrainSheet
          key={sheet.turn}
          open={sheet.open}
          onClose={sheet.close}
          cg={cg}
          {...sheet.request}
        />
      )}
      <ChatGPTWelcome
        open={cg.status?.welcome === true && !cg.pending}
        onDone={cg.dismissWelcome}
      />
    </div>
  );
}

function PlanBanner({ cg, onStart }: { cg: ChatGPTPlan; onStart(): void }) {
  // The sign-in starts here only if the listener is signed in and the plan is not yet connected.
  // The sheet opens in either case, and its form shows what is still needed.
  const start = () => {
    // Within the press, or the browser would open no tab.
    if (cg.signedIn && !cg.status?.connected) void cg.begin(startOptions(cg.status));
    // The sheet shares this cg, so it can show the sign-in that begin has just started.
    onStart();
  };
  return (
    <Notice
      icon={<ChatGPTTile />}
      title="Use your ChatGPT plan"
      actions={<ChatGPTButton loading={cg.starting} onClick={start} />}
    >
      Have ChatGPT Plus or Pro? Your hosts can write their breaks on it. No API key.
    </Notice>
  );
}

function NoAiNote({ anyBrain }: { anyBrain: boolean }) {
  // Unfiltered, unlike the list on the page: hostHasBrain judges for itself which brains count.
  const brains = providersStore((state) => state.brains);
  const hosts = hostsStore((state) => state.hosts);
  const scripted = hosts.filter((host) => !hostHasBrain(host, brains)).map(({ name }) => name);
  // Gone as soon as each host has a brain, and also when there are no hosts.
  if (!scripted.length) return null;
  // One host reads 'Ann has no AI yet', two read 'Ann, Ben have no AI yet'. Without a single brain
  // on the page, the general title is used and this word goes unused.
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

/**
 * The kind is checked before the preset, as plan and included brains have their own marks. The
 * rest differ by whether the preset is local; an unknown preset counts as not local.
 */
function entryIcon({ kind, preset }: Brain): ProviderEntryProps['icon'] {
  if (kind === 'chatgpt') return <ChatGPTMark />;
  if (kind === 'tembrel') return 'sparkles';
  return findBrainPreset(preset)?.local ? 'cpu' : 'brain-circuit';
}

/** How requests get to a brain, in a few words. */
function roadText(brain: Brain, runsOn: string | undefined, plan: ChatGPTPlan['status']): string {
  // The order of the checks matters: the included brain has one fixed text, a plan brain on this
  // sign-in reports its connection, and only the others come down to placement and transport.
  const { kind, transport, preset } = brain;
  if (kind === 'tembrel') return 'Tembrel AI';
  // Another computer's sign-in is not the one that is known here.
  if (kind === 'chatgpt' && roadOf(brain) !== 'device') {
    if (!plan?.connected) return 'ChatGPT not connected';
    return `Using ChatGPT plan${plan.limitedUntil ? ' · usage limit reached' : ''}`;
  }
  // A named device says more than the transport, so it goes first. The last line is left for
  // requests that this device sends itself.
  if (runsOn) return runsOn;
  if (transport === 'server') return 'via your server';
  return findBrainPreset(preset)?.local ? 'on your network' : 'from this device';
}

interface BrainEntryProps {
  brain: Brain;
  brains: readonly Brain[];
  /**
   * Needed for plan brains only: for their road text and for the refresh after a test.
   */
  cg: ChatGPTPlan;
  onOpen(): void;
}

function BrainEntry({ brain, brains, cg, onOpen }: BrainEntryProps) {
  const test = useBrainTest();
  // Computed inside the selector, so the row follows changes in the devices store.
  const runsOn = devicesStore((state) => runsOnLabel('brain', brain, state));
  // The names of the hosts that think with this brain, for the end of the meta line.
  const thinking = hostsStore(({ hosts }) =>
    hostNames(hosts, ({ brainId }) => brainId === brain.id),
  );
  const tryOut = async () => {
    await test.run(brain);
    // A limit that was reached, or a sign-in that expired, shows at once.
    if (brain.kind === 'chatgpt') await cg.refresh();
  };
  // The included brain shows no model, and the filter on the meta line removes the gap. Other
  // brains without a model say so.
  const model = brain.kind === 'tembrel' ? '' : brain.model || 'No model';
  return (
    <ProviderEntry
      icon={entryIcon(brain)}
      title={brain.name}
      meta={[model, roadText(brain, runsOn, cg.status), thinking].filter(Boolean).join(' · ')}
      onOpen={onOpen}
      action={
        <Button size="sm" loading={test.busy} onClick={tryOut}>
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
