import { type HostChatState, noChat } from '@/core/calls';
import { createStore } from '@/core/flow';
import { loadRadio } from './radio';

/** The chat with the hosts, as the screens follow it. */
export const hostChatStateStore = createStore<HostChatState>(() => noChat);

type Chat = typeof import('./onDemand').hostChat;
let loading: Promise<Chat> | undefined;

function connect(): Promise<Chat> {
  loading ??= loadRadio()
    .then(() => import('./onDemand'))
    .then(
      ({ hostChat }) => {
        hostChat.on('state', (state) => hostChatStateStore.setState(state, true));
        return hostChat;
      },
      (error) => {
        loading = undefined;
        throw error;
      },
    );
  return loading;
}

/** The panel is there at once, also while the chat's code arrives. */
export async function setChatOpen(open: boolean): Promise<void> {
  hostChatStateStore.setState({ open });
  const chat = await connect();
  // The listener may have changed their mind meanwhile.
  await chat.setOpen(hostChatStateStore.getState().open);
}

/** Resolves when the message is on its way; the answer comes by the store. */
export async function writeToHosts(text: string): Promise<void> {
  const chat = await connect();
  void chat.send(text);
}

export const stopHostAnswer = async (): Promise<void> => (await connect()).stop();
export const setChatOnAir = async (onAir: boolean): Promise<void> =>
  (await connect()).setOnAir(onAir);
export const answerChatOffer = async (id: string, yes: boolean): Promise<void> =>
  (await connect()).answerOffer(id, yes);

/** Puts the chat away for an account that is being left: nothing of it is saved any more. */
export async function leaveChat(): Promise<void> {
  (await loading)?.leave();
}
