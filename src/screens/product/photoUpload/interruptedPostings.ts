import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { AiGenerationState } from '#screens/catalogue/product/listingStateEnums.ts';
import { AiGenerationOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  type ErrorMessageValues,
  type ErrorNumberEntry,
  fillErrorText,
  UNCONFIRMED_GUIDE_PREFIX,
} from '#shared/errors/numberedError.ts';
import {
  type AiGenerationAnswer,
  photoUploadGenerationNoticesOf,
} from '../content/aiGeneration.ts';
import type { UnfinishedProduct } from '../photoPosting/rememberedProducts.ts';
import { photoNameOf } from '../photos/photoIdentity.ts';

type Products = readonly UnfinishedProduct[];

export enum AiGenerationResumption {
  REQUEST = 'REQUEST',
  /** The product needs no text any more. */
  LEAVE = 'LEAVE',
  READ_AGAIN_LATER = 'READ_AGAIN_LATER',
}

export type PostingResumption = {
  readonly interruptedProducts: Products;
  readonly aiGenerationAnswers: readonly AiGenerationAnswer[];
};

export type InterruptionReminder = { readonly notCreatedProductCount: number };

const MAX_NAMED_PRODUCT_COUNT = 3;

export function isAwaitingAiGeneration({ createdProductId, posting }: UnfinishedProduct): boolean {
  return (
    createdProductId !== null && posting.shouldGenerateWithAi && !posting.isAiGenerationRequested
  );
}

export function aiGenerationResumptionOf(
  answer: ServerAnswer<Pick<ProductDetail, 'name' | 'description' | 'aiGenerationState'>>,
): AiGenerationResumption {
  switch (answer.kind) {
    case ServerAnswerKind.DONE: {
      const { name, description, aiGenerationState } = answer.doneBody;
      const isUnwritten = !name && !description && aiGenerationState !== AiGenerationState.DONE;
      return isUnwritten ? AiGenerationResumption.REQUEST : AiGenerationResumption.LEAVE;
    }
    case ServerAnswerKind.ABSENT:
    case ServerAnswerKind.REFUSED:
      return AiGenerationResumption.LEAVE;
    default:
      return AiGenerationResumption.READ_AGAIN_LATER;
  }
}

/** At most one, for all postings together. Photos that the device has kept are lined up already. */
export function noticesOfInterruptedPhotoPostings(
  interruptedProducts: Products,
  linedUpPhotos: readonly string[],
): readonly CustomerNotice[] {
  const allProducts = interruptedProducts.filter(isNotCreated);
  const products = allProducts.filter(
    ({ photoIdentities }) => !photoIdentities.every((photo) => linedUpPhotos.includes(photo)),
  );
  if (products.length === 0) {
    return allProducts.length === 0
      ? []
      : [
          noticeOf(ListingScreenErrorNumber.PHOTO_POSTING_INTERRUPTED_WITH_PHOTOS_KEPT, {
            productCount: allProducts.length,
          }),
        ];
  }
  const unnamedCount = products.length - MAX_NAMED_PRODUCT_COUNT;
  const productNames = [
    ...products.slice(0, MAX_NAMED_PRODUCT_COUNT).map(nameByPhotosOf),
    ...(unnamedCount > 0 ? [`ほか ${unnamedCount} 件`] : []),
  ].join('、');
  return [
    noticeOf(ListingScreenErrorNumber.PHOTO_POSTING_INTERRUPTED_BEFORE_CREATION, {
      productCount: products.length,
      productNames,
    }),
  ];
}

export function noticeOfResumedAiGeneration(productCount: number): CustomerNotice | null {
  return productCount === 0
    ? null
    : noticeOf(ListingScreenErrorNumber.PHOTO_POSTING_AI_GENERATION_RESUMED, { productCount });
}

export function resumedAiGenerationNoticeOf(
  answers: readonly AiGenerationAnswer[],
): CustomerNotice | null {
  const generatedCount = answers.filter(
    (answer) =>
      answer.kind === ServerAnswerKind.DONE &&
      answer.doneBody.generationOutcome !== AiGenerationOutcome.FAILED,
  ).length;
  return noticeOfResumedAiGeneration(generatedCount);
}

export function noticesAfterResumption(
  { interruptedProducts, aiGenerationAnswers }: PostingResumption,
  linedUpPhotos: readonly string[],
): readonly CustomerNotice[] {
  const resumedNotice = resumedAiGenerationNoticeOf(aiGenerationAnswers);
  return [
    ...noticesOfInterruptedPhotoPostings(interruptedProducts, linedUpPhotos),
    ...(resumedNotice ? [resumedNotice] : []),
    ...photoUploadGenerationNoticesOf(aiGenerationAnswers),
  ];
}

/** Null when the seller has heard of everything that was not created. */
export function interruptionReminderOf(interruptedProducts: Products): InterruptionReminder | null {
  const notCreatedProductCount = interruptedProducts.filter(
    (product) => isNotCreated(product) && !product.posting.wasInterruptionTold,
  ).length;
  return notCreatedProductCount === 0 ? null : { notCreatedProductCount };
}

export function interruptionReminderWindowOf({ notCreatedProductCount }: InterruptionReminder) {
  return {
    title: '前回の写真の投稿が途中で終わっています',
    description: `商品 ${notCreatedProductCount} 件の作成が終わっていません。「出品」の画面で、続きを投稿してください。作成済みの商品は二重に作成されません。`,
    confirmLabel: '出品の画面を開く',
    cancelLabel: 'あとで',
  };
}

function isNotCreated({ createdProductId }: UnfinishedProduct): boolean {
  return createdProductId === null;
}

/** The product itself has no name yet. */
function nameByPhotosOf({ photoIdentities }: UnfinishedProduct): string {
  const [firstPhoto = '', ...otherPhotos] = photoIdentities;
  const firstPhotoName = photoNameOf(firstPhoto);
  return otherPhotos.length > 0
    ? `${firstPhotoName} ほか ${otherPhotos.length} 枚`
    : firstPhotoName;
}

function noticeOf(
  { customerGuide, number }: ErrorNumberEntry,
  values: ErrorMessageValues,
): CustomerNotice {
  const guide = customerGuide.replace(UNCONFIRMED_GUIDE_PREFIX, '');
  return { text: fillErrorText(guide, values), errorNumber: number };
}
