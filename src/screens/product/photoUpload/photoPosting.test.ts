import { expect, test, vi } from 'vitest';
import { AiGenerationState, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import { AiGenerationOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import { backgroundWorkStore } from '#screens/session/busyWorkStores.ts';
import { heldPhotoPostingMemory } from '../photoPosting/neverFailingPostingMemory.ts';
import { startPhotoPostingRecording } from '../photoPosting/photoPostingRecording.ts';
import { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import { checkPhotoBatch } from './photoBatch.ts';
import { divideIntoProducts, lineupOfProducts } from './photoLineup.ts';
import { startPhotoPosting } from './photoPostingRun.ts';
import { PhotoUploadScreenStore } from './photoUploadScreenStore.ts';
import {
  forgetShownInterruption,
  readInterruptedProducts,
  resumeInterruptedPhotoPostings,
} from './postingResumption.ts';

const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const done = <DoneBody>(doneBody: DoneBody): ServerAnswer<DoneBody> => ({
  kind: ServerAnswerKind.DONE,
  doneBody,
});

/** The screen with a server that makes one product for each request id. */
function openScreen() {
  const productIdByRequest = new Map<string, number>();
  const server = {
    createProduct: vi.fn<ListingScreenServerPort['createProduct']>(
      async ({ creatingRequestId }) => {
        const productId = productIdByRequest.get(creatingRequestId) ?? productIdByRequest.size + 1;
        productIdByRequest.set(creatingRequestId, productId);
        return done({ productId });
      },
    ),
    readSelectedPlatforms: async () =>
      done(
        [true, false].map((isLaunched) => ({
          platformCode: isLaunched ? 'MERCARI' : 'RAKUMA',
          platformName: '',
          isLaunched,
        })),
      ),
    createListingSetting: vi.fn<ListingScreenServerPort['createListingSetting']>(async () =>
      done(null),
    ),
    readProduct: vi.fn<ListingScreenServerPort['readProduct']>(
      async () =>
        done({
          name: '',
          description: '',
          state: ProductState.ACTIVE,
          listingSettings: [] as ProductDetail['listingSettings'],
          aiGenerationState: AiGenerationState.NOT_REQUESTED,
        } as ProductDetail), // no more is read
    ),
  };
  const ai = {
    generateProductContent: vi.fn(async () =>
      done({ generationOutcome: AiGenerationOutcome.GENERATED, failureErrorNumber: null }),
    ),
  };
  const memory = heldPhotoPostingMemory();
  const store = new PhotoUploadScreenStore();
  const session = new PhotoPostingSession();
  const openCreatedProducts = vi.fn();
  const tellFinishedAway = vi.fn();
  const closeScreen = session.openScreen();
  let isShown = true;
  return {
    server,
    ai,
    memory,
    store,
    session,
    openCreatedProducts,
    tellFinishedAway,
    productCount: () => productIdByRequest.size,
    resume: () =>
      resumeInterruptedPhotoPostings({
        serverPort: server,
        aiGenerationServerPort: ai,
        photoPostingMemory: memory,
        photoPostingSession: session,
      }),
    leave: () => {
      closeScreen();
      isShown = false;
    },
    post: (...products: readonly string[]) => {
      const photoLineup = lineupOfProducts(products.map((photos) => [...photos]));
      const check = checkPhotoBatch(photoLineup, {});
      store.setterOf('photoLineup')(photoLineup);
      return startPhotoPosting(
        {
          serverPort: server,
          aiGenerationServerPort: ai,
          memory,
          store,
          choices: { contentTemplateId: null, shouldGenerateWithAi: true },
          productsToPost: check.isReady ? check.productsToPost : [],
          now: () => new Date(0),
          whenContentTemplateAbsent: () => {},
        },
        {
          session,
          isShown: () => isShown,
          openCreatedProducts,
          tellFinishedAway,
        },
      );
    },
  };
}

test('the one product that was made opens by itself', async () => {
  const screen = openScreen();
  await screen.post('ab');
  expect(screen.openCreatedProducts).toHaveBeenCalledWith([1]);
  expect(screen.server.createListingSetting.mock.calls).toEqual([[1, 'MERCARI']]);
  expect(screen.memory.readProducts()).toMatchObject([{ createdProductId: 1, posting: null }]);
});

test('a restart for an update waits until all photos are posted', async () => {
  const screen = openScreen();
  const labelsWhilePosting: unknown[] = [];
  screen.ai.generateProductContent.mockImplementationOnce(async () => {
    labelsWhilePosting.push(...backgroundWorkStore.getSnapshot().labels);
    return done({ generationOutcome: AiGenerationOutcome.GENERATED, failureErrorNumber: null });
  });
  await screen.post('a');
  expect(labelsWhilePosting).toEqual(['写真の投稿']);
  expect(backgroundWorkStore.getSnapshot().busy).toBe(false);
});

test('it doesn’t open over photos that were lined up while the AI wrote', async () => {
  const screen = openScreen();
  screen.ai.generateProductContent.mockImplementationOnce(async () => {
    screen.store.setterOf('photoLineup')(lineupOfProducts([['c']]));
    return done({ generationOutcome: AiGenerationOutcome.GENERATED, failureErrorNumber: null });
  });
  await screen.post('ab');
  expect(screen.openCreatedProducts).not.toHaveBeenCalled();
});

test('a product whose answer got lost is sent again under its id, and made once', async () => {
  const screen = openScreen();
  const create = screen.server.createProduct.getMockImplementation();
  screen.server.createProduct.mockImplementationOnce(async (...asked) => {
    await create?.(...asked);
    return NOT_REACHED;
  });
  await screen.post('ab', 'c');
  expect(divideIntoProducts(screen.store.readState().photoLineup)).toEqual([['a', 'b']]);
  expect(screen.store.readState().failureNoticeByFirstPhoto).toHaveProperty('a');

  await screen.post('ab');
  expect(screen.productCount()).toBe(2);
  expect(screen.store.readState().createdProductIds).toEqual([2, 1]);

  await screen.post('ab');
  // Made before, so it stands in the list once and gets nothing more.
  expect(screen.store.readState().createdProductIds).toEqual([2, 1]);
  expect(screen.ai.generateProductContent).toHaveBeenCalledTimes(2);
});

test('a product without its destinations is told until a later posting has chosen them', async () => {
  const screen = openScreen();
  const idsWithoutDestinations = () => [...screen.store.readState().productIdsWithoutDestinations];
  screen.server.createListingSetting.mockResolvedValueOnce(NOT_REACHED);
  await screen.post('a');
  expect(idsWithoutDestinations()).toEqual([1]);
  screen.server.createListingSetting.mockResolvedValueOnce(NOT_REACHED);
  await screen.post('b');
  expect(idsWithoutDestinations()).toEqual([1]);
  await screen.post('c');
  expect(idsWithoutDestinations()).toEqual([]);
});

test('destinations that a dropped line has left out are chosen later, but not for what is listed by now', async () => {
  const screen = openScreen();
  const { createListingSetting, readProduct } = screen.server;
  createListingSetting.mockResolvedValue(NOT_REACHED);
  await screen.post('a', 'b');
  screen.store.reset();
  createListingSetting.mockClear();
  readProduct.mockImplementation(async (productId) =>
    done({
      state: ProductState.ACTIVE,
      listingSettings: productId === 1 ? [] : [{ listingPages: [{}], listingSwitches: [] }],
    } as unknown as ProductDetail),
  ); // no more is read
  await screen.resume();
  createListingSetting.mockResolvedValue(done(null));
  await screen.resume();
  await screen.resume();
  expect(createListingSetting.mock.calls).toEqual([
    [1, 'MERCARI'],
    [1, 'MERCARI'],
  ]);
});

const DELETED = { kind: ServerAnswerKind.ABSENT, errorNumber: 'E-PRODUCT-001' } as const;
const TRASHED = done({ state: ProductState.TRASHED } as ProductDetail); // no more is read

test.each([
  ['deleted', DELETED, true],
  ['put into the trash', TRASHED, true],
  ['made without an answer and put into the trash', TRASHED, false],
])('photos of a product that was %s since make a new one', async (_case, answer, isAnswered) => {
  const screen = openScreen();
  await screen.post('ab');
  if (!isAnswered) {
    const products = screen.memory.readProducts();
    screen.memory.writeProducts(products.map((one) => ({ ...one, createdProductId: null })));
  }
  screen.server.readProduct.mockResolvedValueOnce(answer);
  await screen.post('ab');
  expect(screen.productCount()).toBe(2);
  expect(screen.server.createListingSetting).toHaveBeenCalledTimes(2);
  expect(screen.memory.readProducts()).toMatchObject([{ createdProductId: 2 }]);
});

test('a posting that breaks off unlocks the screen', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const screen = openScreen();
  screen.server.createProduct.mockRejectedValueOnce(new Error('a fault of ours'));
  await screen.post('a');
  expect(screen.store.readState().postingProgress).toBeNull();
  expect(screen.session.readRunningPostingIds()).toEqual([]);
});

test('who has left hears how it ended', async () => {
  const screen = openScreen();
  screen.leave();
  screen.server.createProduct.mockResolvedValueOnce(NOT_REACHED);
  await screen.post('a', 'b');
  expect(screen.openCreatedProducts).not.toHaveBeenCalled();
  expect(screen.tellFinishedAway.mock.calls[0]?.[0].text).toMatch(/1 件.*E-SCREEN-610/);
});

test('a posting that was cut off is finished later, once, and not while another tab runs it', async () => {
  const screen = openScreen();
  const tab = new PhotoPostingSession();
  const recording = startPhotoPostingRecording(screen.memory, tab, {
    choices: { contentTemplateId: null, shouldGenerateWithAi: true },
    productsToPost: [...'ab'].map((photo) => ({ photoIdentities: [photo], skuCode: null })),
    now: new Date(0),
  });
  recording.writeProductCreated(recording.products[0]?.creatingRequestId ?? '', 1);
  const { resume } = screen;
  expect(await resume()).toEqual({ interruptedProducts: [], aiGenerationAnswers: [] });

  // As when its tab is closed.
  for (const postingId of tab.readRunningPostingIds()) tab.finishPosting(postingId);
  await expect.poll(() => screen.session.readRunningPostingIdsOfAllTabs()).toEqual([]);
  const isPostingOnRecord = () =>
    screen.memory.readProducts().map(({ posting }) => posting !== null);
  forgetShownInterruption(
    screen.memory,
    await readInterruptedProducts(screen.memory, screen.session),
  );
  expect(isPostingOnRecord()).toEqual([true, false]);
  const [resumption, second] = await Promise.all([resume(), resume()]);
  expect(resumption?.aiGenerationAnswers).toHaveLength(1);
  expect(second).toBeNull();
  await resume();
  expect(screen.ai.generateProductContent).toHaveBeenCalledTimes(1);
  expect(screen.server.createListingSetting).toHaveBeenCalledTimes(1);

  forgetShownInterruption(screen.memory, resumption?.interruptedProducts ?? []);
  expect(isPostingOnRecord()).toEqual([false, false]);
});
