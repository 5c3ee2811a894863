/*
 * Turns the counts and names of a join summary into lines to read: named things first, then plain
 * counts, then the profile. Whatever is empty or zero gets no line.
 */
import type { JoinSummary } from '@/core/account';
import { countNoun } from '@/core/text';

const namesShown = 3;

export function joinSummaryLines(adds: JoinSummary): string[] {
  // The third entry is a plural for nouns where the counted word isn't the last.
  const counts: [number, string, string?][] = [
    [adds.songs, 'song'],
    [adds.playlists, 'playlist'],
    [adds.brains, 'AI brain'],
    [adds.voices, 'voice service'],
    [adds.stt, 'speech-to-text service'],
    [adds.memories, 'thing your hosts remember', 'things your hosts remember'],
    [adds.tracker, 'item in Your list', 'items in Your list'],
  ];
  return [
    ...named(adds.stations, 'station'),
    ...named(adds.hosts, 'host'),
    ...counts.filter(([count]) => count > 0).map((entry) => countNoun(...entry)),
    ...(adds.profile ? ['Your profile (name, about you)'] : []),
  ];
}

function named(names: readonly string[], noun: string): string[] {
  if (names.length === 0) return [];
  // Five names leave 2, read as "and 2 more"; three or fewer leave zero or less and add nothing.
  const rest = names.length - namesShown;
  const shown = names.slice(0, namesShown).join(', ');
  return [`${countNoun(names.length, noun)}: ${shown}${rest > 0 ? ` and ${rest} more` : ''}`];
}
