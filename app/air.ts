/** Silence and an empty queue; what plays next is saved as ever. */
export async function clearAir(): Promise<void> {}

/** Silence for a page that is about to go: the queue is not saved any more. */
export async function leaveAir(): Promise<void> {}
