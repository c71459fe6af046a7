import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import {
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import { PageStopCause } from '#screens/catalogue/product/listingStateEnums.ts';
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
import { SPLIT_CONFIRMATION_TEXTS } from '#screens/listingLinks/linkedListingTexts.ts';
import {
  hasMovableListings,
  type ListedVariation,
} from '#screens/listingLinks/listingPageRelinking.ts';
import type {
  ListingPageSplitting,
  SplittingRefusalDetails,
} from '#screens/server/listingPages/listingPageSplittingServer.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export type SplitOfferFacts = {
  readonly product: Pick<ProductDetail, 'state' | 'bundlePage'>;
  readonly listingSetting: Pick<ListingSetting, 'releaseCause'>;
  readonly page: Pick<ListingPage, 'state' | 'stopCause' | 'listedVariations'>;
  /** Null when the server doesn't declare the marketplace. */
  readonly platformHasQuantity: boolean | null;
};

export type SplitConfirmationFacts = {
  readonly platformName: string;
  readonly platformHasQuantity: boolean;
  readonly listedVariations: readonly ListedVariation[];
  readonly crossListedPlatformName: string | null;
};

export type SplitConfirmation = {
  readonly title: string;
  /** For when the new product begins without stock. */
  readonly soldOutLine: string | null;
  readonly crossListingLine: string | null;
  readonly lines: readonly SplitLine[];
  readonly newProductStockFields: readonly StockTextField[];
  readonly sourceProductStockFields: readonly (StockTextField & { readonly seenStock: number })[];
};

export type SplitLine = { readonly text: string; readonly hint: string | null };

export type StockTextField = {
  /** A listed variation's id for the new product, a variation's id for the source product. */
  readonly fieldId: number;
  readonly variationLabel: string;
  readonly initialStockText: string;
};

/** By field id. */
export type StockTexts = ReadonlyMap<number, string>;

export enum SplittingOutcomeKind {
  SPLIT = 'SPLIT',
  /** The listing belongs to another product by now. */
  MOVED_ELSEWHERE = 'MOVED_ELSEWHERE',
  FAILED = 'FAILED',
}

export type SplitEnd =
  | {
      readonly kind: SplittingOutcomeKind.SPLIT;
      readonly openedProductId: number;
      readonly notice: null;
    }
  | {
      readonly kind: SplittingOutcomeKind.MOVED_ELSEWHERE;
      readonly openedProductId: number;
      readonly notice: CustomerNotice;
    };

export type SplittingOutcome =
  | SplitEnd
  | {
      readonly kind: SplittingOutcomeKind.FAILED;
      readonly openedProductId: null;
      readonly notice: CustomerNotice;
    };

export function isSplitOffered(
  {
    product,
    listingSetting: { releaseCause },
    page: { state, stopCause, listedVariations = [] },
    platformHasQuantity,
  }: SplitOfferFacts,
  hasSplittingPort: boolean,
): boolean {
  const isStanding =
    state === PageState.OPEN ||
    (state === PageState.PAUSED && stopCause === PageStopCause.EXTERNAL);
  return (
    hasSplittingPort &&
    platformHasQuantity !== null &&
    hasMovableListings(product) &&
    releaseCause === null &&
    isStanding &&
    listedVariations.length > 0 &&
    rowsOnPageOf(listedVariations).every(
      ({ isListingSwitchOn, variationStock }) =>
        isListingSwitchOn && (platformHasQuantity || variationStock !== 0),
    )
  );
}

export function splitConfirmationOf({
  platformName,
  platformHasQuantity,
  listedVariations,
  crossListedPlatformName,
}: SplitConfirmationFacts): SplitConfirmation {
  const texts = SPLIT_CONFIRMATION_TEXTS;
  const rows = platformHasQuantity ? rowsOnPageOf(listedVariations) : [];
  const soldRows = rows.filter(({ hasSale }) => hasSale === true);
  return {
    title: texts.titleOf(platformName),
    soldOutLine: platformHasQuantity ? texts.zeroStockOf(platformName) : null,
    crossListingLine:
      crossListedPlatformName === null
        ? null
        : texts.crossListingRelistedOf(crossListedPlatformName),
    lines: [
      { text: texts.listingStaysOf(platformName), hint: null },
      {
        text: platformHasQuantity ? texts.newProductWithEnteredStock : texts.newProductWithStockOne,
        hint: null,
      },
      { text: texts.imageCopied, hint: texts.imageCopiedHintOf(platformName) },
      { text: texts.stockNotLinked, hint: null },
      {
        text: soldRows.length > 0 ? texts.sourceStockWithSales : texts.sourceStockUnchanged,
        hint: null,
      },
    ],
    newProductStockFields: rows.map((row) => ({
      fieldId: row.listedVariationId,
      variationLabel: variationLabelOf(row),
      initialStockText: String(row.splitStock ?? ''),
    })),
    sourceProductStockFields: soldRows.map((row) => ({
      fieldId: row.variationId,
      variationLabel: variationLabelOf(row),
      initialStockText: String(row.variationStock),
      seenStock: row.variationStock,
    })),
  };
}

export function initialStockTextsOf(stockFields: readonly StockTextField[]): StockTexts {
  return new Map(stockFields.map(({ fieldId, initialStockText }) => [fieldId, initialStockText]));
}

export function isPrefilledStockHintShown(
  stockFields: readonly StockTextField[],
  enteredTexts: StockTexts,
): boolean {
  return stockFields.every(
    ({ fieldId, initialStockText }) => textOf(enteredTexts, fieldId) === initialStockText,
  );
}

