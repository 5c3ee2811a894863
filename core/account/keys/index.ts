export * from './accountKey';
export * from './catalog';
export * from './devicePair';
export * from './labels';
export {
  constantTimeEqual,
  hkdfHmacKey,
  hmacSign,
  openSealed,
  seal,
  sha256,
} from './primitives';
export * from './recovery';
export * from './relay';
export * from './signal';
export * from './wrap';
