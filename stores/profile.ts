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

export const startProfile = (): (() => void) =>
  watchQuery(getProfile, (profile) => profileStore.setState({ profile, ready: true }));
