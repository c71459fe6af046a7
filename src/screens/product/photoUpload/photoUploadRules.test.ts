import { expect, test } from 'vitest';
import { AiGenerationState } from '#screens/catalogue/product/listingStateEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { postingOf } from '../photoPosting/rememberedProducts.ts';
import {
  type CreatedProduct,
  CreatedProductReadingStage,
  createdProductSummaryOf,
  productReadingRequestsOf,
  readingAfterAnswerOf,
} from './createdProductReadings.ts';
import { creationMethodSummaryOf } from './creationMethodSummary.ts';
import {
  AiGenerationResumption,
  aiGenerationResumptionOf,
  noticesOfInterruptedPhotoPostings,
} from './interruptedPostings.ts';
import { checkPhotoBatch, settlePhotoBatchPosting, skuTextsAfterPhotoMove } from './photoBatch.ts';
import {
  divideIntoProducts,
  linePhotosUp,
  lineupOfProducts,
  MAX_LINED_UP_PHOTO_COUNT,
  movePhoto,
  type PhotoLineup,
  removePhoto,
  toggleProductDivider,
} from './photoLineup.ts';
import { PhotoUploadBandShape, photoUploadBandOf } from './photoUploadBand.ts';
import { PhotoUploadScene, photoUploadSceneOf, selectedPhotoOf } from './photoUploadScene.ts';

/** Products are divided by "|", and each letter is a photo. */
const lineupOf = (text: string) => lineupOfProducts(text.split('|').map((photos) => [...photos]));
const textOf = (lineup: PhotoLineup) =>
  divideIntoProducts(lineup)
    .map((photos) => photos.join(''))
    .join('|');

test.each([
  ['a divider after b', 'abc', (lineup: PhotoLineup) => toggleProductDivider(lineup, 'b'), 'ab|c'],
  ['the divider taken away', 'ab|c', (lineup) => toggleProductDivider(lineup, 'b'), 'abc'],
  ['none after the last photo', 'abc', (lineup) => toggleProductDivider(lineup, 'c'), 'abc'],
  ['a product without photos is gone', 'a|b|c', (lineup) => removePhoto(lineup, 'b'), 'a|c'],
  ['moved forward', 'abc|d', (lineup) => movePhoto(lineup, 'a', 'c'), 'bca|d'],
  ['moved back over a divider', 'ab|cd', (lineup) => movePhoto(lineup, 'd', 'a'), 'dab|c'],
  [
    'the only photo moved into another product',
    'ab|c',
    (lineup) => movePhoto(lineup, 'c', 'a'),
    'cab',
  ],
])('lineup: %s', (_case, before, change, after) => {
  expect(textOf(change(lineupOf(before)))).toBe(after);
});

test.each([
  ['another photo comes first', 'abc|d', 'c', 'cab|d', { c: 'S-1', d: 'S-2' }],
  ['the first one is taken out', 'abc|d', 'a', 'bc|d', { b: 'S-1', d: 'S-2' }],
  ['the first one joins the next product', 'ab|d', 'a', 'b|da', { b: 'S-1', d: 'S-2' }],
  ['the first one comes first elsewhere', 'd|ab', 'a', 'ad|b', { a: 'S-2', b: 'S-1' }],
  ['the whole product joins another', 'ef|a', 'a', 'aef', { a: 'S-1', d: 'S-2' }],
])('a SKU stays with its product: %s', (_case, before, moved, after, expected) => {
  const skuTexts = { a: 'S-1', d: 'S-2' };
  const lineups = [lineupOf(before), lineupOf(after)] as const;
  expect(skuTextsAfterPhotoMove(skuTexts, ...lineups, moved)).toEqual(expected);
});

test('photos are lined up once, and 200 of them', () => {
  const twice = linePhotosUp(lineupOf('a'), ['a', 'b', 'b']);
  expect(textOf(twice.photoLineup)).toBe('ab');
  expect(twice.problems.map(({ messageValues }) => messageValues)).toEqual([{ duplicateCount: 2 }]);

  const many = Array.from({ length: MAX_LINED_UP_PHOTO_COUNT - 1 }, (_, index) => `${index}`);
  const full = linePhotosUp(lineupOfProducts([many]), ['v', 'w', 'x', 'y', 'z']);
  expect(full.photoLineup).toHaveLength(MAX_LINED_UP_PHOTO_COUNT);
  expect(full.problems).toMatchObject([{ messageValues: { overflowCount: 4 } }]);
  // Photos that are there already need no room.
  expect(linePhotosUp(full.photoLineup, ['v']).problems).toHaveLength(1);
});

test('a batch is ready when each product has 20 photos at most and a short SKU', () => {
  const photos = Array.from({ length: 21 }, (_, index) => `${index}`);
  const lineup = lineupOfProducts([photos, ['a']]);
  const check = checkPhotoBatch(lineup, { a: `　${'🎽'.repeat(65)}` });
  expect(check.isReady ? [] : check.problems.map(({ messageValues }) => messageValues)).toEqual([
    { productPosition: 1, photoCount: 21 },
    { productPosition: 2, skuLength: 65 },
  ]);
  expect(checkPhotoBatch(lineupOf('a|b'), { a: ' S-1 ', b: '　' })).toMatchObject({
    productsToPost: [{ skuCode: 'S-1' }, { skuCode: null }],
  });
  expect(checkPhotoBatch([], {})).toMatchObject({
    problems: [{ messageValues: { photoCount: 0 } }],
  });
});

