import { type CallState, noCall } from '@/core/calls';
import { createStore } from '@/core/flow';
import { errorMessage } from '@/core/text';
import { hushOtherTabs } from './oneTab';
import { loadRadio } from './radio';

/** The call with the hosts, as the screens follow it. */
export const callStateStore = createStore<CallState>(() => noCall);

type Line = typeof import('./onDemand').callStore;
let line: Line | undefined;

export const isInCall = ({ open, status }: CallState): boolean => open && status !== 'ended';

const end = (how: Partial<CallState>) =>
  callStateStore.setState({ ...noCall, open: true, ...how }, true);

async function connect(): Promise<Line> {
  await loadRadio();
  const { callStore } = await import('./onDemand');
  if (!line) callStore.on('state', (state) => callStateStore.setState(state, true));
  line = callStore;
  return line;
}

/** Rings the hosts of the station. The screen is there at once, also while the call's code arrives. */
export async function startCall(): Promise<void> {
  if (isInCall(callStateStore.getState())) return;
  callStateStore.setState({ ...noCall, open: true, status: 'ringing' }, true);
  hushOtherTabs('call');
  try {
    const call = await connect();
    if (isInCall(callStateStore.getState())) await call.start();
  } catch (error) {
    end({ error: errorMessage(error) });
  }
}

export async function hangUp(): Promise<void> {
  if (line) await line.hangUp();
  else if (isInCall(callStateStore.getState())) end({ endedReason: 'you' });
}

/** Ends a call without a last word, for an account that is being left. */
export async function leaveCall(): Promise<void> {
  if (line) await line.leave();
  else if (isInCall(callStateStore.getState())) end({ endedReason: 'you' });
}

export const talkToHost = (): void => line?.talk();
export const toggleCallMute = (): void => tell((call) => call.toggleMute());
export const typeToHost = (text: string): void => tell((call) => call.type(text));

/** What is typed while the call's code arrives is not lost. */
function tell(what: (call: Line) => void): void {
  if (line) what(line);
  else connect().then(what, () => {});
}

export function closeCall(): void {
  if (line) line.close();
  if (!isInCall(callStateStore.getState())) callStateStore.setState({ open: false });
}
