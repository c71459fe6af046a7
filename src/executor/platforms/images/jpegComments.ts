import { ImageMarkErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { joinedBytesOf } from '#executor/platformSessions/requests/joinedBytes.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { bytesOfText, textOfBytes } from './byteTexts.ts';
import { isJpeg, JpegMarker, jpegSegmentOf, jpegSegmentsOf, MARKER_BYTES } from './jpegSegments.ts';

/** The same image with the comment as its first segment. */
export function jpegWithComment(bytes: Uint8Array, comment: string): Uint8Array<ArrayBuffer> {
  if (!isJpeg(bytes)) throw new CallerMistakeError(ImageMarkErrorNumber.IMAGE_TO_MARK_NOT_JPEG);
  if (!/^[\x20-\x7e]{1,64}$/.test(comment)) {
    throw new CallerMistakeError(ImageMarkErrorNumber.IMAGE_MARK_NOT_SHORT_ASCII, { comment });
  }
  const segment = jpegSegmentOf(JpegMarker.COMMENT, bytesOfText(comment));
  return joinedBytesOf([bytes.subarray(0, MARKER_BYTES), segment, bytes.subarray(MARKER_BYTES)]);
}

/** The comments before the picture itself, one character a byte. */
export function readJpegComments(bytes: Uint8Array): readonly string[] {
  const comments: string[] = [];
  for (const { content, marker } of jpegSegmentsOf(bytes)) {
    if (marker === JpegMarker.START_OF_SCAN) break;
    if (marker === JpegMarker.COMMENT) {
      comments.push(textOfBytes(content));
    }
  }
  return comments;
}
