import { SummaryOpeningKind } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import {
  VARIATION_LINES_PLACE_CLASS,
  VARIATION_TEXT_SENDING_NOTES_IN_CARD_FOLD_CLASS,
  VARIATION_TEXT_SENDING_NOTES_IN_FOLD_CLASS,
} from '#screens/kit/tradesAndListings/variationLineClasses.ts';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import {
  useVariationSection,
  type VariationSection,
} from '#screens/productFields/useVariationSection.ts';
import { VariationApparentStockList } from '#screens/productFields/VariationApparentStockList.tsx';
import { VariationTextFieldPlacement } from '#screens/productFields/variationTextFields.ts';
import { VariationContentFields } from '../content/SharedContentFields.tsx';
import {
  apparentStockFoldSummaryOf,
  stockAndVariationsSummaryOf,
  stockAndVariationsSummaryPlacementOf,
} from '../facts/detailSummaries.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { PageUnitNoticeList } from '../variations/PageUnitNoticeList.tsx';
import { pageUnitNoticesOf } from '../variations/pageUnits.ts';
import { variationTextFieldsOf } from '../variations/VariationTextField.tsx';
import { VariationTextSendingNoteList } from '../variations/VariationTextSendingNoteList.tsx';
import { variationImageUnusedTextOf } from '../variations/variationPhotos.ts';
import { variationTextSendingNotesOf } from '../variations/variationTextSendingNotes.ts';
import {
  ApparentStockFold,
  StockAndVariationsFoldKind,
  VariationFieldsFold,
} from './ApparentStockFold.tsx';
import { useStockSectionOpening } from './useStockSectionOpening.ts';
import { useVariationAdditionDraft } from './useVariationAdditionDraft.ts';
import { VariationAddition } from './VariationAddition.tsx';
import { VariationStockSection } from './VariationStockSection.tsx';

/** Of the section around the line, to which the overview leads. */
export const STOCK_AND_VARIATIONS_ANCHOR_ID = productScreenAnchorIdOf({
  kind: ProductScreenFocusKind.STOCK_AND_VARIATIONS,
});

const LABEL = '在庫と種類';

/** A line of a summary list. It holds everything about the product's variations. */
export function ProductDetailStockPriceSection(
  inputs: Pick<
    ProductSectionProps<'serverPort' | 'productDetailServerPort' | 'thisDevice'>,
    'ports' | 'product' | 'readingNumber' | 'account'
  >,
) {
  const section = useVariationSection(inputs);
  return section && <StockAndVariationsLine key={section.product.productId} section={section} />;
}

function StockAndVariationsLine({ section }: { readonly section: VariationSection }) {
  const { product, variationStocks } = section;
  const isPhoneWidth = useIsPhoneWidth();
  const additionDraft = useVariationAdditionDraft();
  const opening = useStockSectionOpening(section);
  const { lineHolder, apparentStockHolder } = opening;
  const isSkuInLines = variationStocks.length >= 2;
  const unusedImageText = variationImageUnusedTextOf(product);
  const isBundle = Boolean(product.bundlePage);
  return (
    <SummaryLine
      label={LABEL}
      summary={isBundle ? 'まとめ商品' : stockAndVariationsSummaryOf(product.variations)}
      summaryPlacement={stockAndVariationsSummaryPlacementOf(product.variations, isPhoneWidth)}
      opening={{
        kind: SummaryOpeningKind.IN_PLACE,
        isOpen: opening.isLineOpen,
        onOpenChange: opening.changeLineOpen,
        sheetTitle: LABEL,
      }}
    >
      <div ref={opening.contentHolder} className={VARIATION_LINES_PLACE_CLASS}>
        <div className="flex flex-col gap-2 not-empty:pb-4">
          <PageUnitNoticeList notices={pageUnitNoticesOf(product)} />
          {unusedImageText && <p className="text-xs text-ink-faint">{unusedImageText}</p>}
        </div>
        {!isBundle && (
          <>
            <VariationStockSection
              section={section}
              answerHolder={lineHolder}
              onApparentStockOpen={opening.openApparentStock}
              onVariationFieldsOpen={opening.openVariationFields}
            />
            <VariationAddition section={section} additionDraft={additionDraft} />
          </>
        )}
        <div className="flex flex-col pt-3">
          {!isBundle && (
            <ApparentStockFold
              summary={apparentStockFoldSummaryOf(variationStocks)}
              {...opening.foldOpeningOf(StockAndVariationsFoldKind.APPARENT_STOCK)}
            >
              <VariationApparentStockList section={section} answerHolder={apparentStockHolder} />
            </ApparentStockFold>
          )}
          <VariationFieldsFold
            isSkuInLines={isSkuInLines}
            {...opening.foldOpeningOf(StockAndVariationsFoldKind.VARIATION_FIELDS)}
          >
            <VariationContentFields
              areNameAndSkuInLines={isSkuInLines}
              textFieldsOf={(variationId) => {
                const variation = product.variations.find((one) => one.variationId === variationId);
                if (!variation) return null;
                const placement = VariationTextFieldPlacement.VARIATION_FIELDS_FOLD;
                return variationTextFieldsOf(variation, {
                  section,
                  placement,
                  answerHolder: lineHolder,
                });
              }}
              belowVariationFields={
                <VariationTextSendingNoteList
                  notes={variationTextSendingNotesOf(product)}
                  className={
                    isSkuInLines
                      ? VARIATION_TEXT_SENDING_NOTES_IN_CARD_FOLD_CLASS
                      : VARIATION_TEXT_SENDING_NOTES_IN_FOLD_CLASS
                  }
                />
              }
            />
          </VariationFieldsFold>
        </div>
      </div>
    </SummaryLine>
  );
}
