/**
 * An address on the listener's own computer or network, as it is typed. The online service can't
 * reach it, whatever else it may be.
 */
export const privateAddressPattern =
  /^https?:\/\/(localhost|127\.|10\.|192\.168\.|172\.(1[6-9]|2\d|3[01])\.|100\.|\[?::1\]?)/;
