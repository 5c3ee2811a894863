/** What later rooms do for this one; start-up fills it. */
export const devicesPorts = {
  /** Songs that were left out of the running station can be had again. */
  songsBack: async (): Promise<void> => {},
};
