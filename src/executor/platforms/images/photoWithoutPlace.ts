import { joinedBytesOf } from '#executor/platformSessions/requests/joinedBytes.ts';
import { bytesOfText, textOfBytes } from './byteTexts.ts';
import { exifOfOrientation, orientationOfExif } from './exifOrientation.ts';
import { JpegMarker, jpegSegmentOf, jpegSegmentsOf, MARKER_BYTES } from './jpegSegments.ts';
import { pngChunkOf, pngChunksOf, pngOfChunks } from './pngChunks.ts';

/**
 * The same picture without what cameras and programs write beside it: where and when it was taken, with
 * what, and further pictures or films behind it. It reads JPEGs, PNGs and WebPs; other files stay as they are.
 */
export function photoWithoutPlace(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  if (textOfBytes(bytes.subarray(8, 12)) === 'WEBP') return webpWithoutPlace(bytes);
  const chunks = pngChunksOf(bytes);
  if (!chunks) return jpegWithoutPlace(bytes);
  return pngOfChunks(
    chunks.flatMap(({ bytes: chunk, content, name }) => {
      if (name === 'eXIf') return orientationAlone(content, (exif) => pngChunkOf(name, exif));
      return /^(iTXt|tEXt|zTXt)$/.test(name) ? [] : [chunk];
    }),
  );
}

const EXIF_START = 'Exif\0\0';
const COLOURS_START = 'ICC_PROFILE\0';

function jpegWithoutPlace(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const kept: Uint8Array[] = [bytes.subarray(0, MARKER_BYTES)];
  let start = MARKER_BYTES;
  let isWhole = false;
  for (const { content, end, marker } of jpegSegmentsOf(bytes)) {
    if (isOfPicture(marker, content)) kept.push(bytes.subarray(start, end));
    if (marker === JpegMarker.APPLICATION_1 && isStartedBy(content, EXIF_START)) {
      const exif = content.subarray(EXIF_START.length);
      kept.push(...orientationAlone(exif, jpegSegmentOfExif));
    }
    isWhole = marker === JpegMarker.END_OF_IMAGE;
    start = end;
  }
  if (!isWhole) kept.push(bytes.subarray(start));
  return joinedBytesOf(kept);
}

/** Programs use the application segments as they like. Two of them say what the colours mean. */
function isOfPicture(marker: number, content: Uint8Array): boolean {
  if (marker < JpegMarker.APPLICATION_1 || marker > JpegMarker.APPLICATION_15) return true;
  return (
    marker === JpegMarker.APPLICATION_14 ||
    (marker === JpegMarker.APPLICATION_2 && isStartedBy(content, COLOURS_START))
  );
}

function isStartedBy(content: Uint8Array, text: string): boolean {
  return textOfBytes(content.subarray(0, text.length)) === text;
}

function jpegSegmentOfExif(exif: Uint8Array): Uint8Array {
  return jpegSegmentOf(JpegMarker.APPLICATION_1, joinedBytesOf([bytesOfText(EXIF_START), exif]));
}

/** Without its orientation, a photo that was taken upright would lie on its side. */
function orientationAlone(
  exif: Uint8Array,
  write: (exif: Uint8Array) => Uint8Array,
): readonly Uint8Array[] {
  const orientation = orientationOfExif(exif);
  return orientation === null ? [] : [write(exifOfOrientation(orientation))];
}

/** Where the first chunk begins, behind "RIFF", the file's length and "WEBP". */
const WEBP_HEAD_BYTES = 12;
const WEBP_CHUNK_HEAD_BYTES = 8;
/** The bits that announce Exif and XMP, in the first byte of the chunk that lists the others. */
const WEBP_TEXT_MARKS = 0x0c;

function webpWithoutPlace(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const kept = [bytes.subarray(0, WEBP_HEAD_BYTES)];
  let start = WEBP_HEAD_BYTES;
  while (start + WEBP_CHUNK_HEAD_BYTES <= bytes.length) {
    const name = textOfBytes(bytes.subarray(start, start + 4));
    const length = view.getUint32(start + 4, true);
    const end = start + WEBP_CHUNK_HEAD_BYTES + length + (length % 2);
    const chunk = bytes.slice(start, end);
    if (name === 'VP8X')
      chunk[WEBP_CHUNK_HEAD_BYTES] = (chunk[WEBP_CHUNK_HEAD_BYTES] ?? 0) & ~WEBP_TEXT_MARKS;
    if (!/^(EXIF|XMP )$/.test(name)) kept.push(chunk);
    start = end;
  }
  const file = joinedBytesOf(kept);
  new DataView(file.buffer).setUint32(4, file.length - 8, true);
  return file;
}
