import type { QuickState } from '@/core/agent';
import { createStore } from '@/core/flow';

/** The cards for what the hosts speak of. They come with the radio, which speaks. */
export const quickAnswersStore = createStore<QuickState>(() => ({ cards: [] }));
