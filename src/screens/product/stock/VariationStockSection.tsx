import {
  isStockFieldInStockSection,
  type VariationStock,
} from '#screens/catalogue/product/detailSectionValues.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { MoreOperationsMenu } from '#screens/kit/operations/MoreOperationsMenu.tsx';
import * as lineClasses from '#screens/kit/tradesAndListings/variationLineClasses.ts';
import {
  StockAnswerLines,
  VariationFieldAnswerLines,
} from '#screens/productFields/StockAnswerLines.tsx';
import type { StockAnswerHolder } from '#screens/productFields/useStockAnswerHolder.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import {
  shownVariationFieldAnswersOf,
  variationFieldIdentityTextOf,
  variationLineFieldIdentitiesOf,
} from '#screens/productFields/variationFieldAnswers.ts';
import { VariationLineShape, variationLineShapeOf } from '#screens/productFields/variationLines.ts';
import {
  shownVariationNameOf,
  VariationTextFieldPlacement,
} from '#screens/productFields/variationTextFields.ts';
import {
  SHARED_VARIATION_NAME_NOTE,
  variationIdsWithSharedNameOf,
} from '#shared/variationNames.ts';
import { VariationImageChoice } from '../variations/VariationImageChoice.tsx';
import { VariationPriceField } from '../variations/VariationPriceField.tsx';
import { VariationStockField } from '../variations/VariationStockField.tsx';
import { variationTextFieldsOf } from '../variations/VariationTextField.tsx';
import { VariationTextSendingNoteList } from '../variations/VariationTextSendingNoteList.tsx';
import { isVariationImageSelectionOffered } from '../variations/variationPhotos.ts';
import { variationTextSendingNotesOf } from '../variations/variationTextSendingNotes.ts';
import { deleteVariation } from './deleteVariation.ts';

type VariationStockSectionInputs = {
  readonly section: VariationSection;
  readonly answerHolder: StockAnswerHolder;
  readonly onApparentStockOpen: (variationId: number) => void;
  readonly onVariationFieldsOpen: () => void;
};

const GRID_CLASSES: Readonly<Record<VariationLineShape, string>> = {
  [VariationLineShape.WITH_PHOTO]: lineClasses.VARIATION_LINE_WITH_PHOTO_TEXT_GRID_CLASS,
  [VariationLineShape.WITHOUT_PHOTO]: lineClasses.VARIATION_LINE_WITHOUT_PHOTO_TEXT_GRID_CLASS,
  [VariationLineShape.NAME_ONLY]: lineClasses.VARIATION_LINE_NAME_ONLY_GRID_CLASS,
};

/** The variations of a product, one to a line. */
export function VariationStockSection(inputs: VariationStockSectionInputs) {
  const { section, answerHolder } = inputs;
  const { product, variationStocks } = section;
  const shape = variationLineShapeOf(
    variationStocks.length,
    isVariationImageSelectionOffered(product),
  );
  const sharedNameIds = variationIdsWithSharedNameOf(variationStocks);
  return (
    <section aria-label="在庫" className="flex flex-col gap-2">
      {shape !== VariationLineShape.NAME_ONLY && <Heads shape={shape} />}
      <ul>
        {variationStocks.map((variation) => (
          <VariationLine
            key={variation.variationId}
            variation={variation}
            shape={shape}
            hasSharedName={sharedNameIds.has(variation.variationId)}
            {...inputs}
          />
        ))}
      </ul>
      {shape !== VariationLineShape.NAME_ONLY && (
        <VariationTextSendingNoteList
          notes={variationTextSendingNotesOf(product)}
          className={lineClasses.VARIATION_TEXT_SENDING_NOTES_CLASS}
        />
      )}
      <StockAnswerLines answers={answerHolder.answers} />
    </section>
  );
}

