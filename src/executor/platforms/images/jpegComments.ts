import { ImageMarkErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

const MARKER_START = 0xff;
const START_OF_IMAGE = 0xd8;
const END_OF_IMAGE = 0xd9;
const START_OF_SCAN = 0xda;
const COMMENT = 0xfe;
const MARKER_BYTES = 2;
/** Counted in a segment's own length. */
const LENGTH_BYTES = 2;

export function isJpeg(bytes: Uint8Array): boolean {
  return bytes[0] === MARKER_START && bytes[1] === START_OF_IMAGE;
}

/** The same image with the comment as its first segment. */
export function jpegWithComment(bytes: Uint8Array, comment: string): Uint8Array<ArrayBuffer> {
  if (!isJpeg(bytes)) throw new CallerMistakeError(ImageMarkErrorNumber.IMAGE_TO_MARK_NOT_JPEG);
  if (!/^[\x20-\x7e]{1,64}$/.test(comment)) {
    throw new CallerMistakeError(ImageMarkErrorNumber.IMAGE_MARK_NOT_SHORT_ASCII, { comment });
  }
  // The length takes two bytes, of which a comment this short needs the second only.
  const segment = [
    MARKER_START,
    COMMENT,
    0,
    comment.length + LENGTH_BYTES,
    ...new TextEncoder().encode(comment),
  ];
  const marked = new Uint8Array(bytes.length + segment.length);
  marked.set(bytes.subarray(0, MARKER_BYTES));
  marked.set(segment, MARKER_BYTES);
  marked.set(bytes.subarray(MARKER_BYTES), MARKER_BYTES + segment.length);
  return marked;
}

/** The comments before the picture itself, one character a byte. */
export function readJpegComments(bytes: Uint8Array): readonly string[] {
  const comments: string[] = [];
  if (!isJpeg(bytes)) return comments;

  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let offset = MARKER_BYTES;
  while (offset + MARKER_BYTES + LENGTH_BYTES <= bytes.length) {
    const marker = bytes[offset + 1];
    const segmentLength = view.getUint16(offset + MARKER_BYTES);
    const end = offset + MARKER_BYTES + segmentLength;
    const isBroken =
      bytes[offset] !== MARKER_START || segmentLength < LENGTH_BYTES || end > bytes.length;
    if (isBroken || marker === START_OF_SCAN || marker === END_OF_IMAGE) break;
    if (marker === COMMENT) {
      const payload = bytes.subarray(offset + MARKER_BYTES + LENGTH_BYTES, end);
      comments.push(Array.from(payload, (byte) => String.fromCharCode(byte)).join(''));
    }
    offset = end;
  }
  return comments;
}
