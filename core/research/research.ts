import {
  availableLookups,
  hostBrainFor,
  lookupContext,
  lookupsAllowed,
  runAgent,
  runsAtHome,
} from '@/core/brains';
import { getProfile, getSettings, type Station } from '@/core/db';
import { firstWord } from '@/core/text';
import { saveDossier } from './dossiers';
import { parseDossier, researchPrompt } from './dossierText';
import { takeResearchRun } from './pace';
import type { Dossier, ResearchItem } from './types';

const researchMs = 60_000;
/** A model at home writes more slowly, and may have to load first. */
const localResearchMs = 120_000;

/** Has one of a station's hosts find out more about an item; nothing when none of them may. */
export async function researchOne(
  item: ResearchItem,
  station: Pick<Station, 'hostIds'>,
): Promise<Dossier | undefined> {
  const [found, settings] = await Promise.all([hostBrainFor(station), getSettings()]);
  if (!found || !lookupsAllowed(settings, found.brain)) return undefined;
  const { host, brain } = found;
  if (!(await takeResearchRun())) {
    throw new Error('Your hosts already researched 60 things today');
  }
  const { key, title, known, scripted } = item;
  const url = scripted.links?.[0]?.url;
  const isNews = item.kind === 'news';
  const ctx = await lookupContext(
    settings,
    { news: isNews ? [{ id: key, title, url }] : [] },
    host,
    'research',
  );
  // The listener's own data answers most questions; only a headline without a link needs the web.
  const mayUseWeb = isNews && !url;
  const tools = (await availableLookups(ctx)).filter((name) => name !== 'web_search' || mayUseWeb);
  const { name, callMe } = await getProfile();
  const listener = callMe || firstWord(name);
  const { json, calls, ms, steps } = await runAgent({
    ...researchPrompt(listener, host.name, item),
    brain,
    tools,
    ctx,
    maxSteps: 4,
    maxCalls: 5,
    deadline: Date.now() + (runsAtHome(brain) ? localResearchMs : researchMs),
    answer: 'json',
    maxTokens: 600,
  });
  const sources = [...scripted.sources, ...calls.flatMap(({ ok, what }) => (ok ? [what] : []))];
  const sourcesText = [known, ...calls.map(({ content }) => content)].join('\n');
  const dossier = parseDossier(json, item, sourcesText, {
    sources: [...new Set(sources)].slice(0, 8),
    hostName: host.name,
    brainName: brain.name,
    at: Date.now(),
    ms,
    steps,
  });
  if (!dossier) throw new Error('The brain did not write a dossier');
  await saveDossier(dossier);
  return dossier;
}
