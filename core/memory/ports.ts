/** What later rooms and the screens know; start-up fills it. */
export const memoryPorts = {
  /** YouTube songs need their video on screen, and the listener has hidden it. */
  isVideoWindowHidden: () => false,
};
