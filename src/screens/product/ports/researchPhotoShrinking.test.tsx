import { expect, test, vi } from 'vitest';
import { createCanvasResearchPhotoShrinking } from './researchPhotoShrinking.ts';

const { shrinkPhotoToJpeg } = createCanvasResearchPhotoShrinking();

test('a large photo is sent small, and what is transparent turns white', async () => {
  const canvas = new OffscreenCanvas(800, 600);
  canvas.getContext('2d');
  const transparentPhoto = await canvas.convertToBlob();
  const jpeg = await shrinkPhotoToJpeg(transparentPhoto, 400);
  const sent = await createImageBitmap(
    await (await fetch(`data:image/jpeg;base64,${jpeg}`)).blob(),
  );
  expect([sent.width, sent.height]).toEqual([400, 300]);
  const drawing = new OffscreenCanvas(1, 1).getContext('2d');
  drawing?.drawImage(sent, 0, 0);
  expect(drawing?.getImageData(0, 0, 1, 1).data).toEqual(
    new Uint8ClampedArray([255, 255, 255, 255]),
  );
});

test('a file that is no photo gives none', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(await shrinkPhotoToJpeg(new Blob(['text']), 400)).toBeNull();
});
