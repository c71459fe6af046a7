import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SAMPLE_PHOTOS, UNREADABLE_SAMPLE_PHOTO } from '#screens/kit/samples/samplePhotos.ts';
import { type SignedPhoto, useSignedPhoto } from './useSignedPhoto.ts';

const shownAddresses = new Map<string, string>();

function Photo({ photo }: { readonly photo: SignedPhoto }) {
  const { address, tellUnreadable } = useSignedPhoto(photo, shownAddresses);
  return address === null ? '画像なし' : <img src={address} alt="写真" onError={tellUnreadable} />;
}

const read = (signedUrl: string) => <Photo photo={{ path: 'photos/1', signedUrl }} />;

test('a photo keeps its address on every return, until it has expired', async () => {
  const { coat, mug, shoes } = SAMPLE_PHOTOS;
  const photo = page.getByRole('img', { name: '写真' });
  const drawAnew = draw(read(coat));
  drawAnew(<p>another screen</p>);
  drawAnew(read(mug));
  await expect.element(photo).toHaveAttribute('src', coat);

  shownAddresses.set('photos/1', UNREADABLE_SAMPLE_PHOTO);
  drawAnew(read(shoes));
  await expect.element(photo).toHaveAttribute('src', shoes);
});

test('a photo that can’t be loaded is tried again after the next reading', async () => {
  shownAddresses.clear();
  const drawAnew = draw(read(UNREADABLE_SAMPLE_PHOTO));
  await expect.element(page.getByText('画像なし')).toBeVisible();
  drawAnew(read(SAMPLE_PHOTOS.coat));
  await expect
    .element(page.getByRole('img', { name: '写真' }))
    .toHaveAttribute('src', SAMPLE_PHOTOS.coat);
});
