import { expect, test, vi } from 'vitest';
import {
  heldPhotoPostingMemory,
  type PhotoPostingMemory,
  photoPostingMemoryNeverFailing,
} from './neverFailingPostingMemory.ts';
import {
  createPhotoPostingMemory,
  REMEMBERED_PRODUCTS_STORAGE_NAME,
} from './photoPostingMemory.ts';
import { startPhotoPostingRecording } from './photoPostingRecording.ts';
import { PhotoPostingSession } from './photoPostingSession.ts';
import { photoPostingSessionOf } from './photoPostingSessions.ts';
import {
  MAX_REMEMBERED_PRODUCT_COUNT,
  type ProductOfPhotos,
  REMEMBERING_MILLISECONDS,
  type RememberedProduct,
} from './rememberedProducts.ts';

const choices = { contentTemplateId: null, shouldGenerateWithAi: true };

/** Each letter is a photo. */
const photosOf = (photos: string, skuCode: string | null = null): ProductOfPhotos => ({
  photoIdentities: [...photos],
  skuCode,
});

const rememberedProduct: RememberedProduct = {
  ...photosOf('a'),
  creatingRequestId: '1',
  rememberedAtMilliseconds: 0,
  createdProductId: null,
  posting: null,
};

function start(memory: PhotoPostingMemory, now: number, ...productsToPost: ProductOfPhotos[]) {
  const session = new PhotoPostingSession();
  return startPhotoPostingRecording(memory, session, {
    choices,
    productsToPost,
    now: new Date(now),
  });
}

test.each<[string, ProductOfPhotos, { isSame: boolean; skuCode: string | null }]>([
  ['as they were', photosOf('abc', 'S1'), { isSame: true, skuCode: 'S1' }],
  ['in another order', photosOf('cab', 'S1'), { isSame: true, skuCode: 'S1' }],
  ['without the SKU', photosOf('abc'), { isSame: true, skuCode: 'S1' }],
  ['with another SKU', photosOf('abc', 'S2'), { isSame: false, skuCode: 'S2' }],
  ['less one photo', photosOf('ab', 'S1'), { isSame: false, skuCode: 'S1' }],
])('photos posted again %s', (_case, posted, { isSame, skuCode }) => {
  const memory = heldPhotoPostingMemory();
  const [cutOff] = start(memory, 0, photosOf('abc', 'S1'), photosOf('d')).products;
  const [again] = start(memory, 1, posted).products;
  expect(again?.creatingRequestId === cutOff?.creatingRequestId).toBe(isSame);
  expect(again).toMatchObject({ photoIdentities: posted.photoIdentities, skuCode });
  expect(memory.readProducts()).toHaveLength(isSame ? 2 : 3);
});

test('a SKU that was emptied after its posting is not sent again', () => {
  const memory = heldPhotoPostingMemory();
  const first = start(memory, 0, photosOf('a', 'S1'));
  first.finish();
  const { products } = start(memory, 1, photosOf('a'));
  expect(products).toEqual([
    {
      ...first.products[0],
      rememberedAtMilliseconds: 1,
      skuCode: null,
      posting: expect.anything(),
    },
  ]);
});

test('products are remembered for a week after their posting, and the last 400 of them', () => {
  const memory = heldPhotoPostingMemory();
  const idAt = (now: number) => {
    const recording = start(memory, now, photosOf('a'));
    recording.finish();
    return recording.products[0]?.creatingRequestId;
  };
  const firstId = idAt(0);
  expect(idAt(REMEMBERING_MILLISECONDS)).toBe(firstId);
  expect(idAt(2 * REMEMBERING_MILLISECONDS + 1)).not.toBe(firstId);

  const full = Array.from({ length: MAX_REMEMBERED_PRODUCT_COUNT }, (_, index) => ({
    ...rememberedProduct,
    creatingRequestId: `${index}`,
    photoIdentities: [`${index}`],
  }));
  memory.writeProducts(full);
  const { products } = start(memory, 0, photosOf('a'));
  expect(memory.readProducts()).toEqual([...full.slice(1), ...products]);
});

test('each step of a posting is on record until it ends', () => {
  const memory = heldPhotoPostingMemory();
  const recording = start(memory, 0, photosOf('a'), photosOf('b'));
  recording.writeProductCreated(recording.products[0]?.creatingRequestId ?? '', 7);
  recording.writeDestinationsChosen([7]);
  recording.writeAiGenerationRequested(7);
  const other = start(memory, 0, photosOf('c'));
  expect(memory.readProducts()).toMatchObject([
    {
      createdProductId: 7,
      posting: { areDestinationsChosen: true, isAiGenerationRequested: true },
    },
    {
      createdProductId: null,
      posting: { areDestinationsChosen: false, isAiGenerationRequested: false },
    },
    { posting: {} },
  ]);
  recording.finish();
  expect(memory.readProducts()).toMatchObject([
    { posting: null },
    { posting: null },
    { posting: {} },
  ]);
  other.finish();
});

