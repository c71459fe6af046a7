import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  ListingPage,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { LinkTargetProduct } from '#screens/server/imports/linkVariationPlan.ts';
import {
  type RestockInput,
  readRestockInput,
  ZeroStockLinkChoice,
} from '#screens/server/imports/zeroStockQuestions.ts';
import type {
  ListingPageRelinking,
  RelinkingRefusalDetails,
} from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { RELINK_TEXTS, SPLIT_CONFIRMATION_TEXTS } from './linkedListingTexts.ts';

/** A row of a listing page: what the marketplace shows as one variation. */
export type ListedVariation = NonNullable<ListingPage['listedVariations']>[number];

/** The listing that moves, and where it comes from. */
export type RelinkedListing = {
  readonly listingPageId: number;
  readonly platformName: string;
  readonly linkedProductId: number;
  readonly linkedProductName: string;
  /** Null where the screen doesn't know it. */
  readonly linkedProductImageUrl: string | null;
  readonly listedVariations: readonly ListedVariation[];
};

/** The chosen variation of the other product by the id of the row; null while none is chosen. */
export type RelinkChoices = ReadonlyMap<number, number | null>;

/** How a relinking ended for the screen around its window. */
export type RelinkEnd =
  | {
      readonly isRelinked: true;
      /** A product on which nothing is left goes to the trash. */
      readonly isSourceProductTrashed: boolean;
      readonly linkTargetProduct: Pick<LinkTargetProduct, 'productId' | 'name'>;
    }
  | { readonly isRelinked: false; readonly notice: CustomerNotice };

/** Whether the product that loses the listing is listed on the marketplace again. */
export enum SourceListingChoice {
  LIST_ANEW = 'LIST_ANEW',
  NOT_LIST = 'NOT_LIST',
}

export const SOURCE_LISTING_CHOICE_LABELS: Readonly<Record<SourceListingChoice, string>> = {
  LIST_ANEW: '新しく出品する',
  NOT_LIST: '出品しない',
};

export enum ZeroStockChoiceKind {
  CONTINUE_WITH_STOCK = 'CONTINUE_WITH_STOCK',
  END_WITH_ZERO_STOCK = 'END_WITH_ZERO_STOCK',
}

export enum RelinkingAnswerOutcomeKind {
  DONE = 'DONE',
  /** Somebody linked the listing otherwise since the screen read it. */
  LINK_TARGETS_CHANGED = 'LINK_TARGETS_CHANGED',
  ZERO_STOCK_CHOICES_NEEDED = 'ZERO_STOCK_CHOICES_NEEDED',
  FAILED = 'FAILED',
}

export type RelinkingAnswerOutcome =
  | {
      readonly kind: RelinkingAnswerOutcomeKind.DONE;
      readonly isSourceProductTrashed: boolean;
    }
  | {
      readonly kind: RelinkingAnswerOutcomeKind.ZERO_STOCK_CHOICES_NEEDED;
      readonly zeroStockVariationIds: readonly number[];
    }
  | {
      readonly kind:
        | RelinkingAnswerOutcomeKind.LINK_TARGETS_CHANGED
        | RelinkingAnswerOutcomeKind.FAILED;
      readonly notice: CustomerNotice;
    };

export function isRelinkOffered(
  product: Pick<ProductDetail, 'state' | 'bundlePage'>,
  { releaseCause }: Pick<ListingSetting, 'releaseCause'>,
  { listedVariations = [] }: Pick<ListingPage, 'listedVariations'>,
  hasRelinkingPort: boolean,
): boolean {
  return (
    hasRelinkingPort &&
    hasMovableListings(product) &&
    releaseCause === null &&
    listedVariations.length > 0
  );
}

/** Names the variations only where the marketplace has several listings of the product. */
export function listingPlaceNameOf(
  platformName: string,
  { listedVariations = [] }: Pick<ListingPage, 'listedVariations'>,
  pageCount: number,
): string {
  const labels = listedVariations.filter(({ isRemoved }) => !isRemoved).map(listedVariationLabelOf);
  return pageCount > 1 && labels.length > 0
    ? `${platformName}（${labels.join('・')}）`
    : platformName;
}

/** A bundle's listing can't be moved: it belongs to what is in the bundle. */
export function hasMovableListings({
  state,
  bundlePage,
}: Pick<ProductDetail, 'state' | 'bundlePage'>): boolean {
  return state === ProductState.ACTIVE && !bundlePage;
}

/** Chooses for the seller only where one row meets one variation. */
export function initialRelinkChoicesOf(
  listedVariations: readonly ListedVariation[],
  targetVariations: readonly { readonly variationId: number }[],
): RelinkChoices {
  const [onlyTarget] = targetVariations;
  const isOneToOne = listedVariations.length === 1 && targetVariations.length === 1;
  return new Map(
    listedVariations.map(({ listedVariationId }) => [
      listedVariationId,
      isOneToOne && onlyTarget ? onlyTarget.variationId : null,
    ]),
  );
}

