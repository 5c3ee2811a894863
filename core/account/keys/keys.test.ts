/*
 * Checks the key module against a second implementation built on Node's own cryptography. Most
 * tests go both ways: what the module seals is opened by `other`, and what `other` seals is opened
 * by the module, so a change to a label, salt or byte layout fails here even if the module still
 * agrees with itself. One account key and its id, made when the file loads, serve nearly all the
 * tests, while device, recovery and link keys are made in the test that needs them.
 */
import {
  createCipheriv,
  createDecipheriv,
  createECDH,
  createHmac,
  createPrivateKey,
  hkdfSync,
  randomBytes as nodeRandom,
} from 'node:crypto';
import { gunzipSync, gzipSync } from 'node:zlib';
import { describe, expect, it } from 'vitest';
import { type Bytes, base64urlDecode, base64urlEncode, encodeUtf8 } from '@/core/text';
import {
  type AccountKeyRing,
  accountKeyId,
  type CatalogDocument,
  deriveSubkey,
  hkdfHmacKey,
  newAccountKey,
  newDeviceKeyPair,
  newEphemeralKeyPair,
  newRecoveryKeyBytes,
  openAccountKey,
  openCatalog,
  openSealed,
  openSignal,
  openWithRecoveryKey,
  ReplayGuard,
  rebindMac,
  relayDecrypt,
  relayEncrypt,
  relayIv,
  relayKey,
  seal,
  sealCatalog,
  sealSignal,
  sealWithRecoveryKey,
  unwrapAccountKey,
  wrapAccountKey,
  wrapAccountKeySigned,
} from '.';

/** The same forms once more, from Node's own cryptography: what other devices must understand. */
const other = {
  // The 32 bytes serve both as an AES-256 key and as an HMAC key.
  hkdf: (input: Uint8Array, salt: Uint8Array, info: string) =>
    new Uint8Array(hkdfSync('sha256', input, salt, info, 32)),
  hmac: (key: Uint8Array, text: string) => createHmac('sha256', key).update(text).digest(),
  encrypt(key: Uint8Array, iv: Uint8Array, bytes: Uint8Array, label?: string) {
    const cipher = createCipheriv('aes-256-gcm', key, iv);
    if (label) cipher.setAAD(Buffer.from(label));
    // Web Crypto puts the 16-byte tag behind the ciphertext, while Node hands it out separately,
    // so it is joined here to get the same layout.
    return Buffer.concat([cipher.update(bytes), cipher.final(), cipher.getAuthTag()]);
  },
  decrypt(key: Uint8Array, iv: Uint8Array, sealed: Uint8Array, label?: string) {
    const cipher = createDecipheriv('aes-256-gcm', key, iv);
    if (label) cipher.setAAD(Buffer.from(label));
    // The tag has to be set before `final`, which throws if key, IV, label or bytes do not match
    // it.
    cipher.setAuthTag(sealed.subarray(-16));
    return Buffer.concat([cipher.update(sealed.subarray(0, -16)), cipher.final()]);
  },
  seal(key: Uint8Array, bytes: Uint8Array | string, label: string) {
    // A sealed text is base64url over the 12-byte IV, then the ciphertext, then the tag; `open`
    // cuts it at the same places.
    const iv = nodeRandom(12);
    return Buffer.concat([iv, other.encrypt(key, iv, Buffer.from(bytes), label)]).toString(
      'base64url',
    );
  },
  open(key: Uint8Array, sealed: string, label: string) {
    const bytes = Buffer.from(sealed, 'base64url');
    return other.decrypt(key, bytes.subarray(0, 12), bytes.subarray(12), label);
  },
  pair() {
    const pair = createECDH('prime256v1');
    const publicKey = pair.generateKeys('base64url');
    return { publicKey, secretWith: (peer: string) => pair.computeSecret(peer, 'base64url') };
  },
  pairOf(jwk: JsonWebKey) {
    const pair = createECDH('prime256v1');
    // Called only because it throws on a JWK that is no valid private key; the exchange itself
    // needs just the scalar `d`.
    createPrivateKey({ key: jwk as never, format: 'jwk' });
    pair.setPrivateKey(String(jwk.d), 'base64url');
    return { secretWith: (peer: string) => pair.computeSecret(peer, 'base64url') };
  },
};

/**
 * Copies a Node Buffer into a plain Uint8Array, the type that the module works with.
 */
const bytesOf = (data: Uint8Array): Bytes => new Uint8Array(data);
/**
 * The salt that deriveSubkey uses, so that keys derived here match its own.
 */
const noSalt = new Uint8Array(32);
const amk = newAccountKey();
const keyId = await accountKeyId(amk);

