/** What the frame shows beside its pages. The empty ones are still to come. */
const Nothing = () => null;

/** Over the tab bar on narrow screens; a `qn-mini-dock`. */
export { MiniDock } from '@/screens/listening/player/miniDock';
/** Under the main region on wide screens; a `qn-playerbar`. */
export { PlayerBar } from '@/screens/listening/player/playerBar';
export const CallAndChatOverlays = Nothing;
export const UpdateNotices = Nothing;
export const JoinQuestion = Nothing;
export const DevicePrompts = Nothing;