/** What still keeps the choices from being sent. */
export function relinkChoiceNoticeOf(
  listedVariations: readonly ListedVariation[],
  choices: RelinkChoices,
): CustomerNotice | null {
  const targets = relinkTargetsOf(listedVariations, choices);
  if (targets.some(({ variationId }) => variationId === null)) {
    return noticeOfError(ListingScreenErrorNumber.RELINK_TARGET_NOT_CHOSEN);
  }
  // A row that left the page sells nothing any more, so it may share a variation.
  const shown = listedVariations.filter(({ isRemoved }) => !isRemoved);
  const shownTargetIds = new Set(
    relinkTargetsOf(shown, choices).map(({ variationId }) => variationId),
  );
  return shownTargetIds.size < shown.length
    ? noticeOfError(ListingScreenErrorNumber.RELINK_TARGETS_OVERLAP)
    : null;
}

export function relinkTargetsOf(
  listedVariations: readonly ListedVariation[],
  choices: RelinkChoices,
): ListingPageRelinking['linkTargets'] {
  return listedVariations.map(({ listedVariationId, variationId }) => ({
    listedVariationId,
    seenVariationId: variationId,
    variationId: choices.get(listedVariationId) ?? null,
  }));
}

/** With stock and its switch on, a product would be listed anew as soon as its listing has gone. */
export function isSourceListingQuestionAsked(
  listedVariations: readonly ListedVariation[],
): boolean {
  return listedVariations.some(
    ({ isListingSwitchOn, variationStock }) => isListingSwitchOn && variationStock > 0,
  );
}

/** Several rows may show one variation. */
export function sourceStockOf(listedVariations: readonly ListedVariation[]): number {
  const stocks = new Map(listedVariations.map((one) => [one.variationId, one.variationStock]));
  return [...stocks.values()].reduce((total, stock) => total + stock, 0);
}

export function sourceListingQuestionTextOf(productName: string, platformName: string): string {
  return `この出品が移った後、元の商品「${productName}」を${platformName}に新しく出品しますか？`;
}

type ZeroStockChoices = ListingPageRelinking['zeroStockChoices'];

export function zeroStockChoicesOf(
  zeroStockVariationIds: readonly number[],
  restockInputs: ReadonlyMap<number, RestockInput>,
):
  | { readonly isSettled: true; readonly zeroStockChoices: ZeroStockChoices }
  | { readonly isSettled: false; readonly notice: CustomerNotice } {
  const zeroStockChoices: ZeroStockChoices[number][] = [];
  for (const variationId of zeroStockVariationIds) {
    const reading = readRestockInput(restockInputs.get(variationId));
    if (!reading.isRead) return { isSettled: false, notice: reading.notice };
    zeroStockChoices.push({
      variationId,
      choice:
        reading.choice === ZeroStockLinkChoice.RESTOCK_AND_KEEP_LISTING
          ? ZeroStockChoiceKind.CONTINUE_WITH_STOCK
          : ZeroStockChoiceKind.END_WITH_ZERO_STOCK,
      enteredStock: reading.restockQuantity,
    });
  }
  return { isSettled: true, zeroStockChoices };
}

export function relinkingAnswerOutcomeOf(
  answer: ServerAnswer<{ readonly isSourceProductTrashed: boolean }, RelinkingRefusalDetails>,
  sentTargets: ListingPageRelinking['linkTargets'],
): RelinkingAnswerOutcome {
  if (answer.kind === ServerAnswerKind.DONE) {
    const { isSourceProductTrashed } = answer.doneBody;
    return { kind: RelinkingAnswerOutcomeKind.DONE, isSourceProductTrashed };
  }
  if (answer.kind !== ServerAnswerKind.REFUSED) {
    return { kind: RelinkingAnswerOutcomeKind.FAILED, notice: noticeOfFailedAnswer(answer) };
  }
  const { zeroStockVariationIds, currentLinkTargets } = answer;
  if (zeroStockVariationIds.length > 0) {
    return { kind: RelinkingAnswerOutcomeKind.ZERO_STOCK_CHOICES_NEEDED, zeroStockVariationIds };
  }
  if (currentLinkTargets.length === 0) {
    return { kind: RelinkingAnswerOutcomeKind.FAILED, notice: noticeOfFailedAnswer(answer) };
  }
  const isLinkedAsSent = currentLinkTargets.every(({ listedVariationId, variationId }) =>
    sentTargets.some(
      (sent) => sent.listedVariationId === listedVariationId && sent.variationId === variationId,
    ),
  );
  // An earlier sending arrived, and only its answer was lost.
  return isLinkedAsSent
    ? { kind: RelinkingAnswerOutcomeKind.DONE, isSourceProductTrashed: false }
    : {
        kind: RelinkingAnswerOutcomeKind.LINK_TARGETS_CHANGED,
        notice: noticeOfFailedAnswer(answer),
      };
}

export function listedVariationLabelOf({
  variationName,
  isRemoved,
}: Pick<ListedVariation, 'variationName' | 'isRemoved'>): string {
  const name = variationName ?? SPLIT_CONFIRMATION_TEXTS.unnamedVariation;
  return isRemoved ? `${name}（ページから外した種類）` : name;
}

export function relinkDescriptionOf(
  platformName: string,
  fromProductName: string,
  toProductName: string,
): string {
  return RELINK_TEXTS.descriptionOf(platformName, fromProductName, toProductName);
}

/** There is nothing left to see on the product that the listing has left. */
export function shouldOpenLinkTargetAfterRelink(
  isSourceProductTrashed: boolean,
  canOpenProduct: boolean,
): boolean {
  return isSourceProductTrashed && canOpenProduct;
}