test('what was not created stays lined up', () => {
  const check = checkPhotoBatch(lineupOf('ab|cd|e'), {});
  const posted = (check.isReady ? check.productsToPost : []).map(({ photoIdentities }, index) => ({
    photoIdentities,
    answerKind: index === 1 ? ServerAnswerKind.NOT_REACHED : ServerAnswerKind.DONE,
    createdProductId: index === 1 ? null : index,
    wasCreatedBefore: index === 2,
  }));
  const settlement = settlePhotoBatchPosting(posted);
  expect(settlement).toMatchObject({ createdProductIds: [0], previouslyCreatedProductIds: [2] });
  expect(textOf(settlement.lineupLeft)).toBe('cd');
});

test('an interrupted posting is told by its first photos', () => {
  const productOf = (...names: string[]) => ({
    creatingRequestId: '',
    rememberedAtMilliseconds: 0,
    photoIdentities: names.map((name) => `${name}:1:1`),
    skuCode: null,
    createdProductId: null,
    posting: postingOf('', { contentTemplateId: null, shouldGenerateWithAi: true }),
  });
  const products = [
    productOf('a.jpg', 'b.jpg', 'c.jpg'),
    ...Array(4).fill(productOf('d.jpg')),
    { ...productOf('e.jpg'), createdProductId: 7 },
  ];
  const textWith = (...linedUpNames: string[]) => {
    const linedUpPhotos = linedUpNames.map((name) => `${name}:1:1`);
    return noticesOfInterruptedPhotoPostings(products, linedUpPhotos)[0]?.text;
  };
  expect(textWith('a.jpg')).toContain('商品 5 件（a.jpg ほか 2 枚、d.jpg、d.jpg、ほか 2 件）');
  expect(textWith('a.jpg', 'b.jpg', 'c.jpg')).toContain('商品 4 件（d.jpg、');
  expect(textWith('a.jpg', 'b.jpg', 'c.jpg', 'd.jpg')).toMatch(/商品 5 件.*写真は並べてある/);
});

test.each([
  [{ name: '', aiGenerationState: AiGenerationState.FAILED }, AiGenerationResumption.REQUEST],
  [{ name: '靴', aiGenerationState: AiGenerationState.FAILED }, AiGenerationResumption.LEAVE],
  [{ name: '', aiGenerationState: AiGenerationState.DONE }, AiGenerationResumption.LEAVE],
])('the AI is asked again for %o: %s', (product, resumption) => {
  const doneBody = { description: '', ...product };
  expect(aiGenerationResumptionOf({ kind: ServerAnswerKind.DONE, doneBody })).toBe(resumption);
});

test('created products are read three at a time, and again when the AI has written', () => {
  const products = [1, 2, 3, 4].map(
    (productId): CreatedProduct => ({
      productId,
      photoCount: 2,
      isAiGenerationAwaited: productId === 1,
      wasCreatedBefore: false,
    }),
  );
  const { BEFORE_AI_GENERATION, SETTLED } = CreatedProductReadingStage;
  const idsOf = (
    requested: readonly (readonly [number, CreatedProductReadingStage])[],
    count = 0,
  ) =>
    productReadingRequestsOf(products, new Map(requested), count).map(({ productId }) => productId);
  expect(idsOf([])).toEqual([1, 2, 3]);
  expect(idsOf([[1, BEFORE_AI_GENERATION]], 2)).toEqual([2]);

  const [awaited] = products;
  if (!awaited) throw new Error('no product');
  const nameRead = (productName: string) =>
    ({ isRead: true, productName, coverPhotoUrl: 'cover' }) as const;
  const late = readingAfterAnswerOf(
    readingAfterAnswerOf(undefined, SETTLED, nameRead('靴')),
    BEFORE_AI_GENERATION,
    nameRead(''),
  );
  expect(createdProductSummaryOf(awaited, late)).toMatchObject({
    productNameText: null,
    coverPhotoUrl: 'cover',
    detailText: 'AI で作っています…・写真 2 枚',
  });
  const written = { ...awaited, isAiGenerationAwaited: false };
  expect(createdProductSummaryOf(written, late).productNameText).toBe('靴');
});

test('the band offers what a chosen photo allows', () => {
  const products = [['a', 'b'], ['c']];
  const reasonsOf = (photo: string) => {
    const band = photoUploadBandOf({
      isTouchScreen: true,
      products,
      postButton: { isEnabled: true, label: '' },
      problemCount: 0,
      problemProductCount: 0,
      postingProgress: null,
      selectedPhoto: selectedPhotoOf(products, photo),
      scene: PhotoUploadScene.LINEUP,
    });
    return band?.shape === PhotoUploadBandShape.SELECTED_PHOTO
      ? band.operations.map(({ unavailableReason }) => unavailableReason !== null)
      : null;
  };
  expect(reasonsOf('b')).toEqual([false, false, false]);
  expect(reasonsOf('c')).toEqual([true, true, false]);
  expect(reasonsOf('gone')).toBeNull();
});

test('created products give way to new photos until more are made', () => {
  const sceneOf = (createdProductCount: number, continuedCreatedProductCount: number | null) =>
    photoUploadSceneOf({ productCount: 0, createdProductCount, continuedCreatedProductCount });
  expect(sceneOf(2, null)).toBe(PhotoUploadScene.CREATED_PRODUCTS);
  expect(sceneOf(2, 2)).toBe(PhotoUploadScene.EMPTY);
  expect(sceneOf(3, 2)).toBe(PhotoUploadScene.CREATED_PRODUCTS);
});

test('how products are made is told in one phrase', () => {
  const choice = {
    isContentTemplateAvailable: true,
    chosenContentTemplateName: null,
    isAiGenerationAvailable: true,
    isAiGenerationChosen: true,
  };
  expect(creationMethodSummaryOf(choice)).toBe('商品テンプレートなし・AI で作る');
  expect(
    creationMethodSummaryOf({
      ...choice,
      isContentTemplateAvailable: false,
      isAiGenerationAvailable: false,
    }),
  ).toBeNull();
});
