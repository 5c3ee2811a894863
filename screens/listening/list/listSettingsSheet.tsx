/*
 * Lets the listener switch the list and its sources on or off. The sheet keeps no copy of the
 * settings: the toggles are drawn from the settings store, and a change goes through
 * switchConnections as a patch on the stored tracker. The main toggle governs the source toggles,
 * which look off and can't be pressed while it is off.
 */
import { Button, Hint, navigate, Sheet, Toggle } from '@/components';
import type { ConnectionSettings } from '@/core/db';
import { settingsStore } from '@/stores';
import { switchConnections } from '../../settings/changeConnections';
import './listSettingsSheet.css';

/**
 * The tracker settings may be missing altogether, and so may a flag in them.
 */
type Tracker = NonNullable<ConnectionSettings['tracker']>;

/**
 * The keys double as the tracker's field names, so a new entry here needs a flag of the same name
 * there.
 */
const sources = [
  {
    key: 'fromMail',
    label: 'From my email',
    description:
      'Bills, deadlines and things people are waiting on. Never newsletters or promotions.',
  },
  {
    key: 'fromEvents',
    label: 'From my calendar',
    description: 'Invitations to answer and meetings to get ready for.',
  },
  {
    key: 'fromNotion',
    label: 'From Notion',
    description: 'To-dos on the Notion pages you picked.',
  },
] as const;

export function ListSettingsSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const tracker = settingsStore(({ settings }) => settings.connections.tracker) ?? {};
  // Only an explicit false means off. With nothing stored, tracker is {} and enabled is undefined,
  // so the list is on; the source flags follow the same rule.
  const isOn = tracker.enabled !== false;
  // Merges into the stored tracker handed to the callback, not the one last rendered, so the flags
  // that were not touched keep their values.
  const change = (changed: Tracker) =>
    switchConnections((stored) => ({ tracker: { ...stored.tracker, ...changed } }));
  return (
    <Sheet
      open={open}
      onClose={onClose}
      size="sm"
      title="Your list settings"
      description="What your hosts may keep track of for you."
    >
      <div className="qn-list-settings">
        <Toggle
          label="Keep Your list"
          description={`Your hosts note what you ask ("remind me to...") and bring it up when it matters.`}
          checked={isOn}
          onChange={(enabled) => change({ enabled })}
        />
        {sources.map(({ key, label, description }) => (
          <Toggle
            key={key}
            label={label}
            description={description}
            checked={isOn && tracker[key] !== false}
            disabled={!isOn}
            onChange={(on) => change({ [key]: on })}
          />
        ))}
        <Hint>
          Email, invitations and pages only ever add items here, labeled with where they came from.
          They never make your hosts do anything.
        </Hint>
        <Button
          variant="ghost"
          onClick={() => {
            onClose();
            navigate('/settings/connections');
          }}
        >
          Google Calendar and Tasks permissions
        </Button>
      </div>
    </Sheet>
  );
}