function Heads({ shape }: { readonly shape: VariationLineShape }) {
  const hasPhotos = shape === VariationLineShape.WITH_PHOTO;
  return (
    <div
      aria-hidden="true"
      className={
        hasPhotos
          ? lineClasses.VARIATION_LINE_WITH_PHOTO_TEXT_HEAD_CLASS
          : lineClasses.VARIATION_LINE_WITHOUT_PHOTO_TEXT_HEAD_CLASS
      }
    >
      <span className="[grid-area:name]">種類名</span>
      {hasPhotos && (
        <span className="[grid-column:photo-start/link-end] [grid-row:1]">
          写真（種類ごとの出品に使う）
        </span>
      )}
      <span className={lineClasses.VARIATION_LINE_PRICE_PLACE_CLASS}>価格（空なら基準価格）</span>
      <span className={lineClasses.VARIATION_LINE_STOCK_PLACE_CLASS}>在庫</span>
      <span className="[grid-area:sku]">SKU</span>
    </div>
  );
}

function VariationLine({
  variation,
  shape,
  hasSharedName,
  section,
  answerHolder,
  onApparentStockOpen,
  onVariationFieldsOpen,
}: VariationStockSectionInputs & {
  readonly variation: VariationStock;
  readonly shape: VariationLineShape;
  readonly hasSharedName: boolean;
}) {
  const { variationId, name } = variation;
  const shownName = shownVariationNameOf(name);
  const readVariation = section.product.variations.find((one) => one.variationId === variationId);
  const hasFields = shape !== VariationLineShape.NAME_ONLY;
  const textFields = variationTextFieldsOf(
    { ...variation, ...readVariation },
    { section, placement: VariationTextFieldPlacement.VARIATION_TABLE, answerHolder },
  );
  return (
    <li className={lineClasses.VARIATION_LINE_CLASS}>
      <fieldset aria-label={shownName} className={cn('min-w-0', GRID_CLASSES[shape])}>
        <span
          className={cn(
            lineClasses.VARIATION_LINE_NAME_CLASS,
            hasFields && lineClasses.SHOWN_IN_VARIATION_CARDS_CLASS,
          )}
        >
          {shownName}
        </span>
        {hasFields && (
          <div className={lineClasses.VARIATION_LINE_NAME_FIELD_PLACE_CLASS}>
            {textFields.nameField}
          </div>
        )}
        {shape === VariationLineShape.WITH_PHOTO && readVariation && (
          <VariationImageChoice variation={readVariation} section={section} />
        )}
        {hasFields && (
          <div className={lineClasses.VARIATION_LINE_FIELDS_CLASS}>
            <div className={lineClasses.VARIATION_LINE_PRICE_PLACE_CLASS}>
              <span aria-hidden="true" className={lineClasses.VARIATION_LINE_FIELD_LABEL_CLASS}>
                価格
              </span>
              <VariationPriceField {...{ variation, section, answerHolder }} />
            </div>
            {isStockFieldInStockSection(section.variationStocks.length) && (
              <div className={lineClasses.VARIATION_LINE_STOCK_PLACE_CLASS}>
                <VariationStockField
                  variation={variation}
                  section={section}
                  onNotices={answerHolder.showAnswers}
                  labelClass={lineClasses.VARIATION_LINE_FIELD_LABEL_CLASS}
                />
              </div>
            )}
          </div>
        )}
        {hasFields && (
          <div className={lineClasses.VARIATION_LINE_SKU_FIELD_PLACE_CLASS}>
            {textFields.skuField}
          </div>
        )}
        <div className="[grid-area:more]">
          <MoreOperationsMenu
            title={`${shownName}のほかの操作`}
            operations={[
              { label: '見かけの在庫', onSelect: () => onApparentStockOpen(variationId) },
              { label: '種類ごとの項目', onSelect: onVariationFieldsOpen },
              {
                label: '種類を削除',
                onSelect: () => deleteVariation(variation, section, answerHolder),
                isDestructive: true,
              },
            ]}
          />
        </div>
      </fieldset>
      <div className="flex flex-col gap-1 not-empty:pt-2">
        {hasSharedName && <p className="text-xs text-ink-soft">{SHARED_VARIATION_NAME_NOTE}</p>}
        {variationLineFieldIdentitiesOf(variationId).map((field) => (
          <VariationFieldAnswerLines
            key={variationFieldIdentityTextOf(field)}
            answers={shownVariationFieldAnswersOf(answerHolder.fieldAnswerOf(field))}
          />
        ))}
      </div>
    </li>
  );
}
