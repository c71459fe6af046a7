import type { VariationStock } from '#screens/catalogue/product/detailSectionValues.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { sendWithRequestedConfirmation } from '#screens/server/product/requestedConfirmationSending.ts';
import { ApparentStockInput } from './ApparentStockInput.tsx';
import { DetailedAllocationPanel } from './DetailedAllocationPanel.tsx';
import { isListingElsewhere } from './detailedAllocation.ts';
import { productSavingPlacesOf } from './productSavingPlaces.ts';
import { StockAnswerLines } from './StockAnswerLines.tsx';
import { saveWithListing } from './savingBeforeListing.ts';
import type { StockAnswerHolder } from './useStockAnswerHolder.ts';
import type { VariationSection } from './useVariationSection.ts';
import { shownVariationNameOf } from './variationTextFields.ts';

type ApparentStockInputs = {
  readonly section: VariationSection;
  readonly answerHolder: StockAnswerHolder;
};

export type ApparentStockSection = Pick<
  VariationSection<
    | 'changeApparentStock'
    | 'saveDetailedAllocation'
    | 'disableDetailedAllocation'
    | 'appendListingSwitchToPriorityOrder'
  >,
  'serverPort' | 'readingNumber' | 'account' | 'selectedPlatforms' | 'platformNames'
>;

/** How many pieces of each variation the marketplaces see. */
export function VariationApparentStockList({ section, answerHolder }: ApparentStockInputs) {
  return (
    <section aria-label="見かけの在庫" className="flex max-w-160 flex-col gap-3">
      <p className="text-xs leading-5 text-ink-faint">
        フリマに見せる在庫の数を入れます。数を入れると、フリマごとに出す数を決める「詳細設定」が出ます。
      </p>
      <ul className="divide-y divide-line">
        {section.variationStocks.map((variation) => (
          <ApparentStockLine
            key={variation.variationId}
            {...{ variation, section, answerHolder }}
          />
        ))}
      </ul>
      <StockAnswerLines answers={answerHolder.answers} />
    </section>
  );
}

/** The field of a variation in this part of the page. */
export function apparentStockFieldOf(place: Element, variationId: number): HTMLInputElement | null {
  return place.querySelector(`[data-apparent-stock-line="${variationId}"] input`);
}

export function ApparentStockLine({
  variation,
  section: { serverPort, readingNumber, account, selectedPlatforms, platformNames },
  answerHolder: { showAnswers },
}: {
  readonly variation: VariationStock;
  readonly section: ApparentStockSection;
  readonly answerHolder: Pick<StockAnswerHolder, 'showAnswers'>;
}) {
  const { variationId, name, stock, apparentStockQuantity } = variation;
  const { apparentStock, allocation } = productSavingPlacesOf(account).stockOf(variationId);
  const changeApparentStock = async (quantity: number | null) => {
    const send = () =>
      sendWithRequestedConfirmation(
        (isConfirmed) => serverPort.changeApparentStock(variationId, quantity, isConfirmed),
        platformNames,
      );
    const after = { ...variation, apparentStockQuantity: quantity };
    const isListing = isListingElsewhere(variation.listingSwitches, variation, after);
    const outcome = await (isListing ? saveWithListing(apparentStock, send) : send());
    // The allocation panel goes, and what was arranged there with it.
    if (outcome.end === SaveEnd.SAVED && quantity === null) {
      account.fieldOf(allocation.fieldId).dropText();
    }
    return outcome;
  };
  return (
    <li data-apparent-stock-line={variationId} className="flex flex-col gap-3 py-3">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 text-sm">
        <span className="min-w-24 flex-1 font-medium wrap-anywhere">
          {shownVariationNameOf(name)}
        </span>
        <span className="text-xs text-ink-faint tabular-nums">在庫 {stock}</span>
        <ApparentStockInput
          variationName={shownVariationNameOf(name)}
          readQuantity={apparentStockQuantity}
          readRevision={readingNumber}
          savingPlace={apparentStock}
          onChange={changeApparentStock}
        />
      </div>
      {apparentStockQuantity !== null && (
        <DetailedAllocationPanel
          facts={{ ...variation, selectedPlatforms, platformNames }}
          serverPort={serverPort}
          readRevision={readingNumber}
          savingPlace={allocation}
          onAppended={(notice) => showAnswers(notice)}
        />
      )}
    </li>
  );
}
