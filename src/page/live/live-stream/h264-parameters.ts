/** The parameter sets that H.264 pictures are decoded with: the stream's header names them, or a key frame brings them. */
import { cat } from './matroska-elements';

/** The fields before the sets in the decoder's configuration record; the last says how long a length is. */
const RECORD_START = 5;

function readSets(record: Uint8Array): Uint8Array[] {
  const view = new DataView(record.buffer, record.byteOffset, record.byteLength);
  const sets: Uint8Array[] = [];
  let place = RECORD_START;
  // First the sequence's sets, then those of the picture, each list with its length in front.
  for (const mask of [0x1f, 0xff]) {
    for (let left = view.getUint8(place++) & mask; left > 0; left--) {
      const end = place + 2 + view.getUint16(place);
      sets.push(record.subarray(place + 2, end));
      place = end;
    }
  }
  return sets;
}

/** The key frame with the parameter sets of the record in front, in the same form: each unit after its length. */
export function withParameterSets(frame: Uint8Array, record: Uint8Array): Uint8Array {
  const bytesOfLength = ((record[RECORD_START - 1] ?? 3) & 3) + 1;
  const units = readSets(record).map((set) => {
    const length = new Uint8Array(4);
    new DataView(length.buffer).setUint32(0, set.length);
    return cat(length.subarray(4 - bytesOfLength), set);
  });
  return cat(...units, frame);
}
