import { joinedBytesOf } from '#executor/platformSessions/requests/joinedBytes.ts';
import { bytesOfText, textOfBytes } from './byteTexts.ts';

const SIGNATURE = '\x89PNG\r\n\x1a\n';
/** The length and the name, which stand before a chunk's content. */
const HEAD_BYTES = 8;
/** Stands behind the content. */
const CHECK_SUM_BYTES = 4;

type PngChunk = {
  readonly name: string;
  readonly content: Uint8Array;
  readonly bytes: Uint8Array;
};

/** Null for another file, and for one that is broken. */
export function pngChunksOf(bytes: Uint8Array): readonly PngChunk[] | null {
  if (textOfBytes(bytes.subarray(0, SIGNATURE.length)) !== SIGNATURE) return null;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const chunks: PngChunk[] = [];
  let start = SIGNATURE.length;
  while (chunks.at(-1)?.name !== 'IEND') {
    if (start + HEAD_BYTES > bytes.length) return null;
    const contentEnd = start + HEAD_BYTES + view.getUint32(start);
    const end = contentEnd + CHECK_SUM_BYTES;
    if (end > bytes.length) return null;
    chunks.push({
      name: textOfBytes(bytes.subarray(start + 4, start + HEAD_BYTES)),
      content: bytes.subarray(start + HEAD_BYTES, contentEnd),
      bytes: bytes.subarray(start, end),
    });
    start = end;
  }
  return chunks;
}

export function pngOfChunks(chunks: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  return joinedBytesOf([bytesOfText(SIGNATURE), ...chunks]);
}

export function pngChunkOf(name: string, content: Uint8Array): Uint8Array {
  const checked = joinedBytesOf([bytesOfText(name), content]);
  return joinedBytesOf([
    bytesOfNumber(content.length),
    checked,
    bytesOfNumber(checkSumOf(checked)),
  ]);
}

function bytesOfNumber(value: number): Uint8Array {
  return new Uint8Array([value >>> 24, value >>> 16, value >>> 8, value]);
}

/** CRC-32. */
function checkSumOf(bytes: Uint8Array): number {
  let checkSum = ~0;
  for (const byte of bytes) {
    checkSum ^= byte;
    for (let bit = 0; bit < 8; bit += 1) {
      checkSum = (checkSum >>> 1) ^ (checkSum & 1 ? 0xedb88320 : 0);
    }
  }
  return ~checkSum;
}
