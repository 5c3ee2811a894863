import {
  defaultProfile,
  getProfile,
  type ListenerProfile,
  saveProfile,
  watchQuery,
} from '@/core/db';
import { createStore } from '@/core/flow';

export interface ProfileState {
  profile: ListenerProfile;
  /** False while `profile` holds only the defaults. */
  ready: boolean;
  update: typeof saveProfile;
}

export const profileStore = createStore<ProfileState>(() => ({
  profile: defaultProfile(),
  ready: false,
  update: saveProfile,
}));

const typedFields = ['name', 'callMe', 'about'] as const;
type TypedField = (typeof typedFields)[number];
const typedKey = (field: TypedField) => `tembrel.typed.${field}`;

/**
 * Keeps a text that is being typed as the page goes, or nothing once it is saved. The database may
 * not finish a write by then; the browser's small store does.
 */
export function keepTyped(field: TypedField, text?: string): void {
  try {
    if (text === undefined) localStorage.removeItem(typedKey(field));
    else localStorage.setItem(typedKey(field), text);
  } catch {
    // Without it the last write to the database counts.
  }
}

function readTyped(field: TypedField): string | null {
  try {
    return localStorage.getItem(typedKey(field));
  } catch {
    return null;
  }
}

export function startProfile(): () => void {
  for (const field of typedFields) {
    const text = readTyped(field);
    if (text === null) continue;
    saveProfile({ [field]: text }).then(
      () => keepTyped(field),
      () => {},
    );
  }
  return watchQuery(getProfile, (profile) => profileStore.setState({ profile, ready: true }));
}
