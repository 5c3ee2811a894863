/*
 * Answers a listener's question in two layers. The scripted answer is worked out first from the
 * packet's items and the saved memories, then a host with a usable brain is asked, and its reply
 * replaces the scripted one unless it is empty or fails. Before the brain runs, the article behind
 * the headline in question may be read so that its text goes into the prompt. Times are measured
 * from one `startedAt`, which the brain's deadline also counts from.
 */
import {
  availableLookups,
  type LookupContext,
  type LookupHeadline,
  lookupContext,
  lookupsAllowed,
  runAgent,
} from '@/core/brains';
import type { AppSettings, Brain, Host } from '@/core/db';
import { allCards, memoryAnswer, memoryFactLine, pickMemories } from '@/core/memory';
import { isQuestion, textFromJson } from '@/core/text';
import { type AnswerPacket, type AskableItem, askableItems, itemForQuestion } from './askable';
import { callInPrompt } from './callInPrompt';
import { plainAnswer } from './plainAnswer';
import { runLookup } from './runLookup';
import { scriptedAnswer } from './scriptedAnswer';
import type { CallInAnswer } from './types';

/** A caller waits on the line for this long. */
const answerMs = 22_000;
/**
 * callInPrompt passes the same number to outsideText for the article, so change the two together.
 */
const articleLength = 1_800;
const answerLength = 700;

export interface QuestionOptions {
  said: string;
  packet: AnswerPacket;
  /**
   * Order matters: the first host whose brain is in `brains` answers.
   */
  hosts: readonly Host[];
  /** By the brain id of the hosts; without any the rules answer. */
  brains: ReadonlyMap<string, Brain>;
  settings: AppSettings;
  /**
   * In epoch milliseconds. It can shorten the wait but not stretch it, as the earlier of this and
   * 22 seconds after the start applies.
   */
  deadline?: number;
  signal?: AbortSignal;
  /** Told once that the answer takes a look into something. */
  onLookup?: () => void;
}

/** The rules' answer, or what the hosts remember when the rules find nothing. */
async function answerWithoutBrain(
  question: string,
  packet: AnswerPacket,
  items: readonly AskableItem[],
  now: number,
): Promise<CallInAnswer> {
  // A plain answer goes before the ruled one, and memory is asked last. Spreading `ruled` keeps
  // its remaining fields, so these answers still count as scripted.
  const ruled = scriptedAnswer(question, items, now);
  const plain = plainAnswer(question, packet, now);
  if (plain) return { ...ruled, answer: plain.answer, found: true, sources: [plain.source] };
  if (ruled.found) return ruled;
  const remembered = await memoryAnswer(question, now).catch(() => undefined);
  if (!remembered) return ruled;
  const sources = ['What your hosts remember'];
  return { ...ruled, answer: remembered.answer, found: true, sources };
}

async function memoryLines(question: string, now: number): Promise<string[]> {
  // Unreadable cards cost the brain its memories, not the listener the answer.
  const cards = await allCards().catch(() => []);
  return pickMemories(cards, { now, callIn: question, max: 5, budget: 500 }).map(memoryFactLine);
}

/**
 * Gives an empty string when the lookup fails, which askHost treats as no article. Whitespace is
 * folded before the cut, so blanks do not use up the length.
 */
async function readArticle(id: string, ctx: LookupContext, signal?: AbortSignal): Promise<string> {
  const { ok, content } = await runLookup('news_article', { id }, ctx, signal);
  return ok ? textFromJson(content).replace(/\s+/g, ' ').trim().slice(0, articleLength) : '';
}

/**
 * Matches parts of words on purpose of breadth: "happened" and "stories about more" pass, but an
 * article is read only if the item also has a headline with a URL.
 */
const wantsArticle = /more|story|article|headline|happen|detail|what about|explain/i;

const notFound =
  /\b(?:couldn['’]?t|could not|can['’]?t|cannot|didn['’]?t|don['’]?t|no) (?:find|see|have)\b/i;

/** Answers what the listener asked; nothing when it was no question. Fails only when aborted. */
export async function answerQuestion(options: QuestionOptions): Promise<CallInAnswer | undefined> {
  const { said, packet, hosts, brains, settings, signal } = options;
  if (!isQuestion(said)) return undefined;
  const startedAt = Date.now();
  const items = await askableItems(packet);
  const scripted = await answerWithoutBrain(said, packet, items, startedAt);
  const host = hosts.find(({ brainId }) => brainId && brains.has(brainId));
  const brain = host?.brainId ? brains.get(host.brainId) : undefined;
  if (!host || !lookupsAllowed(settings, brain)) return scripted;
  try {
    return (await askHost(options, host, brain, items, startedAt)) ?? scripted;
  } catch (error) {
    // An abort means nobody is waiting, so it is passed on; other failures end in the scripted
    // answer.
    if (signal?.aborted) throw error;
    return scripted;
  }
}

async function askHost(
  { said, packet, settings, deadline, signal, onLookup }: QuestionOptions,
  host: Host,
  brain: Brain,
  items: readonly AskableItem[],
  startedAt: number,
): Promise<CallInAnswer | undefined> {
  // Headlines that are among the items come first; the packet's list serves when no item has one.
  const known: readonly LookupHeadline[] = items.flatMap(({ headline }) => headline ?? []);
  const news = known.length > 0 ? known : packet.news;
  const ctx = await lookupContext(settings, { news }, host, 'call-in');
  let tools = await availableLookups(ctx);
  // Shared by the reading ahead and the agent's own lookups, so `onLookup` fires at most once per
  // question.
  let told = false;
  const tellOnce = () => {
    if (!told) onLookup?.();
    told = true;
  };

  const meant = itemForQuestion(said, items);
  const { headline, dossier } = meant ?? {};
  // A dossier written by a brain already covers the story, so reading is skipped then.
  const readsArticle =
    headline?.url &&
    dossier?.by !== 'ai' &&
    wantsArticle.test(said) &&
    tools.includes('news_article');
  let article = '';
  if (readsArticle) {
    tellOnce();
    article = await readArticle(headline.id, ctx, signal);
  }
  // Withdrawn only when text came back; after a failed read the brain may still try for itself.
  if (article) tools = tools.filter((name) => name !== 'news_article' && name !== 'open_link');

  // `item === meant` compares by reference, so `meant` must come from this same array. Time spent
  // on reading the article comes off the brain's 22 seconds.
  const { text, calls } = await runAgent({
    ...callInPrompt(
      host.name,
      said,
      items.map((item) => (item === meant && article ? { ...item, article } : item)),
      startedAt,
      await memoryLines(said, startedAt),
    ),
    brain,
    tools,
    ctx,
    maxSteps: 4,
    maxCalls: 4,
    deadline: Math.min(deadline ?? Number.POSITIVE_INFINITY, startedAt + answerMs),
    signal,
    answer: 'text',
    maxTokens: 400,
    onLookup: tellOnce,
  });
  const answer = text.replace(/\s+/g, ' ').trim();
  // Undefined makes answerQuestion use the scripted answer.
  if (!answer) return undefined;
  // Failed calls count as lookups but give no source: an article and two calls, one of them
  // failed, make three lookups and two sources.
  return {
    question: said,
    answer: answer.slice(0, answerLength),
    found: !notFound.test(answer),
    sources: [
      ...(article ? [`News article: ${headline?.title}`] : []),
      ...calls.flatMap(({ ok, what }) => (ok ? [what] : [])),
    ],
    by: 'ai',
    ms: Date.now() - startedAt,
    lookups: calls.length + (article ? 1 : 0),
  };
}
