/**
 * What other rooms will put on the player's surfaces. Each slot is one import away:
 * `export { CallButtons } from '../call/callButtons';`
 */
interface SlotProps {
  variant: 'bar' | 'mini' | 'sheet' | 'hero' | 'icons';
}

const Nothing = (_: SlotProps) => null;

/** Calling the station, and writing to its hosts. */
export const CallButtons = Nothing;
/** The hosts' questions about Your list, with their answers as buttons. */
export const QuickAnswers = Nothing;
export const QuickAnswersChip = Nothing;