test('a full storage stops no posting: what was written last is read, until a write succeeds', () => {
  const failures: string[] = [];
  let isFull = true;
  const stored = heldPhotoPostingMemory();
  const neverFailing = photoPostingMemoryNeverFailing(
    {
      ...stored,
      writeProducts: (products) => {
        if (isFull) throw new Error('full');
        stored.writeProducts(products);
      },
    },
    (operationName, errorNumber) => failures.push(`${operationName} ${errorNumber}`),
    heldPhotoPostingMemory(),
  );
  neverFailing.writeProducts([rememberedProduct]);
  expect(neverFailing.readProducts()).toEqual([rememberedProduct]);
  isFull = false;
  neverFailing.writeProducts([rememberedProduct]);
  stored.writeProducts([]);
  expect(neverFailing.readProducts()).toEqual([]);
  expect(failures).toEqual(['writeProducts E-SCREEN-611']);
});

function storedMemory(stored: Readonly<Record<string, unknown>>) {
  const texts = new Map(
    Object.entries(stored).map(([name, value]) => [name, JSON.stringify(value)] as const),
  );
  const memory = createPhotoPostingMemory({
    getItem: (name) => texts.get(name) ?? null,
    setItem: (name, text) => texts.set(name, text),
    removeItem: (name) => texts.delete(name),
  });
  return { memory, storedNames: () => [...texts.keys()] };
}

test('stored entries of another shape are left out, and further fields stay', () => {
  const written = { ...rememberedProduct, later: 1 };
  for (const [stored, read] of [
    [[written, { ...written, photoIdentities: 'a' }, null], [written]],
    [{}, []],
    [null, []],
  ]) {
    const { memory } = storedMemory({ [REMEMBERED_PRODUCTS_STORAGE_NAME]: stored });
    expect(memory.readProducts()).toEqual(read);
  }
});

test('what an earlier version has stored is read, also once a seller has gone back to it', () => {
  const creation = {
    creatingRequestId: 'sent',
    rememberedAtMilliseconds: 5,
    createdProductId: 7,
    photoIdentities: ['a'],
    productToCreate: { skuCode: 'S1' },
  };
  const progress = { areDestinationsChosen: true, isAiGenerationRequested: false };
  const kept = {
    ...photosOf('k', null),
    creatingRequestId: 'kept',
    rememberedAtMilliseconds: 4,
    createdProductId: 6,
    posting: null,
  };
  const { memory, storedNames } = storedMemory({
    [REMEMBERED_PRODUCTS_STORAGE_NAME]: [kept],
    'selvio.photoPosting.unansweredCreations.v1': [
      creation,
      { ...creation, creatingRequestId: 'done', photoIdentities: ['z'] },
    ],
    'selvio.photoPosting.startedPostings.v1': [
      {
        ...choices,
        postingId: 'cut off',
        wasInterruptionTold: false,
        products: [
          { ...photosOf('a', 'S1'), ...progress, createdProductId: 7 },
          { ...photosOf('b', 'S2'), ...progress, createdProductId: null },
        ],
      },
    ],
  });
  const posting = { postingId: 'cut off', ...progress };
  expect(memory.readProducts()).toMatchObject([
    kept,
    { creatingRequestId: 'done', createdProductId: 7, posting: null },
    { creatingRequestId: 'sent', createdProductId: 7, skuCode: 'S1', posting },
    { createdProductId: null, skuCode: 'S2', posting },
  ]);
  memory.writeProducts(memory.readProducts());
  expect(storedNames()).toEqual([REMEMBERED_PRODUCTS_STORAGE_NAME]);
});

test('the host process hears when photos are being posted, and again when it missed it', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard: boolean[] = [];
  let isDeaf = true;
  const host = {
    photoPostingProgressSending: {
      sendPhotoPostingProgress: (isInProgress: boolean) => {
        if (isDeaf) throw new Error('deaf');
        heard.push(isInProgress);
      },
    },
  };
  const session = photoPostingSessionOf(host);
  expect(photoPostingSessionOf(host)).toBe(session);
  session.startPosting('1');
  isDeaf = false;
  session.startPosting('2');
  session.finishPosting('1');
  session.finishPosting('2');
  expect(heard).toEqual([true, false]);
});