describe('the account key', () => {
  it('has the id that any device works out', () => {
    // 22 letters of 6 bits keep 132 of the MAC's 256 bits.
    expect(keyId).toBe(other.hmac(amk, 'tb-account-key-id').toString('base64url').slice(0, 22));
  });

  it('opens only as the key it must be', async () => {
    // One byte is cut off, which leaves 31; the length is checked before the id is worked out.
    await expect(openAccountKey(amk.slice(1))).rejects.toThrow('must be 32 bytes');
    await expect(openAccountKey(newAccountKey(), keyId)).rejects.toThrow('not your account key');
  });

  it('is wrapped for one device, in both formats', async () => {
    const device = await newDeviceKeyPair();
    const mac = other.hkdf(amk, noSalt, 'mac');
    // The same key as `mac`, but as a CryptoKey for the module to sign with; the raw bytes let
    // Node work out the expected MAC.
    const macKey = await hkdfHmacKey(amk, noSalt, encodeUtf8('mac'));
    const signer = { by: 'phone', pid: 'pairing', macKey };
    const texts = [
      await wrapAccountKey(amk, keyId, 'laptop', device.publicKey),
      await wrapAccountKeySigned(amk, keyId, 'laptop', device.publicKey, signer),
    ];
    for (const text of texts) {
      const { epk, box } = JSON.parse(text);
      const secret = other.pairOf(device.privateJwk).secretWith(epk);
      // The device id is both the salt here and a part of the label below, so a text wrapped for
      // the laptop cannot be opened as the tv, even with the right private key.
      const key = other.hkdf(secret, Buffer.from('laptop'), 'tb-wrap');
      expect(bytesOf(other.open(key, box, `tb-wrap|laptop|${keyId}`))).toEqual(amk);
      expect(await unwrapAccountKey(text, 'laptop', device.privateJwk, keyId)).toEqual(amk);
      await expect(unwrapAccountKey(text, 'tv', device.privateJwk, keyId)).rejects.toThrow(
        'This device cannot open the key it was given',
      );
    }
    const signed = JSON.parse(texts[1] ?? '');
    // The order counts too: the keys are compared as a list, in the order in which they stand in
    // the text.
    expect(Object.keys(signed)).toEqual(['v', 'epk', 'box', 'by', 'pid', 'mac']);
    // The MAC covers the two texts as written, joined by a dot, and not the bytes they decode to.
    expect(signed.mac).toBe(other.hmac(mac, `${signed.epk}.${signed.box}`).toString('base64url'));
  });

  it('is unwrapped when another device wrapped it, unless it is another key', async () => {
    const device = await newDeviceKeyPair();
    // Plays the sending device: a new pair for each call, whose public half travels along so that
    // the receiver can reach the same secret.
    const wrapElsewhere = (inner: Uint8Array) => {
      const sender = other.pair();
      const secret = sender.secretWith(device.publicKey);
      const key = other.hkdf(secret, Buffer.from('laptop'), 'tb-wrap');
      const box = other.seal(key, inner, `tb-wrap|laptop|${keyId}`);
      return JSON.stringify({ v: 1, epk: sender.publicKey, box });
    };
    const unwrap = (text: string) => unwrapAccountKey(text, 'laptop', device.privateJwk, keyId);
    expect(await unwrap(wrapElsewhere(amk))).toEqual(amk);
    // The seal itself opens, since its key and label are right; the refusal comes from the 32
    // bytes inside, whose id is not `keyId`.
    await expect(unwrap(wrapElsewhere(newAccountKey()))).rejects.toThrow('is not the account key');
  });

  // `null` is valid JSON, so it gets past parsing and fails on its form. The last row has every
  // field of the signed format, but its MAC is a number.
  it.each([
    ['not JSON', 'The wrapped key is not readable'],
    ['null', 'Unknown wrapped key format'],
    ['{"v":3,"epk":"a","box":"b"}', 'Unknown wrapped key format'],
    ['{"v":2,"epk":"a","box":"b","by":"c","pid":"d","mac":5}', 'Unknown wrapped key format'],
  ])('refuses the wrapped key %s', async (text, message) => {
    const { privateJwk } = await newDeviceKeyPair();
    await expect(unwrapAccountKey(text, 'laptop', privateJwk, keyId)).rejects.toThrow(message);
  });

  it('comes back with the recovery key alone', async () => {
    const recovery = newRecoveryKeyBytes();
    // The salt is a fixed text, so the recovery key and the key id are enough to derive the key
    // and name the label.
    const key = other.hkdf(recovery, Buffer.from('tb-recovery-salt'), 'tb-recovery');
    const label = `tb-recovery|${keyId}`;
    const sealed = await sealWithRecoveryKey(amk, keyId, recovery);
    expect(bytesOf(other.open(key, sealed, label))).toEqual(amk);
    expect(await openWithRecoveryKey(other.seal(key, amk, label), keyId, recovery)).toEqual(amk);
    await expect(openWithRecoveryKey(sealed, keyId, newRecoveryKeyBytes())).rejects.toThrow(
      'That recovery key does not open your account key',
    );
    await expect(sealWithRecoveryKey(amk, keyId, recovery.slice(1))).rejects.toThrow('120 bits');
  });
});

