import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { ProductCondition, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  isContentTemplateAbsentAnswer,
  noticeOfContentTemplateAnswer,
} from '#screens/catalogue/settings/contentTemplateAnswers.ts';
import type { AiGenerationServerPort } from '#screens/server/product/aiServers.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import { beginBackgroundWork } from '#screens/session/busyWorkStores.ts';
import {
  type AiGenerationAnswer,
  photoUploadGenerationNoticesOf,
} from '../content/aiGeneration.ts';
import type { PhotoPostingMemory } from '../photoPosting/neverFailingPostingMemory.ts';
import {
  type PhotoPostingRecording,
  startPhotoPostingRecording,
} from '../photoPosting/photoPostingRecording.ts';
import type { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import type {
  PostingChoices,
  ProductOfPhotos,
  RememberedProduct,
} from '../photoPosting/rememberedProducts.ts';
import {
  chooseDestinationsOfCreatedProducts,
  type DestinationChoosingPort,
} from './creationDestinations.ts';
import { type PostedProduct, settlePhotoBatchPosting } from './photoBatch.ts';
import { divideIntoProducts, photoIdentitiesOf } from './photoLineup.ts';
import {
  type FinishedAwayNotice,
  followUpAfterPhotoPosting,
  noticeOfPhotoPostingFinishedAway,
  PhotoPostingFollowUpKind,
  type PhotoPostingOutcome,
} from './photoPostingFollowUp.ts';
import type { PhotoUploadScreenStore } from './photoUploadScreenStore.ts';

/** What a posting needs. It goes on when the screen that started it has gone. */
export type PhotoPosting = {
  readonly serverPort: DestinationChoosingPort &
    Pick<ListingScreenServerPort, 'createProduct' | 'readProduct'>;
  readonly aiGenerationServerPort?: AiGenerationServerPort | undefined;
  readonly memory: PhotoPostingMemory;
  readonly store: PhotoUploadScreenStore;
  readonly choices: PostingChoices;
  readonly productsToPost: readonly ProductOfPhotos[];
  readonly now: () => Date;
  readonly whenContentTemplateAbsent: () => void;
};

export type PhotoPostingScreen = {
  readonly session: PhotoPostingSession;
  readonly isShown: () => boolean;
  readonly openCreatedProducts: (productIds: readonly number[]) => void;
  readonly tellFinishedAway: (notice: FinishedAwayNotice) => void;
};

/** Never rejects; ends when nothing of the posting runs any more. */
export async function startPhotoPosting(
  posting: PhotoPosting,
  { session, isShown, openCreatedProducts, tellFinishedAway }: PhotoPostingScreen,
): Promise<void> {
  const { memory, store, choices, productsToPost, now } = posting;
  const recording = startPhotoPostingRecording(memory, session, {
    choices,
    productsToPost,
    now: now(),
  });
  store.setterOf('interruptionNotices')([]);
  store.setterOf('failureNoticeByFirstPhoto')({});
  const endBackgroundWork = beginBackgroundWork('写真の投稿');
  try {
    const outcome = await runPhotoPosting(posting, recording);
    // Photos that were lined up meanwhile would be lost, and so would the sight of another posting.
    const isNothingElseGoingOn =
      store.readState().photoLineup.length === 0 && session.readRunningPostingIds().length === 1;
    const followUp = followUpAfterPhotoPosting(outcome);
    if (
      followUp.kind === PhotoPostingFollowUpKind.OPEN_CREATED_PRODUCT &&
      isShown() &&
      isNothingElseGoingOn
    ) {
      openCreatedProducts(followUp.createdProductIds);
    }
    if (session.readOpenScreenCount() === 0) {
      tellFinishedAway(noticeOfPhotoPostingFinishedAway(outcome));
    }
  } catch (failure) {
    console.error('[photoUploadScreen] 写真の投稿の走りが投げた', failure);
  } finally {
    endBackgroundWork();
    recording.finish();
  }
}

export async function runPhotoPosting(
  posting: PhotoPosting,
  recording: PhotoPostingRecording,
): Promise<PhotoPostingOutcome> {
  const { serverPort, store, choices } = posting;
  const createdIdsBefore = store.readState().createdProductIds;
  const outcomes = await createProducts(posting, recording);
  const { createdProductIds, lineupLeft } = settleInStore(posting, outcomes);
  if (outcomes.some(({ isContentTemplateAbsent }) => isContentTemplateAbsent)) {
    posting.whenContentTemplateAbsent();
  }

  // Also the products of earlier postings, which still stand on the screen.
  const lackingIds = new Set([
    ...store.readState().productIdsWithoutDestinations,
    ...createdProductIds,
  ]);
  const incompleteIds = await chooseDestinationsOfCreatedProducts(serverPort, [...lackingIds]);
  store.setterOf('productIdsWithoutDestinations')(
    (ids) => new Set([...[...ids].filter((id) => !lackingIds.has(id)), ...incompleteIds]),
  );
  recording.writeDestinationsChosen([...lackingIds].filter((id) => !incompleteIds.includes(id)));

  return {
    createdProductIdsOnScreen: [...createdIdsBefore, ...createdProductIds],
    newProductCount: createdProductIds.length,
    productCountLeft: divideIntoProducts(lineupLeft).length,
    generationNoticeCount: choices.shouldGenerateWithAi
      ? await generateContents(posting, recording, createdProductIds)
      : 0,
    unchosenDestinationProductCount: store.readState().productIdsWithoutDestinations.size,
  };
}

type CreationAnswer = Awaited<ReturnType<PhotoPosting['serverPort']['createProduct']>>;

type OutcomeOfPostedProduct = {
  readonly postedProduct: PostedProduct;
  readonly failureNotice: CustomerNotice | null;
  readonly isContentTemplateAbsent: boolean;
};

async function postOneProduct(
  posting: PhotoPosting,
  recording: PhotoPostingRecording,
  remembered: RememberedProduct,
): Promise<OutcomeOfPostedProduct> {
  let product = remembered;
  let answer = await createProduct(posting, product);
  if (recording.wasPostedBefore(product) && (await isDeletedSince(posting, answer))) {
    product = recording.rememberAnew(product);
    answer = await createProduct(posting, product);
  }
  const createdProductId = answer.kind === ServerAnswerKind.DONE ? answer.doneBody.productId : null;
  if (createdProductId !== null) {
    recording.writeProductCreated(product.creatingRequestId, createdProductId);
  }
  return {
    postedProduct: {
      photoIdentities: product.photoIdentities,
      answerKind: answer.kind,
      createdProductId,
      wasCreatedBefore: product.createdProductId !== null,
    },
    failureNotice:
      answer.kind === ServerAnswerKind.DONE ? null : noticeOfContentTemplateAnswer(answer),
    isContentTemplateAbsent: isContentTemplateAbsentAnswer(answer),
  };
}

function createProduct(
  { serverPort, store, choices }: PhotoPosting,
  { creatingRequestId, photoIdentities, skuCode }: RememberedProduct,
): Promise<CreationAnswer> {
  const { photoFileByIdentity } = store.readState();
  return serverPort.createProduct(
    {
      productToCreate: {
        name: '',
        description: '',
        basePrice: 0,
        condition: ProductCondition.UNSET,
        skuCode,
      },
      photos: photoIdentities.flatMap((identity) => photoFileByIdentity.get(identity) ?? []),
      creatingRequestId,
      ...(choices.contentTemplateId !== null && { contentTemplateId: choices.contentTemplateId }),
      shouldGenerateWithAi: choices.shouldGenerateWithAi,
    },
    ScreenOperation.CREATE_PRODUCT_FROM_PHOTOS,
  );
}

/**
 * Whether the product that an earlier posting made has been deleted. Only the answer to this creation names it
 * for certain: the earlier answer may be lost.
 */
async function isDeletedSince(
  { serverPort }: PhotoPosting,
  creation: CreationAnswer,
): Promise<boolean> {
  if (creation.kind !== ServerAnswerKind.DONE) return false;
  const answer = await serverPort.readProduct(
    creation.doneBody.productId,
    ScreenOperation.CREATE_PRODUCT_FROM_PHOTOS,
  );
  return (
    answer.kind === ServerAnswerKind.ABSENT ||
    (answer.kind === ServerAnswerKind.DONE && answer.doneBody.state === ProductState.TRASHED)
  );
}

async function createProducts(
  posting: PhotoPosting,
  recording: PhotoPostingRecording,
): Promise<readonly OutcomeOfPostedProduct[]> {
  const { store } = posting;
  const productCount = recording.products.length;
  const setProgress = store.setterOf('postingProgress');
  const setCreatedFirstPhotos = store.setterOf('firstPhotosOfProductsCreatedWhilePosting');
  const outcomes: OutcomeOfPostedProduct[] = [];
  setProgress({ postedCount: 0, productCount });
  setCreatedFirstPhotos(new Set());
  try {
    for (const product of recording.products) {
      const outcome = await postOneProduct(posting, recording, product);
      outcomes.push(outcome);
      const { createdProductId, photoIdentities } = outcome.postedProduct;
      if (createdProductId !== null) {
        setCreatedFirstPhotos((shown) => new Set([...shown, ...photoIdentities.slice(0, 1)]));
      }
      setProgress({ postedCount: outcomes.length, productCount });
    }
    return outcomes;
  } catch (failure) {
    // Else the whole screen would stay locked.
    setProgress(null);
    throw failure;
  }
}

/** Products that were made leave the lineup for the list of created ones. */
function settleInStore(
  { store, choices }: PhotoPosting,
  outcomes: readonly OutcomeOfPostedProduct[],
) {
  const settlement = settlePhotoBatchPosting(outcomes.map(({ postedProduct }) => postedProduct));
  const { createdProductIds, previouslyCreatedProductIds, lineupLeft } = settlement;
  const shownIds = [...createdProductIds, ...previouslyCreatedProductIds];
  const photosLeft = new Set(photoIdentitiesOf(lineupLeft));

  store.setterOf('photoLineup')(lineupLeft);
  store.setterOf('photoFileByIdentity')(
    (files) => new Map([...files].filter(([identity]) => photosLeft.has(identity))),
  );
  store.setterOf('failureNoticeByFirstPhoto')(
    Object.fromEntries(
      outcomes.flatMap(({ postedProduct, failureNotice }) =>
        failureNotice ? [[postedProduct.photoIdentities[0] ?? '', failureNotice]] : [],
      ),
    ),
  );
  store.setterOf('createdPhotoCountByProductId')(
    (counts) =>
      new Map([
        ...counts,
        ...outcomes.flatMap(({ postedProduct: { createdProductId, photoIdentities } }) =>
          createdProductId === null ? [] : [[createdProductId, photoIdentities.length] as const],
        ),
      ]),
  );
  if (choices.shouldGenerateWithAi) {
    store.setterOf('aiAwaitedProductIds')((ids) => new Set([...ids, ...createdProductIds]));
  }
  store.setterOf('previouslyCreatedProductIds')(
    (ids) => new Set([...ids, ...previouslyCreatedProductIds]),
  );
  // The server gives a product again when the same photos are posted again.
  store.setterOf('createdProductIds')((ids) => [
    ...ids.filter((productId) => !shownIds.includes(productId)),
    ...shownIds,
  ]);
  store.setterOf('postingProgress')(null);
  return settlement;
}

/** Gives the number of notices. */
async function generateContents(
  { aiGenerationServerPort, store, choices }: PhotoPosting,
  recording: PhotoPostingRecording,
  productIds: readonly number[],
): Promise<number> {
  if (!aiGenerationServerPort || productIds.length === 0) return 0;
  const setProgress = store.setterOf('aiGenerationProgress');
  const setNotices = store.setterOf('aiGenerationNotices');
  setNotices([]);
  const answers: AiGenerationAnswer[] = [];
  try {
    for (const productId of productIds) {
      setProgress({ generatedCount: answers.length, productCount: productIds.length });
      recording.writeAiGenerationRequested(productId);
      answers.push(
        await aiGenerationServerPort.generateProductContent(
          productId,
          { contentTemplateId: choices.contentTemplateId, instruction: '' },
          ScreenOperation.GENERATE_CONTENT_FOR_PHOTO_PRODUCT,
        ),
      );
      store.setterOf('aiAwaitedProductIds')(
        (ids) => new Set([...ids].filter((awaitedId) => awaitedId !== productId)),
      );
    }
  } finally {
    setProgress(null);
  }
  const notices = photoUploadGenerationNoticesOf(answers);
  setNotices(notices);
  return notices.length;
}
