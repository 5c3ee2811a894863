/*
 * Lets the listener set the crossfade and, in the desktop layout, look up the keyboard shortcuts.
 * The player owns the saved fade length; the card subscribes to it and lays the listener's own
 * choice on top. A length of 0 means off, so the switch and the slider are two views of one
 * number.
 */
import { useState, useSyncExternalStore } from 'react';
import { AccountCard, AccountHint, Icon, Slider, Toggle, useDesktopLayout } from '@/components';
import { player } from '@/core/player';
import './playback.css';

/**
 * Used when the switch is turned on and no earlier length is known on this page.
 */
const usualFadeMs = 6000;

/**
 * Only the text of the list: changing a row here doesn't change what a key does. `does` is also
 * the React key of its row, so it has to stay unique.
 */
const playerShortcuts: readonly { keys: readonly string[]; does: string }[] = [
  { keys: ['Space'], does: 'Play or pause' },
  { keys: ['Shift', '→'], does: 'Next song (skips a break)' },
  { keys: ['Shift', '←'], does: 'Previous song' },
  { keys: ['←', '→'], does: 'Back or forward 10 seconds' },
  { keys: ['+', '−'], does: 'Volume up or down' },
  { keys: ['M'], does: 'Mute' },
  { keys: ['S'], does: 'Shuffle' },
  { keys: ['R'], does: 'Repeat' },
  { keys: ['Shift', 'L'], does: 'Like the song' },
  { keys: ['Q'], does: 'Up next' },
];

export function Playback() {
  const wide = useDesktopLayout();
  return (
    <>
      <Crossfade />
      {wide && <Shortcuts />}
    </>
  );
}

/**
 * Stands outside the component to keep the same identity, since React subscribes anew whenever
 * this function changes between renders.
 */
const onPlayerState = (changed: () => void) => player.on('state', changed);

function Crossfade() {
  // The page may be shown before the player has read its settings.
  const savedMs = useSyncExternalStore(onPlayerState, () => player.crossfade);
  // Undefined until the listener touches a control, so a length that the player reads late still
  // shows up. After that the choice wins over the saved value.
  const [chosenMs, setChosenMs] = useState<number>();
  const fadeMs = chosenMs ?? savedMs;
  /** What the switch brings back. */
  const [lastMs, setLastMs] = useState(usualFadeMs);
  const apply = (ms: number) => {
    setChosenMs(ms);
    player.setCrossfade(ms);
  };
  // Turning off remembers the length before writing 0. From 4000 the player gets 0, and turning on
  // again brings back 4000; the order matters, as fadeMs is the length still in effect.
  const turn = (on: boolean) => {
    if (!on) setLastMs(fadeMs);
    apply(on ? lastMs : 0);
  };
  // Dragging the slider only moves the shown number through setChosenMs. The player hears of it on
  // commit, through apply.
  return (
    <AccountCard
      icon="blend"
      tone="warm"
      title="Crossfade"
      status="Blend the end of a song into the next one."
    >
      <Toggle
        label="Crossfade songs"
        description="Songs from this device and your server. Host breaks always wait for the song to end."
        checked={fadeMs > 0}
        onChange={turn}
      />
      {fadeMs > 0 && (
        <Slider
          label="Fade length"
          showLabel
          thumb
          min={1000}
          max={12_000}
          step={500}
          value={fadeMs}
          format={secondsText}
          onChange={setChosenMs}
          onCommit={apply}
        />
      )}
    </AccountCard>
  );
}

/**
 * Shows a decimal only for half steps: 6000 gives "6 s", 6500 gives "6.5 s".
 */
const secondsText = (ms: number): string => `${(ms / 1000).toFixed(ms % 1000 ? 1 : 0)} s`;

function Shortcuts() {
  return (
    <AccountCard
      icon="keyboard"
      title="Keyboard shortcuts"
      status="Work anywhere in the app, except while you type."
    >
      <dl className="qn-shortcuts">
        {playerShortcuts.map(({ keys, does }) => (
          <div key={does} className="qn-shortcuts__row">
            <dt className="qn-shortcuts__keys">
              {keys.map((key) => (
                <Key key={key} name={key} />
              ))}
            </dt>
            <dd>{does}</dd>
          </div>
        ))}
      </dl>
      <AccountHint>Media keys on your keyboard and headphones work too.</AccountHint>
    </AccountCard>
  );
}

const arrows = {
  '←': { icon: 'arrow-left', label: 'Left arrow' },
  '→': { icon: 'arrow-right', label: 'Right arrow' },
} as const;

/**
 * Arrow characters are drawn as icons with a spoken label, and any other name is printed as it is.
 */
function Key({ name }: { name: string }) {
  const arrow = name === '←' || name === '→' ? arrows[name] : undefined;
  return (
    <kbd className="qn-shortcuts__key">
      {arrow ? (
        <Icon name={arrow.icon} size={14} role="img" aria-hidden={false} aria-label={arrow.label} />
      ) : (
        name
      )}
    </kbd>
  );
}
