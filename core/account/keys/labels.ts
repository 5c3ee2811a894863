/**
 * What each key and seal is for. The label is part of the cryptography, so nothing made for one
 * use opens in another. Never change a text: what was sealed with it would stay closed for ever.
 */
export const keyLabels = {
  accountKeyId: 'tb-account-key-id',
  wrap: 'tb-wrap',
  recoverySalt: 'tb-recovery-salt',
  recovery: 'tb-recovery',
  catalog: 'tb-catalog',
  signal: 'tb-signal',
  sync: 'tb-sync',
  syncItem: 'tb-sync-item',
  rebind: 'tb-rebind',
  relay: 'tb-relay',
  relayTag: 'tb-relay-tag',
  pairCommit: 'tb-commit',
  pairCode: 'tb-pair-code',
  pairMac: 'tb-pair-mac',
} as const;

/** A label with the ids it is bound to. */
export const boundLabel = (label: string, ...ids: (string | number)[]) => [label, ...ids].join('|');