it('seals with a fresh IV, for one label', async () => {
  const key = await deriveSubkey(amk, 'sync');
  const sealed = await seal(key, amk, 'one');
  // The same key, bytes and label give another result, because each seal draws its own IV.
  expect(await seal(key, amk, 'one')).not.toEqual(sealed);
  expect(await openSealed(key, sealed, 'one')).toEqual(amk);
  await expect(openSealed(key, sealed, 'two')).rejects.toThrow();
  // IV and tag alone take 12 + 16 = 28 bytes, so 27 cannot be a sealed text even with nothing
  // inside.
  await expect(openSealed(key, sealed.slice(0, 27), 'one')).rejects.toThrow('too short');
  const elsewhere = other.hkdf(amk, noSalt, 'tb-sync');
  expect(bytesOf(other.open(elsewhere, base64urlEncode(sealed), 'one'))).toEqual(amk);
});

describe('a song list', () => {
  const document: CatalogDocument = { v: 1, device: 'phone', at: 5, songs: [{ t: 'Zoë 🎧' }] };
  const elsewhere = other.hkdf(amk, noSalt, 'tb-catalog');
  // Stays a promise, which each test awaits; the key is derived once.
  const key = deriveSubkey(amk, 'catalog');

  it('is sealed for its device and revision, compressed or not', async () => {
    const label = 'tb-catalog|phone|7';
    // Spreading cuts the text into whole code points, so the list arrives in many small pieces and
    // the emoji is not split into halves that could not be encoded alone.
    const json = [...JSON.stringify(document)];
    const sealed = await sealCatalog(await key, 'phone', 7, json);
    const packed = await sealed.text();
    const plain = await (await sealCatalog(await key, 'phone', 7, json, { gzip: false })).text();
    expect(JSON.parse(String(gunzipSync(other.open(elsewhere, packed, label))))).toEqual(document);
    expect(JSON.parse(String(other.open(elsewhere, plain, label)))).toEqual(document);
    // Nothing outside the seal tells the two forms apart: openCatalog looks for the two gzip bytes
    // at the start of what it has opened.
    for (const bytes of [JSON.stringify(document), gzipSync(JSON.stringify(document))])
      expect(await openCatalog(await key, 'phone', 7, other.seal(elsewhere, bytes, label))).toEqual(
        document,
      );
    // The revision is part of the label, so asking for 8 fails at the seal, before any JSON is
    // read.
    await expect(openCatalog(await key, 'phone', 8, packed)).rejects.toThrow('not made with');
  });

  it.each([
    [{ ...document, v: 2 }, 'Unknown song list format'],
    [{ ...document, songs: undefined }, 'Unknown song list format'],
    [{ ...document, device: 'tv' }, 'This song list belongs to another device'],
  ])('is refused as %j', async (wrong, message) => {
    // Sealed under the right key and label, so that the refusal comes from the check of the
    // document. The row with `songs: undefined` loses that field in stringify.
    const sealed = await sealCatalog(await key, 'phone', 7, [JSON.stringify(wrong)]);
    const text = await sealed.text();
    await expect(openCatalog(await key, 'phone', 7, text)).rejects.toThrow(message);
  });
});

