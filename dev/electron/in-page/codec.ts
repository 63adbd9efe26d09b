// Turns what the structured clone algorithm can copy into text and back. Runs in Node and, as text, in pages:
// functions in this folder use nothing from outside themselves.

export interface Codec {
  encode(value: unknown): string;
  decode(text: string): unknown;
}

/**
 * Encoding runs pack and then JSON.stringify, decoding runs JSON.parse and then unpack. What JSON
 * can hold stays as it is; other values that can be copied become an object whose `$` names their
 * kind, so a kind added to packing needs its case in unpacking too.
 */
export function makeCodec(
  toBase64: (bytes: Uint8Array) => string,
  fromBase64: (text: string) => Uint8Array,
): Codec {
  const integers = {
    Int8Array,
    Uint8Array,
    Uint8ClampedArray,
    Int16Array,
    Uint16Array,
    Int32Array,
    Uint32Array,
  };
  // Looked up by the type name that packObject writes, so each key has to equal the name of its
  // class.
  const viewTypes: Record<string, new (buffer: ArrayBuffer) => ArrayBufferView> = {
    ...integers,
    Float32Array,
    Float64Array,
    BigInt64Array,
    BigUint64Array,
    DataView,
  };

  function pack(value: unknown): unknown {
    switch (typeof value) {
      case 'string':
      case 'boolean':
        return value;
      case 'number':
        // JSON would turn NaN and Infinity into null, so they travel as text: Infinity becomes {
        // $: 'number', v: 'Infinity' }.
        return Number.isFinite(value) && !Object.is(value, -0) ? value : { $: 'number', v: String(value) };
      case 'undefined':
        return { $: 'undefined' };
      case 'bigint':
        return { $: 'bigint', v: String(value) };
      case 'object':
        return value === null ? null : packObject(value);
      default:
        throw new Error('An object could not be cloned.');
    }
  }

  function packObject(value: object): unknown {
    if (Array.isArray(value)) return value.map(pack);
    if (ArrayBuffer.isView(value)) {
      // Only the part of the buffer that the view covers is sent: a view of 8 bytes into a buffer
      // of 1024 sends 8, and after decoding it starts at offset 0 of a buffer of its own.
      const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
      const type = Object.prototype.toString.call(value).slice(8, -1);
      return { $: 'view', type, v: toBase64(bytes) };
    }
    if (value instanceof Error) return { $: 'error', name: value.name, v: value.message, stack: value.stack };
    switch (Object.prototype.toString.call(value)) {
      case '[object ArrayBuffer]':
        return { $: 'buffer', v: toBase64(new Uint8Array(value as ArrayBuffer)) };
      case '[object Date]':
        // An invalid date counts as NaN, which JSON can't hold, so the number is packed as well.
        return { $: 'date', v: pack(Number(value)) };
      case '[object Map]':
        return { $: 'map', v: [...(value as Map<unknown, unknown>)].map(pack) };
      case '[object Set]':
        return { $: 'set', v: [...(value as Set<unknown>)].map(pack) };
      case '[object Object]': {
        const packed = Object.fromEntries(Object.entries(value).map(([key, item]) => [key, pack(item)]));
        // A field called `$` would be taken for a kind, so such an object is wrapped: { $: 5 }
        // becomes { $: 'object', v: { $: 5 } }.
        return '$' in packed ? { $: 'object', v: packed } : packed;
      }
      default:
        throw new Error('An object could not be cloned.');
    }
  }

  function unpack(packed: unknown): unknown {
    if (typeof packed !== 'object' || packed === null) return packed;
    if (Array.isArray(packed)) return packed.map(unpack);
    const { $: kind, v, type, name, stack } = packed as Record<string, unknown>;
    switch (kind) {
      case undefined:
        return unpackFields(packed);
      case 'object':
        return unpackFields(v as object);
      case 'undefined':
        return undefined;
      case 'number':
        return Number(v);
      case 'bigint':
        return BigInt(String(v));
      case 'date':
        return new Date(Number(unpack(v)));
      case 'map':
        return new Map((v as unknown[]).map((entry) => unpack(entry) as [unknown, unknown]));
      case 'set':
        return new Set((v as unknown[]).map(unpack));
      case 'error':
        // The class is not restored: a TypeError comes back as a plain Error with the name
        // 'TypeError'.
        return Object.assign(new Error(String(v)), { name, stack });
      case 'buffer':
        // The copy gives a buffer of exactly the decoded length, even when fromBase64 returns a
        // view into a larger one.
        return new Uint8Array(fromBase64(String(v))).buffer;
      default: {
        const View = viewTypes[String(type)] ?? Uint8Array;
        return new View(new Uint8Array(fromBase64(String(v))).buffer);
      }
    }
  }

  function unpackFields(fields: object): object {
    return Object.fromEntries(Object.entries(fields).map(([key, item]) => [key, unpack(item)]));
  }

  return {
    encode: (value) => JSON.stringify(pack(value)),
    decode: (text) => unpack(JSON.parse(text)),
  };
}
