/*
 * Scores tools against up to three search texts by the words they share. Tool texts and queries go
 * through the same term splitting, so a change there affects both sides alike. A score multiplies
 * the query's weight, the weight of the tool text that holds the term and the term's rarity,
 * summed over the terms.
 */
import type { Tool } from '../types';

const stopWords = new Set(
  `a an the to of in on at for and or my me i im you your it its is are was be can could would will
please that this these those with from by as so just what which there here we our us he she they him
her his their do does have has had get got some any all one want need`.split(/\s+/),
);
const endings = ['ing', 'ed', 'es', 's'];

function searchTerms(text: string): string[] {
  const words =
    text
      .toLowerCase()
      .replace(/['‘’]/g, '')
      .match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
  return words
    .filter((word) => !stopWords.has(word))
    .map((word) => {
      // Words of four letters or fewer stay whole, so `songs` and `song` both give `song`. `es` is
      // tried before `s`, which turns `matches` into `match`.
      const ending = word.length > 4 ? endings.find((end) => word.endsWith(end)) : undefined;
      return ending ? word.slice(0, -ending.length) : word;
    });
}

/** Each term with the highest weight of the texts it occurs in. */
function weighed(texts: readonly [text: string, weight: number][]): Map<string, number> {
  const terms = new Map<string, number>();
  for (const [text, weight] of texts) {
    for (const term of searchTerms(text)) {
      terms.set(term, Math.max(weight, terms.get(term) ?? 0));
    }
  }
  return terms;
}

const toolTerms = ({ description, group, keywords = [], title, name }: Tool) =>
  weighed([
    [description, 1],
    [group, 2],
    [keywords.join(' '), 2],
    [title, 3],
    [name.replaceAll('_', ' '), 3],
  ]);

const queryWeights = [1, 0.5, 0.3];
/**
 * A term that all tools hold has rarity ln 2, about 0.69. Found in a description, it passes from
 * the first query (0.69) but not from the second (0.35).
 */
const enough = 0.5;

/** The tools that fit the words, the best first. Rare words tell more than common ones. */
export function rankTools<Entry extends { tool: Tool }>(
  entries: readonly Entry[],
  queries: readonly string[],
): (Entry & { score: number })[] {
  const terms = entries.map(({ tool }) => toolTerms(tool));
  const asked = weighed(queryWeights.map((weight, i) => [queries[i] ?? '', weight]));
  const rarity = new Map(
    [...asked.keys()].map((term) => {
      // A term no tool holds would divide by zero, hence the 1. With 20 tools, a term in just one
      // weighs ln 21, about 3.04.
      const holders = terms.filter((known) => known.has(term)).length;
      return [term, Math.log(1 + entries.length / Math.max(1, holders))];
    }),
  );
  return entries
    .map((entry, i) => {
      const scores = [...asked].map(
        ([term, weight]) => weight * (terms[i]?.get(term) ?? 0) * (rarity.get(term) ?? 0),
      );
      return { ...entry, score: scores.reduce((sum, score) => sum + score, 0) };
    })
    .filter(({ score }) => score >= enough)
    .sort((a, b) => b.score - a.score);
}
