import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export type CreatedProduct = {
  readonly productId: number;
  readonly photoCount: number;
  readonly isAiGenerationAwaited: boolean;
  /** By an earlier posting of the same photos. */
  readonly wasCreatedBefore: boolean;
};

export type CreatedProductSummary = {
  readonly productId: number;
  /** Null while there is none to show. */
  readonly productNameText: string | null;
  readonly coverPhotoUrl: string | null;
  readonly detailText: string;
  readonly isAiGenerationAwaited: boolean;
  readonly wasCreatedBefore: boolean;
};

/** A product is read once in each stage, in this order. */
export enum CreatedProductReadingStage {
  BEFORE_AI_GENERATION = 'BEFORE_AI_GENERATION',
  SETTLED = 'SETTLED',
}

export type CreatedProductReading = {
  readonly stage: CreatedProductReadingStage;
  readonly productName: string | null;
  readonly coverPhotoUrl: string | null;
  readonly failureNotice: CustomerNotice | null;
};

export type CreatedProductReadingAnswer =
  | {
      readonly isRead: true;
      readonly productName: string;
      readonly coverPhotoUrl: string | null;
    }
  | { readonly isRead: false; readonly failureNotice: CustomerNotice };

export type CreatedProductReadingRequest = {
  readonly productId: number;
  readonly stage: CreatedProductReadingStage;
};

/** At one time. */
export const CREATED_PRODUCT_READING_LIMIT = 3;

const { BEFORE_AI_GENERATION, SETTLED } = CreatedProductReadingStage;

export function readingStageOf({
  isAiGenerationAwaited,
}: Pick<CreatedProduct, 'isAiGenerationAwaited'>): CreatedProductReadingStage {
  return isAiGenerationAwaited ? BEFORE_AI_GENERATION : SETTLED;
}

/** The readings to start now. */
export function productReadingRequestsOf(
  createdProducts: readonly CreatedProduct[],
  requestedStageByProductId: ReadonlyMap<number, CreatedProductReadingStage>,
  inFlightCount: number,
): readonly CreatedProductReadingRequest[] {
  return createdProducts
    .map((product) => ({ productId: product.productId, stage: readingStageOf(product) }))
    .filter(({ productId, stage }) => {
      const requestedStage = requestedStageByProductId.get(productId);
      return requestedStage === undefined || isLaterStage(stage, requestedStage);
    })
    .slice(0, Math.max(CREATED_PRODUCT_READING_LIMIT - inFlightCount, 0));
}

export function readingAnswerOf(
  answer: ServerAnswer<Pick<ProductDetail, 'name' | 'images'>>,
): CreatedProductReadingAnswer {
  return answer.kind === ServerAnswerKind.DONE
    ? {
        isRead: true,
        productName: answer.doneBody.name,
        coverPhotoUrl: answer.doneBody.images[0]?.signedUrl ?? null,
      }
    : { isRead: false, failureNotice: failureNoticeOf(answer) };
}

/** A late answer of an earlier stage changes nothing; a failed one keeps what was read before. */
export function readingAfterAnswerOf(
  previous: CreatedProductReading | undefined,
  stage: CreatedProductReadingStage,
  answer: CreatedProductReadingAnswer,
): CreatedProductReading {
  if (previous && isLaterStage(previous.stage, stage)) return previous;
  return answer.isRead
    ? {
        stage,
        productName: answer.productName,
        coverPhotoUrl: answer.coverPhotoUrl,
        failureNotice: null,
      }
    : {
        stage,
        productName: previous?.productName ?? null,
        coverPhotoUrl: previous?.coverPhotoUrl ?? null,
        failureNotice: answer.failureNotice,
      };
}

export function createdProductSummaryOf(
  product: CreatedProduct,
  reading: CreatedProductReading | undefined,
): CreatedProductSummary {
  const { productId, photoCount, isAiGenerationAwaited, wasCreatedBefore } = product;
  return {
    productId,
    productNameText: productNameTextOf(product, reading),
    coverPhotoUrl: reading?.coverPhotoUrl ?? null,
    detailText: `${statusWordOf(product)}・写真 ${photoCount} 枚`,
    isAiGenerationAwaited,
    wasCreatedBefore,
  };
}

/** One for each error number. */
export function createdProductReadingNoticesOf(
  createdProducts: readonly CreatedProduct[],
  readingByProductId: ReadonlyMap<number, CreatedProductReading>,
): readonly CustomerNotice[] {
  const noticeByNumber = new Map<string, CustomerNotice>();
  for (const product of createdProducts) {
    const reading = readingByProductId.get(product.productId);
    if (reading?.failureNotice && reading.stage === readingStageOf(product)) {
      noticeByNumber.set(reading.failureNotice.errorNumber, reading.failureNotice);
    }
  }
  return [...noticeByNumber.values()];
}

/** What was there before was not made now, and may be on sale already. */
export function createdProductsHeadingOf(
  createdProducts: readonly Pick<CreatedProduct, 'wasCreatedBefore'>[],
): string {
  const newCount = createdProducts.filter(({ wasCreatedBefore }) => !wasCreatedBefore).length;
  return newCount === 0 ? 'この写真の商品は作成済みです' : `${newCount} 件の商品を作りました`;
}

export function createdProductsSupplementOf(
  createdProducts: readonly Pick<CreatedProduct, 'isAiGenerationAwaited' | 'wasCreatedBefore'>[],
): string | null {
  if (createdProducts.every(({ wasCreatedBefore }) => wasCreatedBefore)) return null;
  return createdProducts.some(({ isAiGenerationAwaited }) => isAiGenerationAwaited)
    ? 'まだどのフリマにも出品していません。AI が商品名と説明を作っています（先に進められます）。'
    : 'まだどのフリマにも出品していません。「出品準備へ」で、内容と出品先を確かめて出品します。';
}

function productNameTextOf(
  product: CreatedProduct,
  reading: CreatedProductReading | undefined,
): string | null {
  if (product.isAiGenerationAwaited || reading?.stage !== readingStageOf(product)) return null;
  if (reading.failureNotice) return '（商品名を読み込めませんでした）';
  return reading.productName || '（商品名なし）';
}

function statusWordOf({ wasCreatedBefore, isAiGenerationAwaited }: CreatedProduct): string {
  if (wasCreatedBefore) return '作成済み';
  return isAiGenerationAwaited ? 'AI で作っています…' : '下書き';
}

function isLaterStage(
  stage: CreatedProductReadingStage,
  other: CreatedProductReadingStage,
): boolean {
  return stage === SETTLED && other === BEFORE_AI_GENERATION;
}