/** What the split does, with the stock that is entered now. */
export function shownLinesOf(
  { lines, soldOutLine, crossListingLine, newProductStockFields }: SplitConfirmation,
  newProductStockTexts: StockTexts,
): readonly SplitLine[] {
  const isSoldOut =
    newProductStockFields.length > 0 &&
    newProductStockFields.every(({ fieldId }) => {
      const reading = readWholeNumberText(textOf(newProductStockTexts, fieldId));
      return reading.kind === WholeNumberReadingKind.WHOLE_NUMBER && reading.wholeNumber === 0;
    });
  const addedTexts = [isSoldOut ? soldOutLine : null, crossListingLine];
  return [
    ...lines,
    ...addedTexts.filter((text) => text !== null).map((text) => ({ text, hint: null })),
  ];
}

type SplitStocks = Pick<ListingPageSplitting, 'newProductStocks' | 'sourceProductStocks'>;

export function splitStocksOf(
  { newProductStockFields, sourceProductStockFields }: SplitConfirmation,
  {
    newProductStockTexts,
    sourceProductStockTexts,
  }: {
    readonly newProductStockTexts: StockTexts;
    readonly sourceProductStockTexts: StockTexts;
  },
):
  | ({ readonly isSettled: true } & SplitStocks)
  | { readonly isSettled: false; readonly notice: CustomerNotice } {
  const newStocks = stocksOf(newProductStockFields, newProductStockTexts, {
    notWholeNumber: ListingScreenErrorNumber.SPLIT_STOCK_NOT_WHOLE_NUMBER,
    aboveLimit: ListingScreenErrorNumber.SPLIT_STOCK_ABOVE_LIMIT,
  });
  if (!newStocks.isSettled) return newStocks;
  const sourceStocks = stocksOf(sourceProductStockFields, sourceProductStockTexts, {
    notWholeNumber: ListingScreenErrorNumber.SPLIT_SOURCE_STOCK_NOT_WHOLE_NUMBER,
    aboveLimit: ListingScreenErrorNumber.SPLIT_SOURCE_STOCK_ABOVE_LIMIT,
  });
  if (!sourceStocks.isSettled) return sourceStocks;
  return {
    isSettled: true,
    newProductStocks: newStocks.entered.map(({ field, stock }) => ({
      listedVariationId: field.fieldId,
      stock,
    })),
    sourceProductStocks: sourceStocks.entered.map(({ field, stock }) => ({
      variationId: field.fieldId,
      seenStock: field.seenStock,
      stock,
    })),
  };
}

export function splittingOutcomeOf(
  answer: ServerAnswer<{ readonly splitProductId: number }, SplittingRefusalDetails>,
): SplittingOutcome {
  if (answer.kind === ServerAnswerKind.DONE) {
    const { splitProductId: openedProductId } = answer.doneBody;
    return { kind: SplittingOutcomeKind.SPLIT, openedProductId, notice: null };
  }
  if (answer.kind !== ServerAnswerKind.REFUSED) {
    const notice = noticeOfFailedAnswer(answer);
    return { kind: SplittingOutcomeKind.FAILED, openedProductId: null, notice };
  }
  const { currentProductId, sourceStockRefusalReason, sourceStockErrorNumber } = answer;
  const notice = noticeOfFailedAnswer({
    ...answer,
    // The stock of the source product says more than that the split was refused.
    ...(sourceStockRefusalReason !== null &&
      sourceStockErrorNumber !== null && {
        refusalReason: sourceStockRefusalReason,
        errorNumber: sourceStockErrorNumber,
      }),
  });
  return currentProductId === null
    ? { kind: SplittingOutcomeKind.FAILED, openedProductId: null, notice }
    : { kind: SplittingOutcomeKind.MOVED_ELSEWHERE, openedProductId: currentProductId, notice };
}

/** True when the product may have been created all the same: under the same id, it isn't created twice. */
export function shouldReuseSplittingRequestId({ kind }: Pick<ServerAnswer, 'kind'>): boolean {
  return kind !== ServerAnswerKind.DONE && kind !== ServerAnswerKind.REFUSED;
}

function rowsOnPageOf(listedVariations: readonly ListedVariation[]): readonly ListedVariation[] {
  return listedVariations.filter(({ isRemoved }) => !isRemoved);
}

function variationLabelOf({ variationName }: ListedVariation): string {
  return variationName ?? SPLIT_CONFIRMATION_TEXTS.unnamedVariation;
}

function textOf(texts: StockTexts, fieldId: number): string {
  return texts.get(fieldId) ?? '';
}

function stocksOf<Field extends StockTextField>(
  fields: readonly Field[],
  texts: StockTexts,
  errors: { readonly notWholeNumber: ErrorNumberEntry; readonly aboveLimit: ErrorNumberEntry },
):
  | {
      readonly isSettled: true;
      readonly entered: readonly { readonly field: Field; readonly stock: number }[];
    }
  | { readonly isSettled: false; readonly notice: CustomerNotice } {
  const entered: { readonly field: Field; readonly stock: number }[] = [];
  for (const field of fields) {
    const reading = readWholeNumberText(textOf(texts, field.fieldId));
    switch (reading.kind) {
      case WholeNumberReadingKind.NOT_WHOLE_NUMBER:
        return { isSettled: false, notice: noticeOfError(errors.notWholeNumber) };
      case WholeNumberReadingKind.ABOVE_LIMIT:
        return { isSettled: false, notice: noticeOfError(errors.aboveLimit) };
      case WholeNumberReadingKind.WHOLE_NUMBER:
        entered.push({ field, stock: reading.wholeNumber });
    }
  }
  return { isSettled: true, entered };
}
