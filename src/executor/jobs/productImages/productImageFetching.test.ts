import { expect, test } from 'vitest';
import { ProductImageFetching } from './productImageFetching.ts';

/** Holds every reading back until the test answers it. */
function openFetching(listedPaths: readonly string[]) {
  const readings = new Map<string, (isRead: boolean) => void>();
  const fetching = new ProductImageFetching({
    productImageUrls: {
      readProductImageUrls: async () => ({
        isRead: true,
        imageUrls: listedPaths.map((imagePath) => ({
          productImageId: '1',
          imagePath,
          signedUrl: `signed:${imagePath}`,
        })),
      }),
    },
    imageBytes: {
      readImageBytes: (url) =>
        new Promise((resolve) => {
          readings.set(url, (isRead) =>
            resolve(
              isRead
                ? { isRead, fileBytes: new TextEncoder().encode(url), contentType: 'image/jpeg' }
                : { isRead },
            ),
          );
        }),
    },
  });
  const answer = async (path: string, isRead = true) => {
    await expect.poll(() => readings.has(`signed:${path}`)).toBe(true);
    readings.get(`signed:${path}`)?.(isRead);
  };
  return { answer, fetching, readings };
}

const paths = ['p/a.jpg', 'p/b.jpg', 'p/c.jpg', 'p/d.jpg', 'p/e.jpg', 'f.jpg'];

test('images keep their order, whichever comes first, four at a time', async () => {
  const { answer, fetching, readings } = openFetching(paths.toReversed());
  const fetched = fetching.fetchImagesOfPaths({ productId: '7', imagePaths: paths });
  await answer('p/d.jpg');
  await answer('p/e.jpg');
  expect(readings.size).toBe(5);
  for (const path of ['f.jpg', 'p/c.jpg', 'p/b.jpg', 'p/a.jpg']) await answer(path);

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
  const { answer, fetching, readings } = openFetching(paths);
  const fetched = fetching.fetchImagesOfPaths({ productId: '7', imagePaths: paths });
  await answer('p/c.jpg', false);
  for (const path of ['p/a.jpg', 'p/b.jpg', 'p/d.jpg']) await answer(path);
  expect(await fetched).toEqual({ isFetched: false });
  expect(readings.size).toBe(4);

  const unlisted = openFetching(paths);
  const imagePaths = [...paths, 'deleted.jpg'];
  expect(await unlisted.fetching.fetchImagesOfPaths({ productId: '7', imagePaths })).toEqual({
    isFetched: false,
  });
  expect(unlisted.readings.size).toBe(0);
});
