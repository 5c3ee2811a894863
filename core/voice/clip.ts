/** A voiced line: a recording, or a text for the device's own speech. */
export type Clip =
  | { kind: 'audio'; blob: Blob }
  | { kind: 'device'; text: string; voiceId: string; rate: number; pitch: number };
