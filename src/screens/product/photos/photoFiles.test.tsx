import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { RED_HEIC_PHOTO } from '#renderer/testing/redHeicPhoto.ts';
import { PhotoMemoryReader, readPhotosIntoMemory } from './photoMemoryReading.ts';
import { PhotoPreviewState, usePhotoPreviews } from './usePhotoPreviews.ts';

const photo = (name: string, content = name) => new File([content], name);

test('empty files are unreadable, and the others keep their order', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const read = await readPhotosIntoMemory([photo('b'), photo('empty', ''), photo('a')]);
  expect(read.photosInMemory.map(({ name }) => name)).toEqual(['b', 'a']);
  expect(read.unreadablePhotoNames).toEqual(['empty']);
});

test('a photo that is neither JPEG nor PNG is drawn anew, without what its camera wrote', async () => {
  const canvas = new OffscreenCanvas(30, 20);
  canvas.getContext('2d')?.fillRect(0, 0, 30, 20);
  const files = await Promise.all(
    ['image/png', 'image/webp'].map(async (type) => {
      const picture = await canvas.convertToBlob({ type });
      return new File([picture, '35.6586N'], 'sea.side', { type });
    }),
  );
  const { photosInMemory } = await readPhotosIntoMemory(files);
  expect(photosInMemory.map(({ name, type }) => [name, type])).toEqual([
    ['sea.side', 'image/png'],
    ['sea.jpg', 'image/jpeg'],
  ]);
  const [, drawn = photo('none')] = photosInMemory;
  expect(await drawn.text()).not.toContain('35.6586N');
  expect(await createImageBitmap(drawn)).toMatchObject({ width: 30, height: 20 });
});

test('a large photo from a camera goes as it is', async () => {
  const canvas = new OffscreenCanvas(3000, 1500);
  canvas.getContext('2d')?.fillRect(0, 0, 3000, 1500);
  const large = await canvas.convertToBlob({ type: 'image/jpeg' });
  const { photosInMemory } = await readPhotosIntoMemory([new File([large], 'IMG_1.JPG')]);
  const [sent = photo('none')] = photosInMemory;
  expect([sent.name, await sent.bytes()]).toEqual(['IMG_1.JPG', await large.bytes()]);
});

test('a photo that was taken out is not read on', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  const readIdentities: string[] = [];
  const reader = new PhotoMemoryReader({
    whenRead: (photoIdentity) => {
      readIdentities.push(photoIdentity);
      if (photoIdentity === '4') resolve();
    },
    whenUnreadable: () => {},
  });
  reader.readOneByOne(
    ['1', '2', '3', '4'].map((photoIdentity) => ({ photoIdentity, photo: photo(photoIdentity) })),
  );
  reader.keepOnly(new Set(['2', '4']));
  await promise;
  expect(readIdentities).toEqual(['2', '4']);
});

function Previews({ photos }: { readonly photos: ReadonlyMap<string, File> }) {
  const previews = usePhotoPreviews(photos);
  return [...previews].map(([name, { previewState, previewUrl }]) =>
    previewState === PhotoPreviewState.READY ? (
      <img key={name} src={previewUrl} alt={name} />
    ) : (
      <p key={name}>{`${name} ${previewState}`}</p>
    ),
  );
}

test('a HEIC photo is shown, and those that can’t be decoded say so', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const drawAnew = draw(
    <Previews
      photos={
        new Map([
          ['red', new File([RED_HEIC_PHOTO], 'red.HEIC')],
          ['broken', photo('broken.heic')],
          ['damaged', photo('damaged.jpg')],
        ])
      }
    />,
  );
  const picture = page.getByRole('img', { name: 'red' });
  await expect.element(page.getByText('broken FAILED')).toBeVisible();
  await expect.element(page.getByText('damaged FAILED')).toBeVisible();
  await expect.element(picture).toHaveProperty('naturalWidth', 64);
  drawAnew(<Previews photos={new Map()} />);
  await expect.element(picture).not.toBeInTheDocument();
});
