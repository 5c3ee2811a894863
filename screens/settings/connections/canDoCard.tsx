/*
 * Shows, group by group, what the hosts can look up and what they can do, with a choice for each
 * action of when they may do it. A hook loads the catalogue and loads it again when the
 * connections, the account or the tuned station change. The rows keep no state of their own: they
 * draw what the catalogue says and send a new choice to the connection settings. Notices above the
 * groups tell the listener to sign in or to add an AI brain when the catalogue reports that either
 * is lacking.
 */
import { useEffect, useState } from 'react';
import { AccountCard, Link, Notice, Select, SkeletonText } from '@/components';
import { neverCanDo, policyLabels, withToolPolicy } from '@/core/agent';
import type { ToolPolicy } from '@/core/db';
import { lowerFirst } from '@/core/text';
import { loadRadio, sessionStore, settingsStore, useTunedStationId } from '@/stores';
import { switchConnections } from '../changeConnections';
import {
  loadToolCatalogue,
  policyText,
  readsFixText,
  type ToolCatalogue,
  type ToolCatalogueEntry,
} from './toolCatalogue';
import './canDoCard.css';

/** What the hosts do when asked, and whether they ask back first. */
export function CanDoCard() {
  const catalogue = useToolCatalogue();
  const tools = catalogue?.groups.flatMap(({ tools }) => tools);
  // Lookups are left out, as are tools that are not `ok` or are switched off. Of five tools with
  // two lookups and one switched off, two are counted if both are `ok`. Before the first catalogue
  // this is `undefined` and the card says “Checking…”; an empty result is still shown as 0.
  const usable = tools?.filter(
    ({ tool, ok, policy }) => tool.kind !== 'read' && ok && policy !== 'off',
  );
  return (
    <AccountCard
      id="hosts-can-do"
      icon="wand"
      title="What your hosts can do"
      status={usable ? `${usable.length} things they can do for you right now` : 'Checking…'}
    >
      <p>
        Ask on a call, in the chat or in a call-in, in your own words. Your hosts pick the right
        tool. Anything in another account waits for your yes, and they only say it is done when it
        is.
      </p>
      {tools?.some(({ reason }) => reason === 'signed-out') && (
        <Notice tone="warm" icon="user">
          Sign in to let your hosts use Google, your email and Notion.{' '}
          <Link className="qn-text-link" to="/settings/account">
            Account
          </Link>
        </Notice>
      )}
      {catalogue && !catalogue.brain && (
        <Notice tone="warm" icon="brain-circuit">
          Your hosts need an AI brain to do these by themselves. Without one they still take plain
          requests like "add milk to my list".{' '}
          <Link className="qn-text-link" to="/settings/brains">
            Brains
          </Link>
        </Notice>
      )}
      {catalogue ? (
        catalogue.groups.map((group) => <ToolGroup key={group.group} {...group} />)
      ) : (
        <div className="qn-can-do__room">
          <SkeletonText lines={4} />
        </div>
      )}
      <p className="qn-can-do__never">Never, whatever anyone asks: {neverCanDo.join('; ')}.</p>
    </AccountCard>
  );
}

/** The last catalogue stays until a newer one is there. */
function useToolCatalogue(): ToolCatalogue | undefined {
  const [catalogue, setCatalogue] = useState<ToolCatalogue>();
  // This value and the next two are there to start the effect again; of them, only the station is
  // handed to the loader.
  const connections = settingsStore(({ settings }) => settings.connections);
  // False while the server is not available, so the catalogue is loaded again when the server
  // comes or goes, even if the account stays the same.
  const account = sessionStore(({ session, available }) => available && session?.user.id);
  const station = useTunedStationId();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the catalogue reads the settings and the account itself
  useEffect(() => {
    // Each run of the effect has its own flag. When the station changes during a load, the older
    // run is no longer wanted, and its late answer cannot replace the newer one.
    let isWanted = true;
    // The radio comes first because the catalogue needs its music hooks. The error handler at the
    // end covers both steps: a failure is logged and the state is left alone.
    loadRadio()
      .then((radio) => loadToolCatalogue(radio.musicHooks(), station))
      .then(
        (loaded) => isWanted && setCatalogue(loaded),
        (error) => console.warn('[tembrel] what the hosts can do', error),
      );
    // Runs before the next effect and when the card goes away.
    return () => {
      isWanted = false;
    };
  }, [connections, account, station]);
  return catalogue;
}

/**
 * Lookups are told in one sentence, since there is nothing to choose for them. Every other kind
 * gets a row of its own.
 */
function ToolGroup({ group, tools }: ToolCatalogue['groups'][number]) {
  const reads = tools.filter(({ tool }) => tool.kind === 'read');
  const writes = tools.filter(({ tool }) => tool.kind !== 'read');
  return (
    <section className="qn-can-do__group" aria-label={group}>
      <h4>{group}</h4>
      {reads.length > 0 && (
        <p>
          Can look up: {reads.map(({ tool }) => lowerFirst(tool.title)).join(', ')}
          {readsFixText(reads)}
        </p>
      )}
      {writes.map((entry) => (
        <ToolPolicyRow
          key={entry.tool.name}
          t={entry}
          onPolicy={(policy) =>
            switchConnections((stored) => withToolPolicy(stored, entry.tool, policy))
          }
        />
      ))}
    </section>
  );
}

interface ToolPolicyRowProps {
  t: ToolCatalogueEntry;
  onPolicy(policy: ToolPolicy): void;
}

/**
 * `data-usable` follows the same rule as the count in the card's status, so the two have to change
 * together. With a single choice, or none, there is nothing to pick and the select is left out;
 * the policy text still says how things stand.
 */
function ToolPolicyRow({ t, onPolicy }: ToolPolicyRowProps) {
  const { tool, policy, choices, ok } = t;
  return (
    <div className="qn-tool" data-tool={tool.name} data-usable={ok && policy !== 'off'}>
      <p>
        <b>{tool.title}</b>
        <span>{policyText(t)}</span>
      </p>
      {choices.length > 1 && (
        <Select
          aria-label={`${tool.title}: when your hosts may do it`}
          value={policy}
          options={choices.map((value) => ({ value, label: policyLabels[value] }))}
          onChange={onPolicy}
        />
      )}
    </div>
  );
}
