/** A certificate for this start alone, with which the practice server speaks under the names of other services. */
import { createHash, generateKeyPairSync, sign } from 'node:crypto';

export interface Certificate {
  /** Both as PEM text. */
  key: string;
  cert: string;
  /** By which Chromium knows the key, to trust it without an authority: the SHA-256 of its public half, as base64. */
  fingerprint: string;
}

/** A value in the certificates' binary notation. */
function der(tag: number, ...parts: (Buffer | string)[]): Buffer {
  const body = Buffer.concat(parts.map((part) => Buffer.from(part)));
  const { length } = body;
  // Browsers insist on the shortest way to write a length.
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 0xff];
  return Buffer.concat([Buffer.from([tag, ...size]), body]);
}
const [INTEGER, BITS, NAME, TEXT, TIME, SEQUENCE, SET] = [0x02, 0x03, 0x06, 0x0c, 0x17, 0x30, 0x31];
const ECDSA_WITH_SHA256 = der(SEQUENCE, der(NAME, Buffer.from('2a8648ce3d040302', 'hex')));
const COMMON_NAME = der(NAME, Buffer.from('550403', 'hex'));

export function makeCertificate(): Certificate {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' });
  const publicHalf = publicKey.export({ type: 'spki', format: 'der' });
  const owner = der(SEQUENCE, der(SET, der(SEQUENCE, COMMON_NAME, der(TEXT, 'Kavoron practice server'))));
  const validity = der(SEQUENCE, der(TIME, '250101000000Z'), der(TIME, '491231235959Z'));
  const number = der(INTEGER, '\x01');
  const content = der(SEQUENCE, number, ECDSA_WITH_SHA256, owner, validity, owner, publicHalf);
  const signature = der(BITS, '\0', sign('sha256', content, privateKey));
  const lines = der(SEQUENCE, content, ECDSA_WITH_SHA256, signature)
    .toString('base64')
    .match(/.{1,64}/g);
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    cert: ['-----BEGIN CERTIFICATE-----', ...(lines ?? []), '-----END CERTIFICATE-----'].join('\n'),
    fingerprint: createHash('sha256').update(publicHalf).digest('base64'),
  };
}
