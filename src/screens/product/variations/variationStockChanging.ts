import { ProductStockPriceErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { StockChangeKind, StockSaveOutcome } from '#screens/catalogue/fields/stockFieldPolicy.ts';
import { stockRestorationScreenOperationOf } from '#screens/catalogue/operations/productScreenOperations.ts';
import type { VariationStock } from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { StockRestoration } from '#screens/catalogue/product/productEdits.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { isEndOpen, ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { HandedOverStockChange } from '#screens/kit/fields/stockSaving.ts';
import {
  type AllocatedStock,
  isListingElsewhere,
} from '#screens/productFields/detailedAllocation.ts';
import { readProductNow } from '#screens/productFields/productReading.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { StockAnswerHolder } from '#screens/productFields/useStockAnswerHolder.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import { sendWithRequestedConfirmation } from '#screens/server/product/requestedConfirmationSending.ts';
import type { StockRestorationAsking } from './StockRestorationQuestionPlace.tsx';
import {
  type StockRestorationChoices,
  stockRestorationChoicesOf,
  stockRestoredExclusionLinesOf,
} from './stockRestorationAnswer.ts';

export type VariationStockChangingInputs = {
  readonly variation: Pick<VariationStock, 'variationId' | 'listingSwitches'> & AllocatedStock;
  readonly section: Pick<
    VariationSection<'changeStock' | 'restoreStockFromZero'>,
    | 'product'
    | 'selectedPlatforms'
    | 'platformNames'
    | 'serverPort'
    | 'productReadingPort'
    | 'deviceId'
    | 'readingNumber'
    | 'account'
  >;
  /** Takes what became of a change, also when the field has gone. Nothing to tell clears what was told before. */
  readonly onNotices: StockAnswerHolder['showAnswers'];
};

const { customerGuide, number } = ProductStockPriceErrorNumber.STOCK_REDUCTION_UNCERTAIN;
const REDUCTION_UNCERTAIN: CustomerNotice = { text: customerGuide, errorNumber: number };

type StockChange = { readonly stockBefore: number; readonly stockAfter: number };

/** Gives what sends a changed stock. It runs in the lane of the stock. */
export function variationStockChangingOf(
  { variation, section, onNotices }: VariationStockChangingInputs,
  askStockRestoration: StockRestorationAsking,
): (change: HandedOverStockChange) => Promise<StockSaveOutcome> {
  const { variationId, listingSwitches } = variation;
  const { selectedPlatforms, platformNames, serverPort, deviceId, account } = section;

  const stockIn = ({ variations }: ProductDetail) =>
    variations.find((one) => one.variationId === variationId)?.stock;
  const isStockAt = (stockAfter: number) => (product: ProductDetail) =>
    stockIn(product) === stockAfter;
  /**
   * The server adds the difference, and the seller has named a total: what another window has added since
   * would count twice.
   */
  const refusalOfRaise = ({ stockBefore }: { readonly stockBefore: number }) =>
    newServerReading(() =>
      readProductNow(section.productReadingPort, section.product.productId),
    ).noticeBeforeSending((product) => {
      const stockNow = stockIn(product) ?? 0;
      return stockNow > stockBefore
        ? { text: `在庫はほかの画面で ${stockNow} に増えています。`, errorNumber: '' }
        : null;
    });
  const listWith = async (send: () => Promise<StockSaveOutcome>) => {
    const end = await account.listing(
      send,
      productSavingPlacesOf(account).stockOf(variationId).stock,
    );
    if (end.isSent) return end.answer;
    onNotices(end.notice);
    return StockSaveOutcome.NOT_SAVED;
  };

  const changeStock = (change: StockChange) => {
    const isListing = isListingElsewhere(
      listingSwitches,
      { ...variation, stock: change.stockBefore },
      { ...variation, stock: change.stockAfter },
    );
    return isListing ? listWith(() => sendChange(change)) : sendChange(change);
  };

  const sendChange = async (change: StockChange) => {
    const isRaise = change.stockAfter > change.stockBefore;
    const refusal = isRaise && (await refusalOfRaise(change));
    if (refusal) {
      onNotices(refusal);
      return StockSaveOutcome.NOT_SAVED;
    }
    const { end, notice } = await sendWithRequestedConfirmation(
      (isConfirmed) => serverPort.changeStock(variationId, change, deviceId, isConfirmed),
      platformNames,
    );
    const isLost = end === SaveEnd.NOT_REACHED;
    if (isLost && !isRaise) {
      // A lower stock doesn't prove that the change was done, for a sale lowers it, too. Nor may the seller be
      // told to try again: the reduction would count twice.
      onNotices(REDUCTION_UNCERTAIN, [], () => false);
    } else {
      onNotices(notice, [], isLost ? isStockAt(change.stockAfter) : undefined);
    }
    if (isLost) return StockSaveOutcome.NOT_REACHED;
    return end === SaveEnd.SAVED ? StockSaveOutcome.SAVED : StockSaveOutcome.NOT_SAVED;
  };

  const restoreStock = async (stockAfter: number) => {
    const choices = stockRestorationChoicesOf(listingSwitches, selectedPlatforms);
    const restoration = await askStockRestoration({ variationId, stockAfter, choices });
    if (!restoration) {
      onNotices(null);
      return StockSaveOutcome.NOT_SAVED;
    }
    const sendNow = () => sendRestoration(restoration, choices);
    return restoration.listingSwitchIdsToList.length === 0 ? sendNow() : listWith(sendNow);
  };

  const sendRestoration = async (
    restoration: StockRestoration,
    choices: StockRestorationChoices,
  ) => {
    const refusal = await refusalOfRaise({ stockBefore: 0 });
    if (refusal) {
      onNotices(refusal);
      return StockSaveOutcome.NOT_SAVED;
    }
    const answer = await serverPort.restoreStockFromZero(
      variationId,
      restoration,
      deviceId,
      stockRestorationScreenOperationOf(restoration),
    );
    if (answer.kind !== ServerAnswerKind.DONE) {
      const isLost = isEndOpen(answer);
      const isDoneOn = isLost ? isStockAt(restoration.stockAfter) : undefined;
      onNotices(noticeOfFailedAnswer(answer), [], isDoneOn);
      return isLost ? StockSaveOutcome.NOT_REACHED : StockSaveOutcome.NOT_SAVED;
    }
    onNotices(null, stockRestoredExclusionLinesOf(answer.doneBody, choices));
    return StockSaveOutcome.SAVED;
  };

  return (change) =>
    change.kind === StockChangeKind.CHANGE_STOCK
      ? changeStock({ stockBefore: change.stockBefore, stockAfter: change.stockAfter })
      : restoreStock(change.stockAfter);
}
