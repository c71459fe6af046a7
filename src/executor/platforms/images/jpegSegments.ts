const MARKER_START = 0xff;
const START_OF_IMAGE = 0xd8;
const FIRST_RESTART = 0xd0;
const LAST_RESTART = 0xd7;
export const MARKER_BYTES = 2;
/** Counted in a segment's own length. */
export const LENGTH_BYTES = 2;

export enum JpegMarker {
  END_OF_IMAGE = 0xd9,
  START_OF_SCAN = 0xda,
  APPLICATION_0 = 0xe0,
  APPLICATION_1 = 0xe1,
  APPLICATION_2 = 0xe2,
  APPLICATION_14 = 0xee,
  APPLICATION_15 = 0xef,
  COMMENT = 0xfe,
}

type JpegSegment = {
  readonly marker: number;
  readonly content: Uint8Array;
  /** Where the next segment begins; after a scan, that is behind the picture's data. */
  readonly end: number;
};

export function isJpeg(bytes: Uint8Array): boolean {
  return bytes[0] === MARKER_START && bytes[1] === START_OF_IMAGE;
}

export function jpegSegmentOf(marker: JpegMarker, content: Uint8Array): Uint8Array {
  const length = content.length + LENGTH_BYTES;
  return new Uint8Array([MARKER_START, marker, length >> 8, length & 0xff, ...content]);
}

/** Up to the end of the image, or to where it is broken. */
export function* jpegSegmentsOf(bytes: Uint8Array): Generator<JpegSegment> {
  if (!isJpeg(bytes)) return;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let start = MARKER_BYTES;
  while (bytes[start] === MARKER_START) {
    // A marker's first byte may be repeated.
    while (bytes[start + 1] === MARKER_START) start += 1;
    const marker = bytes[start + 1] ?? 0;
    const contentStart = start + MARKER_BYTES + LENGTH_BYTES;
    if (marker === JpegMarker.END_OF_IMAGE) {
      yield { marker, content: new Uint8Array(), end: start + MARKER_BYTES };
      return;
    }
    if (contentStart > bytes.length) return;
    const contentEnd = start + MARKER_BYTES + view.getUint16(start + MARKER_BYTES);
    if (contentEnd < contentStart || contentEnd > bytes.length) return;
    const isScan = marker === JpegMarker.START_OF_SCAN;
    const end = isScan ? endOfPictureData(bytes, contentEnd) : contentEnd;
    yield { marker, content: bytes.subarray(contentStart, contentEnd), end };
    start = end;
  }
}

function endOfPictureData(bytes: Uint8Array, start: number): number {
  let end = bytes.indexOf(MARKER_START, start);
  while (end >= 0 && isWithinPictureData(bytes[end + 1] ?? 0)) {
    end = bytes.indexOf(MARKER_START, end + 1);
  }
  return end < 0 ? bytes.length : end;
}

/** A 0 says that the byte before it was no marker. */
function isWithinPictureData(marker: number): boolean {
  return (
    marker === 0 || marker === MARKER_START || (marker >= FIRST_RESTART && marker <= LAST_RESTART)
  );
}
