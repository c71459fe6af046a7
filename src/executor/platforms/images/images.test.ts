import { expect, test } from 'vitest';
import { CanvasWhiteSquareDrawer, type WhiteSquareCanvas } from './canvasWhiteSquareDrawer.ts';
import { type ImageSize, makeImageToSend } from './imageToSend.ts';
import { jpegWithComment, readJpegComments } from './jpegComments.ts';
import { isJpeg, JpegMarker, jpegSegmentOf } from './jpegSegments.ts';
import { photoWithoutPlace } from './photoWithoutPlace.ts';
import { pngChunkOf } from './pngChunks.ts';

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

const exif = (...tiff: number[]) =>
  jpegSegmentOf(JpegMarker.APPLICATION_1, new Uint8Array([...text('Exif\0\0'), ...tiff]));
const text = (characters: string) => new TextEncoder().encode(characters);
const COLOURS = jpegSegmentOf(JpegMarker.APPLICATION_2, text('ICC_PROFILE\0\x01\x01...'));
const SCANS = [0xff, 0xda, 0, 3, 9, 1, 0xff, 0, 2, 0xff, 0xd3, 4, 0xff, 0xda, 0, 2, 5];
const END = [0xff, 0xd9];
// As phones write it: little-endian, the orientation beside the place (0x8825).
const TURNED = [
  ...[0x49, 0x49, 0x2a, 0, 8, 0, 0, 0, 2, 0],
  ...[0x12, 0x01, 3, 0, 1, 0, 0, 0, 6, 0, 0, 0],
  ...[0x25, 0x88, 4, 0, 1, 0, 0, 0, 99, 0, 0, 0],
  ...[0, 0, 0, 0, ...text('35°39')],
];
const TURNED_ALONE = [
  ...[0x4d, 0x4d, 0, 0x2a, 0, 0, 0, 8, 0, 1],
  ...[0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0],
];

const chunk = (name: string, content: number[]) => [...pngChunkOf(name, new Uint8Array(content))];
const png = (...chunks: number[][]) => [0x89, ...text('PNG\r\n\x1a\n'), ...chunks.flat()];
const CHUNK_OF_START = chunk('IHDR', [1, 2, 3]);
/** As every PNG ends. */
const CHUNK_OF_END = [0, 0, 0, 0, ...text('IEND'), 0xae, 0x42, 0x60, 0x82];

test('a PNG chunk gets its check sum', () => {
  expect(chunk('IEND', [])).toEqual(CHUNK_OF_END);
});

test.each([
  [
    'a photo of a phone with a film behind it',
    [...START, ...exif(...TURNED), ...COLOURS, ...SCANS, ...END, ...text('film 35°39')],
    [...START, ...exif(...TURNED_ALONE), ...COLOURS, ...SCANS, ...END],
  ],
  [
    'an upright one whose end is missing',
    [...START, ...OTHER_SEGMENT, ...exif(...text('MM')), ...SCANS],
    [...START, ...OTHER_SEGMENT, ...SCANS],
  ],
  [
    'one with filling before the place',
    [...START, 0xff, 0xff, ...exif(...text('MM 35°39')), ...SCANS, ...END],
    [...START, ...SCANS, ...END],
  ],
  [
    'a PNG',
    png(CHUNK_OF_START, chunk('eXIf', TURNED), chunk('tEXt', [...text('35°39')]), CHUNK_OF_END),
    png(CHUNK_OF_START, chunk('eXIf', TURNED_ALONE), CHUNK_OF_END),
  ],
  ['another file', [...text('GIF 35')], [...text('GIF 35')]],
])('%s keeps its picture and loses the place', (_, bytes, sent) => {
  expect([...photoWithoutPlace(new Uint8Array(bytes))]).toEqual(sent);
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
