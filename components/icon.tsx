/*
 * Draws an icon by name from two sets: common ones imported with this module, and rare ones
 * fetched by a dynamic import and kept in `shelf`. `Icon` builds the props for the drawing and
 * hands rare names to `RareIcon`, which shows an empty svg of the same size until the set is
 * there. `loadRareIcons` can be called ahead of need, and a rare icon calls it on mounting; they
 * share one promise.
 */
import {
  Check,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  CircleAlert,
  CircleCheck,
  Copy,
  Ellipsis,
  GripVertical,
  Heart,
  House,
  Info,
  LibraryBig,
  ListChecks,
  ListMusic,
  LoaderCircle,
  type LucideIcon,
  MessageCircle,
  Mic,
  MicVocal,
  Minus,
  Music,
  Pause,
  Pencil,
  Phone,
  Play,
  Plus,
  Radio,
  RadioTower,
  Repeat,
  Repeat1,
  Search,
  Settings2,
  Shuffle,
  SkipBack,
  SkipForward,
  Square,
  Trash2,
  TriangleAlert,
  UserRound,
  Volume,
  Volume1,
  Volume2,
  VolumeX,
  X,
} from 'lucide-react';
import { type SVGProps, useEffect } from 'react';
import { createStore } from '@/core/flow';
import { classNames } from './classNames';
import type { rareIcons } from './rareIcons';
import './icon.css';

/** The icons of the frame, the player and the lists of songs. The others come when one is wanted. */
const commonIcons = {
  check: Check,
  'chevron-down': ChevronDown,
  'chevron-left': ChevronLeft,
  'chevron-right': ChevronRight,
  'circle-alert': CircleAlert,
  'circle-check': CircleCheck,
  close: X,
  copy: Copy,
  edit: Pencil,
  grip: GripVertical,
  heart: Heart,
  home: House,
  hosts: MicVocal,
  info: Info,
  library: LibraryBig,
  'list-checks': ListChecks,
  'list-music': ListMusic,
  'message-circle': MessageCircle,
  mic: Mic,
  minus: Minus,
  more: Ellipsis,
  music: Music,
  next: SkipForward,
  pause: Pause,
  phone: Phone,
  play: Play,
  plus: Plus,
  previous: SkipBack,
  radio: Radio,
  repeat: Repeat,
  'repeat-1': Repeat1,
  search: Search,
  settings: Settings2,
  shuffle: Shuffle,
  spinner: LoaderCircle,
  stations: RadioTower,
  stop: Square,
  trash: Trash2,
  user: UserRound,
  volume: Volume,
  'volume-1': Volume1,
  'volume-2': Volume2,
  'volume-x': VolumeX,
  warning: TriangleAlert,
} satisfies Record<string, LucideIcon>;

/**
 * Only the type is imported above, so the names are checked while the drawings stay out of the
 * first load.
 */
type RareName = keyof typeof rareIcons;
export type IconName = keyof typeof commonIcons | RareName;

export interface IconProps extends Omit<SVGProps<SVGSVGElement>, 'ref' | 'name'> {
  name: IconName;
  /** Pixels; 20 unless given. */
  size?: number;
  filled?: boolean;
}

export function Icon({ name, size = 20, filled, className, ...rest }: IconProps) {
  // `className` is merged, while the caller's other props replace the defaults, `aria-hidden` and
  // the stroke width included.
  const drawing: DrawingProps = {
    size,
    strokeWidth: 1.9,
    'aria-hidden': true,
    className: classNames('qn-icon', filled && 'qn-icon--filled', className),
    ...rest,
  };
  // A component of its own, since it calls hooks, which may not stand behind a condition in here.
  if (!isCommon(name)) return <RareIcon name={name} {...drawing} />;
  const Drawing = commonIcons[name];
  return <Drawing {...drawing} />;
}

function isCommon(name: IconName): name is keyof typeof commonIcons {
  // `hasOwn` rather than `in`, which would also find inherited names such as `toString`.
  return Object.hasOwn(commonIcons, name);
}

type DrawingProps = Omit<SVGProps<SVGSVGElement>, 'ref' | 'name'> & { size: number };

const shelf = createStore<{ icons?: typeof rareIcons }>(() => ({}));
let loading: Promise<void> | undefined;

/** Fetches the icons that the first load leaves out, so that no screen has to wait for them. */
export function loadRareIcons(): Promise<void> {
  // Calls made while the set loads, or after it has, get the same promise.
  loading ??= import('./rareIcons').then(
    ({ rareIcons }) => shelf.setState({ icons: rareIcons }),
    () => {
      // Lets a later call try again. The promise is fulfilled even after a failure, so a caller
      // can't take it as proof that the icons are there.
      loading = undefined;
    },
  );
  return loading;
}

/** Until its drawing is there, the icon keeps its room. */
function RareIcon({ name, size, ...rest }: DrawingProps & { name: RareName }) {
  const Drawing = shelf((state) => state.icons?.[name]);
  // `void` keeps the promise from being returned to React, which accepts only a cleanup function
  // from an effect.
  useEffect(() => void loadRareIcons(), []);
  return Drawing ? (
    <Drawing size={size} {...rest} />
  ) : (
    <svg width={size} height={size} className={rest.className} aria-hidden="true" />
  );
}
