/** The elements that a Matroska stream is made of, as bytes. */

/** The size of an element that ends where the next of its kind begins. */
export const UNKNOWN = Uint8Array.of(0x01, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff);

/** Joins pieces into one. */
export function cat(...parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let end = 0;
  for (const part of parts) {
    whole.set(part, end);
    end += part.length;
  }
  return whole;
}

/** The number's bytes, the highest first, without leading zeros. */
export function uint(value: number): Uint8Array {
  const bytes = [value % 256];
  for (let rest = Math.floor(value / 256); rest > 0; rest = Math.floor(rest / 256)) bytes.unshift(rest % 256);
  return Uint8Array.from(bytes);
}

/** An element's id, which already holds its own length. */
export const id = uint;

/** How long an element's body is, as short as it can be said; all ones would mean that the length isn't known. */
export function sz(length: number): Uint8Array {
  if (length < 0x7f) return Uint8Array.of(0x80 | length);
  if (length < 0x3fff) return uint(0x4000 + length);
  if (length < 0x1fffff) return uint(0x200000 + length);
  if (length < 0xfffffff) return uint(0x10000000 + length);
  const bytes = new Uint8Array(8);
  new DataView(bytes.buffer).setBigUint64(0, (1n << 56n) | BigInt(length));
  return bytes;
}

export const str = (text: string): Uint8Array => new TextEncoder().encode(text);

export function f64(value: number): Uint8Array {
  const bytes = new Uint8Array(8);
  new DataView(bytes.buffer).setFloat64(0, value);
  return bytes;
}

/** An element: its id, its size and its body. */
export const el = (name: number, body: Uint8Array): Uint8Array => cat(id(name), sz(body.length), body);

/** An element that holds others. */
export const box = (name: number, ...children: readonly Uint8Array[]): Uint8Array =>
  el(name, cat(...children));
