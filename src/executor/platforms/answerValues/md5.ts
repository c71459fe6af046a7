// Pages have no MD5 of their own. The names of the four words are those of RFC 1321.

/** 32 lower-case hexadecimal digits of the text's UTF-8 bytes. */
export function md5HexOf(text: string): string {
  const message = paddedMessageOf(new TextEncoder().encode(text));
  const digest = new Uint32Array([0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476]);
  for (let offset = 0; offset < message.byteLength; offset += BLOCK_BYTES) {
    addBlock(digest, message, offset);
  }
  const digestBytes = new DataView(new ArrayBuffer(16));
  digest.forEach((word, index) => {
    digestBytes.setUint32(index * 4, word, true);
  });
  return Array.from(new Uint8Array(digestBytes.buffer), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('');
}

const BLOCK_BYTES = 64;
const LENGTH_BYTES = 8;

const ROUND_CONSTANTS = Uint32Array.from({ length: 64 }, (_, step) =>
  Math.floor(Math.abs(Math.sin(step + 1)) * 2 ** 32),
);

const ROUNDS = [
  { rotations: [7, 12, 17, 22], wordStep: 1, firstWord: 0 },
  { rotations: [5, 9, 14, 20], wordStep: 5, firstWord: 1 },
  { rotations: [4, 11, 16, 23], wordStep: 3, firstWord: 5 },
  { rotations: [6, 10, 15, 21], wordStep: 7, firstWord: 0 },
] as const;

/** The bytes, a one bit, zeros up to whole blocks, and the length in bits. */
function paddedMessageOf(bytes: Uint8Array): DataView {
  const blocks = Math.ceil((bytes.length + 1 + LENGTH_BYTES) / BLOCK_BYTES);
  const padded = new Uint8Array(blocks * BLOCK_BYTES);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const message = new DataView(padded.buffer);
  message.setBigUint64(padded.length - LENGTH_BYTES, BigInt(bytes.length) * 8n, true);
  return message;
}

function addBlock(digest: Uint32Array, message: DataView, offset: number): void {
  let [a = 0, b = 0, c = 0, d = 0] = digest;
  for (const [round, { rotations, wordStep, firstWord }] of ROUNDS.entries()) {
    for (let step = 0; step < 16; step += 1) {
      const word = message.getUint32(offset + ((firstWord + step * wordStep) % 16) * 4, true);
      const constant = ROUND_CONSTANTS[round * 16 + step] ?? 0;
      const sum = (a + mixed(round, b, c, d) + constant + word) | 0;
      const rotation = rotations[step % 4] ?? 0;
      [a, b, c, d] = [d, (b + ((sum << rotation) | (sum >>> (32 - rotation)))) | 0, b, c];
    }
  }
  digest.set([a, b, c, d].map((word, index) => word + (digest[index] ?? 0)));
}

function mixed(round: number, b: number, c: number, d: number): number {
  switch (round) {
    case 0:
      return (b & c) | (~b & d);
    case 1:
      return (b & d) | (c & ~d);
    case 2:
      return b ^ c ^ d;
    default:
      return c ^ (b | ~d);
  }
}
