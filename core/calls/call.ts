import { player } from '@/core/player';
import { radio } from '@/core/radio';
import { CallStore } from './callStore';

export const callStore = new CallStore({ radio, player });
