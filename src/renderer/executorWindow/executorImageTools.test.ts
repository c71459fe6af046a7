import { expect, test } from 'vitest';
import { JpegMarker, jpegSegmentOf } from '#executor/platforms/images/jpegSegments.ts';
import { imageBytesReaderOf } from './executorImageTools.ts';

test('a photo is read without the place where it was taken', async () => {
  const place = jpegSegmentOf(JpegMarker.APPLICATION_1, new TextEncoder().encode('35°39'));
  const data = Buffer.from([0xff, 0xd8, ...place, 0xff, 0xd9]).toString('base64');
  const reader = imageBytesReaderOf({
    fetchImageBuffer: async () => ({ data, contentType: 'image/jpeg' }),
  });
  expect(await reader.readImageBytes('https://example.com/1.jpg')).toEqual({
    isRead: true,
    fileBytes: new Uint8Array([0xff, 0xd8, 0xff, 0xd9]),
    contentType: 'image/jpeg',
  });
});
