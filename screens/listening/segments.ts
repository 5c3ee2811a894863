/*
 * Gives each segment that hosts can talk about its label and icon, in one ordered list.
 */
import type { IconName } from '@/components';
import type { SegmentKey } from '@/core/db';

/**
 * The order lies in the list and not in the entry. As the list is an array and not a Record, the
 * compiler won't notice a SegmentKey that has no entry.
 */
export interface SegmentEntry {
  key: SegmentKey;
  label: string;
  icon: IconName;
}

/** What hosts can talk about, in the order in which listeners see it. */
export const segmentList: readonly SegmentEntry[] = [
  { key: 'songs', label: 'Songs', icon: 'music' },
  { key: 'time', label: 'Time', icon: 'clock' },
  { key: 'weather', label: 'Weather', icon: 'cloud-sun' },
  { key: 'calendar', label: 'Calendar', icon: 'calendar' },
  { key: 'email', label: 'Email', icon: 'mail' },
  { key: 'news', label: 'News', icon: 'newspaper' },
  { key: 'lifeEvents', label: 'Life events', icon: 'party-popper' },
  { key: 'notes', label: 'Notes', icon: 'note' },
  { key: 'reminders', label: 'Reminders', icon: 'bell' },
  { key: 'funFacts', label: 'Fun facts', icon: 'lightbulb' },
];
