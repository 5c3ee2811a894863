/*
 * Connects the hosts' agent to the radio and to two stores, all as a side effect of being
 * imported. The functions are written into the shared agentPorts object, and two listeners pass
 * quick answers and actions on to their stores.
 */
import {
  actionEvents,
  aiAppInbox,
  handleCallCommand,
  notionFromCall,
  questionHeard,
  quick,
  refreshList,
  sendNotionRecap,
} from '@/core/agent';
import { answerCallIn } from '@/core/calls';
import { type AgentPorts, agentPorts } from '@/core/radio';
import { quickAnswersStore } from './quickAnswers';
import { noteAction } from './yourList';

// The radio asks the hosts' agent through these. They come with the radio, not with the first load.
Object.assign(agentPorts, {
  clearQuickCards: quick.clear,
  showQuickCards: quick.show,
  finishQuickCardLine: quick.finishLine,
  finishQuickCardBreak: quick.finishBreak,
  quickAnswerFacts: quick.facts,
  consumeQuickAnswers: quick.consume,
  handleCallCommand,
  refreshList,
  questionHeard,
  aiAppInbox,
  answerCallIn,
  notionFromCall,
  sendNotionRecap,
} satisfies Partial<AgentPorts>);

// With true the new state replaces the old one whole, so no field of earlier answers stays behind.
quick.events.on('change', (state) => quickAnswersStore.setState(state, true));
actionEvents.on('change', ({ action }) => noteAction(action));