describe('a signal', () => {
  const elsewhere = other.hkdf(amk, noSalt, 'tb-signal');
  // Sender first, then receiver; a signal for the way back would need another label.
  const label = 'tb-signal|phone|laptop';
  const message = { kind: 'offer', sid: 's1', sdp: 'v=0' } as const;
  // A fixed clock that is handed in, so the time limit can be tested without waiting.
  const now = Date.UTC(2026, 5, 1, 12);
  let ring: AccountKeyRing;
  // Each call gets a new guard unless the test passes one, so a nonce read in one call is no
  // replay in the next.
  const open = async (sealed: string, at = now, guard = new ReplayGuard()) => {
    ring ??= await openAccountKey(amk, keyId);
    return openSignal(ring.signal, 'phone', 'laptop', sealed, guard, at);
  };

  it('is read once, within two minutes', async () => {
    const sealed = await sealSignal(
      await deriveSubkey(amk, 'signal'),
      'phone',
      'laptop',
      message,
      now,
    );
    // A partial match, because the sealed text also holds the time and the nonce, which the reader
    // takes off again.
    expect(JSON.parse(String(other.open(elsewhere, sealed, label)))).toMatchObject(message);
    const guard = new ReplayGuard();
    // 119,900 ms is just inside the limit of 120,000. The second read differs only in that the
    // guard now knows the nonce.
    expect(await open(sealed, now + 119_900, guard)).toEqual({ payload: message });
    expect(await open(sealed, now + 119_900, guard)).toEqual({ fail: 'replay' });
    // A new guard, so only the time can fail. The skew is sending time minus reading time, hence
    // negative for an old signal.
    expect(await open(sealed, now + 120_100)).toEqual({ fail: 'time', skewMs: -120_100 });
  });

  // The first row is the valid one, with a nonce of eight letters; each of the others spoils one
  // thing, down to a text that holds no object at all.
  it.each([
    [{ ...message, ts: now, nonce: 'abcdefgh' }, { payload: message }],
    [{ ...message, ts: '5', nonce: 'abcdefgh' }, { fail: 'format' }],
    [{ ...message, ts: now, nonce: 'short' }, { fail: 'format' }],
    [{ ...message, kind: 'order', ts: now, nonce: 'abcdefgh' }, { fail: 'format' }],
    [null, { fail: 'format' }],
  ])('from another device, %j, gives %j', async (inner, result) => {
    expect(await open(other.seal(elsewhere, JSON.stringify(inner), label))).toEqual(result);
  });

  it('from a stranger is left unread', async () => {
    const text = JSON.stringify({ ...message, ts: now, nonce: 'abcdefgh' });
    const fail = { fail: 'seal' };
    // Another label, another key and text that cannot be decoded all end in the same answer,
    // although the first two hold a well-formed message.
    expect(await open(other.seal(elsewhere, text, 'tb-signal|tv|laptop'))).toEqual(fail);
    expect(await open(other.seal(newAccountKey(), text, label))).toEqual(fail);
    expect(await open('not base64url!')).toEqual(fail);
  });

  it('makes room for new ones by forgetting the oldest half', () => {
    const guard = new ReplayGuard({ max: 5 });
    for (const nonce of ['a', 'b', 'c', 'd', 'e', 'f']) expect(guard.add(nonce, now)).toBe(true);
    // Five fit, and the sixth makes the guard forget: `d`, `e` and `f` are left. So `d` is still
    // refused below, while `a` counts as new.
    expect(guard.size).toBe(3);
    expect([guard.add('d', now), guard.add('a', now)]).toEqual([false, true]);
  });
});

it('proves to the server which device it is', async () => {
  const [device, server] = [await newDeviceKeyPair(), other.pair()];
  // Worked out from the server's side, with its private key and the device's public one; both
  // sides must reach the same secret.
  const secret = server.secretWith(device.publicKey);
  const key = other.hkdf(secret, Buffer.from('challenge'), 'tb-rebind');
  expect(await rebindMac(device.privateJwk, server.publicKey, 'challenge', 'laptop')).toBe(
    other.hmac(key, 'laptop').toString('base64url'),
  );
});

it('closes the frames of a link through the server, each under its own number', async () => {
  const [own, peer] = [await newEphemeralKeyPair(), other.pair()];
  const key = await relayKey(own.privateKey, peer.publicKey, 'link');
  const elsewhere = other.hkdf(peer.secretWith(own.epk), Buffer.from('link'), 'tb-relay');
  const iv = relayIv(2, 2 ** 32 + 5);
  // Four bytes for the first number and eight for the counter, high half first: 2 ** 32 + 5 gives
  // 00000001 and 00000005. A counter past 32 bits shows that the high half is not lost.
  expect(Buffer.from(iv).toString('hex')).toBe('000000020000000100000005');
  const sent = await relayEncrypt(key, 2, 2 ** 32 + 5, amk);
  // The IV is not sent with the frame; the receiver builds it from the same two numbers. There is
  // no label here.
  expect(bytesOf(other.decrypt(elsewhere, iv, sent))).toEqual(amk);
  const received = bytesOf(other.encrypt(elsewhere, relayIv(1, 0), amk));
  expect(await relayDecrypt(key, 1, 0, received)).toEqual(amk);
  // 2 ** 53 is the first whole number past the safe integers, where neighbouring counters could no
  // longer be told apart and an IV could repeat.
  for (const counter of [-1, 0.5, 2 ** 53]) expect(() => relayIv(1, counter)).toThrow('counter');
});

it('takes only a point of the curve for a public key', async () => {
  const { privateJwk, publicKey } = await newDeviceKeyPair();
  // The length of a compressed point, 33 bytes instead of 65.
  const compressed = base64urlEncode(base64urlDecode(publicKey).slice(0, 33));
  const wrap = (key: string) => wrapAccountKey(amk, keyId, 'laptop', key);
  await expect(wrap(compressed)).rejects.toThrow('Not a P-256 public key');
  // Fails one step earlier, while the text is decoded, so the message is a different one.
  await expect(wrap('a b')).rejects.toThrow('Not base64url');
  expect(privateJwk.d).toBeTruthy();
});
