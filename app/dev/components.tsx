/*
 * Lays out buttons, badges, avatars, inputs, tabs, lists and feedback parts on one page, so that
 * they can be seen and tried together. The samples are written in place, while the hosts come from
 * their store. Controls that report a change keep their value in the component's local state, so
 * it is gone once the page unmounts. Some of these states feed two controls at once: a change in
 * one shows in the other, even between the page and the sheet at its end.
 */
import { useState } from 'react';
import {
  Artwork,
  Avatar,
  AvatarStack,
  avatarPaletteKeys,
  Badge,
  Button,
  Card,
  Chip,
  EmptyState,
  IconButton,
  List,
  OnAirBadge,
  Page,
  Row,
  SectionHeader,
  Select,
  Sheet,
  Skeleton,
  SkeletonText,
  Slider,
  StationArt,
  Tabs,
  TextArea,
  TextField,
  Toggle,
  toast,
} from '@/components';
import { hostsStore } from '@/stores';
import './components.css';

/**
 * The values are what the state holds; the labels are only for reading. `hostTabs` uses the same
 * three values because one `tab` state drives both rows. A value changed here must change there
 * too, or a choice made in one row would match no item in the other.
 */
const musicTabs = [
  { value: 'songs', label: 'Songs' },
  { value: 'albums', label: 'Albums' },
  { value: 'artists', label: 'Artists' },
];
/**
 * Picking Voice stores 'albums', which also selects Albums in the music tabs; picking Artists
 * there selects Brain here. The values say nothing about these labels, and only their match with
 * `musicTabs` counts.
 */
const hostTabs = [
  { value: 'songs', label: 'Personality' },
  { value: 'albums', label: 'Voice' },
  { value: 'artists', label: 'Brain' },
];
/**
 * Items for the segmented look. Their value goes into local state alone, so picking Light moves
 * the selection without switching the theme of the page.
 */
const themeTabs = [
  { value: 'dark', label: 'Dark' },
  { value: 'light', label: 'Light' },
  { value: 'system', label: 'System' },
];
/**
 * The `Select` sample starts at 'normal', so an entry with that value has to stay in this list for
 * the first view to have a matching option.
 */
const talkLengths = [
  { value: 'short', label: 'Short (1-2 lines)' },
  { value: 'normal', label: 'Normal (3-4 lines)' },
  { value: 'long', label: 'Long (5-8 lines)' },
];

/**
 * Given to samples that take a handler but have nothing to do: the chips, the song row and the
 * Undo action of a toast. It stands outside the component, so each render passes the same
 * function.
 */
const nothing = () => {};

