/*
 * Creates the app's shared call store and host chat, both on the same radio and player.
 */
import { player } from '@/core/player';
import { radio } from '@/core/radio';
import { CallStore } from './callStore';
import { HostChat } from './hostChat';

const app = { radio, player };

export const callStore = new CallStore(app);
export const hostChat = new HostChat(app);
