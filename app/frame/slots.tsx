/**
 * What the frame shows beside its pages and other rooms bring along. Each slot is one import away:
 * `export { PlayerBar } from '@/screens/listening/playerBar';`
 */
const Nothing = () => null;

/** Under the main region on wide screens; a `qn-playerbar`. */
export const PlayerBar = Nothing;
/** Over the tab bar on narrow screens; a `qn-mini-dock`. */
export const MiniDock = Nothing;
export const CallAndChatOverlays = Nothing;
export const UpdateNotices = Nothing;
export const JoinQuestion = Nothing;
export const DevicePrompts = Nothing;
