import { expect, test } from 'vitest';
import { CanvasWhiteSquareDrawer, type WhiteSquareCanvas } from './canvasWhiteSquareDrawer.ts';
import { type ImageSize, makeImageToSend } from './imageToSend.ts';
import { isJpeg, jpegWithComment, readJpegComments } from './jpegComments.ts';

const IMAGE = { fileBytes: new Uint8Array([1]), contentType: 'image/png' };

test.each([
  [{ width: 400, height: 300 }, 1080, 'white 0,0 1080x1080, image 0,135 1080x810'],
  [{ width: 3, height: 4000 }, 1000, 'white 0,0 1000x1000, image 499,0 1x1000'],
])('a photo of %j is drawn whole in the middle of a white square', async (size, side, drawn) => {
  const steps: string[] = [];
  const image = await makeImageToSend(IMAGE, side, drawerOf(size, steps));
  expect(steps.join(', ')).toBe(drawn);
  expect(image).toEqual({ fileBytes: new Uint8Array([92]), contentType: 'image/jpeg' });
});

test('a photo is left as it is without a side, and refused by sizes that are none', async () => {
  const drawer = drawerOf({ width: 0, height: 10 }, []);
  expect(await makeImageToSend(IMAGE, null, drawer)).toBe(IMAGE);
  await expect(makeImageToSend(IMAGE, 100, drawer)).rejects.toThrow('E-IMAGE-001');
  await expect(makeImageToSend(IMAGE, 99.5, drawer)).rejects.toThrow('E-IMAGE-002');
  const withoutCanvas = new CanvasWhiteSquareDrawer({
    decodeImage: async () => ({ width: 1, height: 1 }),
    createWhiteSquareCanvas: () => null,
  });
  await expect(makeImageToSend(IMAGE, 100, withoutCanvas)).rejects.toThrow('E-IMAGE-004');
});

const START = [0xff, 0xd8];
const OTHER_SEGMENT = [0xff, 0xe0, 0, 3, 7];
const PICTURE = [0xff, 0xda, 0, 2, 0xff, 0xfe, 0, 3, 0x78];

test('a comment goes in right after the start and is found again, in file order', () => {
  const image = new Uint8Array([
    ...START,
    ...OTHER_SEGMENT,
    0xff,
    0xfe,
    0,
    4,
    0x61,
    0xe9,
    ...PICTURE,
  ]);
  const marked = jpegWithComment(image, '12-ab');
  expect([...marked.subarray(0, 11)]).toEqual([...START, 0xff, 0xfe, 0, 7, 49, 50, 45, 97, 98]);
  expect(marked.subarray(11)).toEqual(image.subarray(2));
  expect(readJpegComments(marked)).toEqual(['12-ab', 'aé']);
});

test.each([
  ['no JPEG', [0x89, 0x50, 0xff, 0xfe, 0, 3, 0x61]],
  ['a segment past the end', [...START, 0xff, 0xfe, 0, 9, 0x61]],
  ['a segment shorter than its length', [...START, 0xff, 0xfe, 0, 1, 0x61]],
  ['no marker', [...START, 0, 0xfe, 0, 3, 0x61]],
  ['a cut header', [...START, 0xff, 0xfe, 0]],
])('%s has no comments', (_, bytes) => {
  expect(readJpegComments(new Uint8Array(bytes))).toEqual([]);
});

test('only a JPEG takes a comment, and only a short plain one', () => {
  const jpeg = new Uint8Array(START);
  expect(isJpeg(jpeg)).toBe(true);
  expect(() => jpegWithComment(IMAGE.fileBytes, 'a')).toThrow('E-ADAPTER-331');
  for (const comment of ['', 'x'.repeat(65), '売', 'a\n']) {
    expect(() => jpegWithComment(jpeg, comment)).toThrow('E-ADAPTER-332');
  }
});

function drawerOf(size: ImageSize, steps: string[]): CanvasWhiteSquareDrawer<ImageSize> {
  const canvas: WhiteSquareCanvas<ImageSize> = {
    fillWhite: ({ left, top, width, height }) => {
      steps.push(`white ${left},${top} ${width}x${height}`);
    },
    drawImage: (_, { left, top, width, height }) => {
      steps.push(`image ${left},${top} ${width}x${height}`);
    },
    encodeJpeg: async (quality) => new Uint8Array([quality * 100]),
  };
  return new CanvasWhiteSquareDrawer({
    decodeImage: async () => size,
    createWhiteSquareCanvas: () => canvas,
  });
}
