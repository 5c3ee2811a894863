/** Tells the device that asks to join why the check stopped. */
export function pairingProblemText(reason: string, name = 'your other device'): string {
  // Reasons without a case of their own, such as 'busy' or 'cancelled', end in the default
  // sentence, so a reason that is new here still tells the listener to approve again. 'unchecked'
  // is not among the reasons that an abort message can carry.
  switch (reason) {
    case 'unchecked':
      return 'That approval could not be checked. Approve again.';
    case 'key_mismatch':
      return `${name} was given another key for this device, so it cannot be approved that way. Approve again from ${name}, or use your recovery key.`;
    case 'bad_commit':
      return `The code from ${name} could not be checked. Approve again from ${name}.`;
    case 'timeout':
      return `The approval from ${name} took too long. Approve again from ${name}.`;
    default:
      return `The approval from ${name} stopped. Approve again from ${name}.`;
  }
}

/** Tells the approving device the same. */
export function approvalProblemText(problem: string | undefined, name: string): string {
  // Made on each call because the sentences hold the name. Besides abort reasons it has keys that
  // no abort message carries, such as 'offline' and 'limit'.
  const texts: Record<string, string> = {
    offline: `${name} is offline. Open Tembrel on it: both devices need to be online to approve.`,
    busy: `${name} is being approved on another of your devices.`,
    key_mismatch: `${name} has another key than the one this device was given. Don't approve it; ask again on ${name}.`,
    bad_commit: 'The codes could not be checked. Try again.',
    timeout: `${name} did not answer in time. Try again.`,
    cancelled: `${name} stopped asking.`,
    not_pending: `${name} is not asking to join any more.`,
    limit: 'Too many tries in a short time. Wait a minute, then try again.',
    not_connected: 'This device is not connected right now. Check your connection, then try again.',
    not_allowed: `${name} cannot be approved from this device.`,
  };
  // 'failed', which parsePairMessage puts in place of a reason it doesn't know, has no entry above
  // and ends here, as does a missing problem.
  return texts[problem ?? ''] ?? 'The approval stopped. Try again.';
}
