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
