import { StockChangeKind, StockSaveOutcome } from '#screens/catalogue/fields/stockFieldPolicy.ts';
import { stockRestorationScreenOperationOf } from '#screens/catalogue/operations/productScreenOperations.ts';
import type { VariationStock } from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { noticeOfUnsavedInput } from '#screens/catalogue/saving/productInputSaving.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { isEndOpen, ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { StockField } from '#screens/kit/fields/StockField.tsx';
import { readProductNow } from '#screens/productFields/productReading.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { StockAnswerHolder } from '#screens/productFields/useStockAnswerHolder.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import { sendWithRequestedConfirmation } from '#screens/server/product/requestedConfirmationSending.ts';
import {
  StockRestorationQuestionPlace,
  useStockRestorationQuestionPlace,
} from './StockRestorationQuestionPlace.tsx';
import {
  stockRestorationChoicesOf,
  stockRestoredExclusionLinesOf,
} from './stockRestorationAnswer.ts';

type VariationStockFieldInputs = {
  readonly variation: Pick<VariationStock, 'variationId' | 'stock' | 'listingSwitches'>;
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
  /** Takes what became of a change, also when the field has gone. Empty lists clear what was told before. */
  readonly onNotices: StockAnswerHolder['showAnswers'];
  readonly labelClass?: string;
};

/** The stock of one variation. Before it comes back from 0, the seller is asked where to list it again. */
export function VariationStockField({
  variation,
  section,
  onNotices,
  labelClass = fieldLabelClass,
}: VariationStockFieldInputs) {
  const { variationId, stock, listingSwitches } = variation;
  const { selectedPlatforms, platformNames, serverPort, deviceId, readingNumber, account } =
    section;
  const askStockRestoration = useStockRestorationQuestionPlace();
  if (!askStockRestoration) {
    return (
      <StockRestorationQuestionPlace>
        <VariationStockField {...{ variation, section, onNotices, labelClass }} />
      </StockRestorationQuestionPlace>
    );
  }

  const isStockAt =
    (stockAfter: number) =>
    ({ variations }: ProductDetail) =>
      variations.some((one) => one.variationId === variationId && one.stock === stockAfter);
  /**
   * The server adds the difference, and the seller has named a total: what another window has added since
   * would count twice.
   */
  const refusalOfRaise = ({ stockBefore }: { readonly stockBefore: number }) =>
    newServerReading(() =>
      readProductNow(section.productReadingPort, section.product.productId),
    ).noticeBeforeSending(({ variations }) => {
      const { stock: stockNow = 0 } =
        variations.find((one) => one.variationId === variationId) ?? {};
      return stockNow > stockBefore
        ? { text: `在庫はほかの画面で ${stockNow} に増えています。`, errorNumber: '' }
        : null;
    });

  const changeStock = async (change: { stockBefore: number; stockAfter: number }) => {
    const refusal = change.stockAfter > change.stockBefore && (await refusalOfRaise(change));
    if (refusal) {
      onNotices([refusal], []);
      return StockSaveOutcome.NOT_SAVED;
    }
    const { end, notice } = await sendWithRequestedConfirmation(
      (isConfirmed) => serverPort.changeStock(variationId, change, deviceId, isConfirmed),
      platformNames,
    );
    const isLost = end === SaveEnd.NOT_REACHED;
    // A sale lowers it too, so that a lower stock doesn't show the change done.
    const isFoundDone = isLost && change.stockAfter > change.stockBefore;
    onNotices(notice ? [notice] : [], [], isFoundDone ? isStockAt(change.stockAfter) : undefined);
    if (isLost) return StockSaveOutcome.NOT_REACHED;
    return end === SaveEnd.SAVED ? StockSaveOutcome.SAVED : StockSaveOutcome.NOT_SAVED;
  };

  const restoreStock = async (stockAfter: number) => {
    const choices = stockRestorationChoicesOf(listingSwitches, selectedPlatforms);
    const restoration = await askStockRestoration({ variationId, stockAfter, choices });
    if (!restoration) {
      onNotices([], []);
      return StockSaveOutcome.NOT_SAVED;
    }
    const isListing = restoration.listingSwitchIdsToList.length > 0;
    // The saves under way include this one, so that there is no waiting for them.
    const refusal =
      isListing && account.hasUnsavedText()
        ? noticeOfUnsavedInput(account)
        : await refusalOfRaise({ stockBefore: 0 });
    if (refusal) {
      onNotices([refusal], []);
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
      onNotices([noticeOfFailedAnswer(answer)], [], isLost ? isStockAt(stockAfter) : undefined);
      return isLost ? StockSaveOutcome.NOT_REACHED : StockSaveOutcome.NOT_SAVED;
    }
    onNotices([], stockRestoredExclusionLinesOf(answer.doneBody, choices));
    return StockSaveOutcome.SAVED;
  };

  return (
    <div className="flex min-w-0 flex-col gap-1">
      <span aria-hidden="true" className={labelClass}>
        在庫
      </span>
      <StockField
        readStock={stock}
        readRevision={readingNumber}
        savingPlace={productSavingPlacesOf(account).stockOf(variationId).stock}
        onStockChange={(change) =>
          change.kind === StockChangeKind.CHANGE_STOCK
            ? changeStock({ stockBefore: change.stockBefore, stockAfter: change.stockAfter })
            : restoreStock(change.stockAfter)
        }
      />
    </div>
  );
}
