import { Icon, type IconName } from '@/components';
import type { ListItemSource } from '@/core/db';

/** Google Tasks, in the colours it is known by. */
export function GoogleTasksMark({ size = 16 }: { size?: number }) {
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden="true">
      <circle cx="12" cy="12" r="11" fill="#1a73e8" />
      <path d="m7 12.5 3.4 3.4L17.2 9" stroke="#fff" strokeWidth="2.4" strokeLinecap="round" />
    </svg>
  );
}

const icons: Record<Exclude<ListItemSource['type'], 'gtask' | 'you'>, IconName> = {
  email: 'mail',
  event: 'calendar',
  notion: 'note',
  'ai-app': 'bot',
};

/** Where an item came from: typed by the listener, or said to the hosts, or found by them. */
export function SourceIcon({ source: { type, label } }: { source: ListItemSource }) {
  if (type === 'gtask') return <GoogleTasksMark size={14} />;
  const icon = type === 'you' ? (/typed|added/i.test(label) ? 'user' : 'mic') : icons[type];
  return <Icon name={icon ?? 'user'} size={14} />;
}
