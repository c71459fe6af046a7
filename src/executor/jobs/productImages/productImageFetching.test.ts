import { setImmediate as pendingSteps } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { ProductImageFetching } from './productImageFetching.ts';

type ImageReading = Awaited<
  ReturnType<ConstructorParameters<typeof ProductImageFetching>[0]['imageBytes']['readImageBytes']>
>;

/** Holds every reading back until the test answers it. */
function openFetching(listedPaths: readonly string[]) {
  const askedUrls: string[] = [];
  const readings = new Map<string, (reading: ImageReading) => void>();
  const imageUrls = listedPaths.map((imagePath) => ({
    imagePath,
    signedUrl: `signed:${imagePath}`,
  }));
  const fetching = new ProductImageFetching({
    productImageUrls: { readProductImageUrls: async () => ({ isRead: true, imageUrls }) },
    imageBytes: {
      readImageBytes: (url) => {
        askedUrls.push(url);
        return new Promise((resolve) => readings.set(url, resolve));
      },
    },
  });
  const answer = async (path: string, isRead = true) => {
    const url = `signed:${path}`;
    readings.get(url)?.(
      isRead
        ? { isRead, fileBytes: new TextEncoder().encode(url), contentType: 'image/jpeg' }
        : { isRead },
    );
    await pendingSteps();
  };
  return { answer, askedUrls, fetching };
}

const paths = ['p/a.jpg', 'p/b.jpg', 'p/c.jpg', 'p/d.jpg', 'p/e.jpg', 'f.jpg'];

test('images keep their order, whichever comes first, four at a time', async () => {
  const { answer, askedUrls, fetching } = openFetching(paths.toReversed());
  const fetched = fetching.fetchImagesOfPaths({ productId: '7', imagePaths: paths });
  await pendingSteps();
  expect(askedUrls).toHaveLength(4);
  await answer('p/d.jpg');
  expect(askedUrls).toHaveLength(5);
  for (const path of ['p/e.jpg', 'f.jpg', 'p/c.jpg', 'p/b.jpg', 'p/a.jpg']) await answer(path);

  const images = await fetched;
  if (!images.isFetched) throw new Error('not fetched');
  expect(
    images.imagesToSend.map(({ displayOrder, fileBytes, fileName }) => [
      displayOrder,
      fileName,
      new TextDecoder().decode(fileBytes),
    ]),
  ).toEqual(paths.map((path, order) => [order, path.replace('p/', ''), `signed:${path}`]));
});

test('one missing image is no image, and nothing more is read', async () => {
  const { answer, askedUrls, fetching } = openFetching(paths);
  const fetched = fetching.fetchImagesOfPaths({ productId: '7', imagePaths: paths });
  await pendingSteps();
  await answer('p/c.jpg', false);
  for (const path of ['p/a.jpg', 'p/b.jpg', 'p/d.jpg']) await answer(path);
  expect(await fetched).toEqual({ isFetched: false });
  expect(askedUrls).toHaveLength(4);

  const unlisted = openFetching(paths);
  const imagePaths = [...paths, 'deleted.jpg'];
  expect(await unlisted.fetching.fetchImagesOfPaths({ productId: '7', imagePaths })).toEqual({
    isFetched: false,
  });
  expect(unlisted.askedUrls).toHaveLength(0);
});