/** The kit side by side, to judge its look in both themes. It changes and saves nothing. */
export function DevComponents() {
  // These are the listener's own hosts, drawn as single avatars and again as a stack. The one at
  // index 0 is shown as speaking. Without hosts the loop adds nothing and the stack gets an empty
  // array, while the fixed Sunny avatar still fills the line.
  const hosts = hostsStore((state) => state.hosts);
  // Drives two toggles: "Talk over intros" among the inputs and the one leading the static row in
  // the list. Flipping either flips both.
  const [on, setOn] = useState(true);
  // A fraction, not a percentage. The slider's `format` multiplies by 100 and rounds, so 0.6 reads
  // "60%" and 0.456 would read "46%".
  const [level, setLevel] = useState(0.6);
  // Both the library and the host tabs read and set this. 'songs' is the first value in each list,
  // so they start on Songs and Personality.
  const [tab, setTab] = useState('songs');
  // Read by the theme tabs alone. It starts at 'dark' whatever theme the app is using, so the two
  // may differ.
  const [theme, setTheme] = useState('dark');
  const [talk, setTalk] = useState('normal');
  // Shared by the Personality field and the message field in the sheet. What is typed in one is
  // already there when the other is looked at.
  const [text, setText] = useState('');
  // Set by the "Open sheet" button. The sheet element is rendered at all times and follows this
  // flag, rather than being mounted on demand.
  const [open, setOpen] = useState(false);
  // Dismissing the sheet, Cancel and Send all end here. Only the flag changes: the text is neither
  // sent nor cleared, so it is still there when the sheet opens again.
  const close = () => setOpen(false);

  // Not all samples react. The plain text fields get no `value` from here, and the error under the
  // server URL is fixed, so it stays even when the address is corrected. The palette line draws
  // one monogram for each colour key, from its first letter in upper case: 'amber' gives "A". The
  // Brains row is a real link and leaves this page.
  return (
    <Page title="Components" subtitle="Tembrel design system" back="/">
      <section className="qn-gallery">
        <SectionHeader title="Buttons" />
        <div className="qn-gallery__line">
          <Button variant="primary" icon="play">
            Primary
          </Button>
          <Button>Secondary</Button>
          <Button variant="ghost">Ghost</Button>
          <Button variant="accent" icon="mic">
            Accent
          </Button>
          <Button variant="danger" icon="trash">
            Delete
          </Button>
          <Button variant="icon" icon="plus">
            Add
          </Button>
          <Button variant="primary" loading>
            Saving
          </Button>
          <Button size="sm">Small</Button>
          <Button size="lg" variant="primary">
            Large
          </Button>
        </div>
        <div className="qn-gallery__line">
          <IconButton icon="shuffle" label="Shuffle" />
          <IconButton icon="shuffle" label="Shuffle on" active />
          <IconButton icon="heart" label="Like" variant="solid" />
          <IconButton
            icon="play"
            label="Play"
            variant="primary"
            size="lg"
            iconProps={{ filled: true }}
          />
          <IconButton icon="mic" label="Talk" variant="accent" size="lg" />
        </div>
      </section>

      <section className="qn-gallery">
        <SectionHeader title="Badges" />
        <div className="qn-gallery__line">
          <OnAirBadge onAir />
          <OnAirBadge onAir={false} />
          <Badge tone="accent" dot="live">
            Live
          </Badge>
          <Badge tone="warm">New</Badge>
          <Badge tone="ok" dot>
            Connected
          </Badge>
          <Badge tone="danger">Error</Badge>
          <Badge>88.1 FM</Badge>
        </div>
      </section>

      <section className="qn-gallery">
        <SectionHeader title="Avatars and art" />
        <div className="qn-gallery__line">
          {hosts.map((host, i) => (
            <Avatar
              key={host.id}
              name={host.name}
              avatar={host.avatar}
              size={56}
              speaking={i === 0}
            />
          ))}
          <Avatar name="Sunny" avatar={{ kind: 'emoji', value: '☀️', color: 'amber' }} size={56} />
          <AvatarStack people={hosts} size={32} />
          <StationArt color="#ff5a36" frequency="88.1" size={64} radius={14} />
          <StationArt color="#ffb020" frequency="101.3" size={64} radius={14} />
          <Artwork size={64} radius={10} />
        </div>
        <div className="qn-gallery__line">
          {avatarPaletteKeys.map((color) => (
            <Avatar
              key={color}
              name={color}
              avatar={{ kind: 'monogram', value: color.charAt(0).toUpperCase(), color }}
            />
          ))}
        </div>
      </section>

      <section className="qn-gallery">
        <SectionHeader title="Inputs" />
        <Card className="qn-gallery__inputs">
          <TextField label="Host name" placeholder="Maya" hint="Shown on air and in the app." />
          <TextField label="Search" icon="search" placeholder="Songs, artists" />
          <TextField
            label="Server URL"
            defaultValue="htp:/oops"
            error="That does not look like a URL."
          />
          <TextArea
            label="Personality"
            autoResize
            value={text}
            onChange={setText}
            placeholder="Who are they?"
          />
          <Select label="Talk length" options={talkLengths} value={talk} onChange={setTalk} />
          <Toggle
            label="Talk over intros"
            description="Hosts speak while the next song starts."
            checked={on}
            onChange={setOn}
          />
          <Slider
            label="Music under voice"
            showLabel
            value={level}
            onChange={setLevel}
            format={(value) => `${Math.round(value * 100)}%`}
          />
        </Card>
      </section>

      <section className="qn-gallery">
        <SectionHeader title="Tabs and chips" />
        <div className="qn-gallery__line">
          <Tabs label="Library" items={musicTabs} value={tab} onChange={setTab} />
          <Tabs
            label="Theme"
            variant="segmented"
            items={themeTabs}
            value={theme}
            onChange={setTheme}
          />
          <Tabs label="Host" variant="underline" items={hostTabs} value={tab} onChange={setTab} />
        </div>
        <div className="qn-gallery__line">
          <Chip selected onClick={nothing}>
            Weather
          </Chip>
          <Chip onClick={nothing}>News</Chip>
          <Chip onRemove={nothing}>jazz</Chip>
          <Chip size="sm">small</Chip>
        </div>
      </section>

      <section className="qn-gallery">
        <SectionHeader title="Lists" />
        <List card>
          <Row
            leading="brain-circuit"
            title="Brains"
            subtitle="AI models your hosts think with"
            to="/settings/brains"
            chevron
          />
          <Row
            leading={<Artwork size={40} />}
            title="Song title"
            subtitle="Artist"
            trailing="3:41"
            onClick={nothing}
          />
          <Row
            title="Static row"
            leading={<Toggle aria-label="On" checked={on} onChange={setOn} />}
          />
        </List>
      </section>

      <section className="qn-gallery">
        <SectionHeader title="Feedback" />
        <div className="qn-gallery__line">
          <Button onClick={() => toast('Saved to your library')}>Toast</Button>
          <Button onClick={() => toast.success('Host saved', 'Maya is ready for the next break.')}>
            Success toast
          </Button>
          <Button
            onClick={() => toast.error('Could not reach the model', 'Check the URL in Brains.')}
          >
            Error toast
          </Button>
          <Button
            onClick={() =>
              toast({ title: 'Station deleted', action: { label: 'Undo', onClick: nothing } })
            }
          >
            Toast with action
          </Button>
          <Button onClick={() => setOpen(true)}>Open sheet</Button>
        </div>
        <Card className="qn-gallery__loading">
          <Skeleton circle width={48} height={48} />
          <SkeletonText lines={2} />
        </Card>
        <EmptyState card icon="search" title="Nothing found" description="Try another search." />
      </section>

      <Sheet
        open={open}
        onClose={close}
        title="Talk to the hosts"
        description="Your message breaks in after this song."
        footer={
          <>
            <Button variant="ghost" onClick={close}>
              Cancel
            </Button>
            <Button variant="primary" onClick={close}>
              Send
            </Button>
          </>
        }
      >
        <TextArea
          label="Message"
          placeholder="Play something for my run"
          value={text}
          onChange={setText}
          data-autofocus
        />
      </Sheet>
    </Page>
  );
}
