/*
 * Keeps the listener's profile in a store, which begins as the default and is replaced by each
 * result of the watched query.
 */
import {
  defaultProfile,
  getProfile,
  type ListenerProfile,
  saveProfile,
  watchQuery,
} from '@/core/db';
import { createStore } from '@/core/state';

export interface ProfileState {
  profile: ListenerProfile;
  update: typeof saveProfile;
}

export const profileStore = createStore<ProfileState>(() => ({
  profile: defaultProfile(),
  update: saveProfile,
}));

export const startProfile = (): (() => void) =>
  watchQuery(getProfile, (profile) => profileStore.setState({ profile }));
