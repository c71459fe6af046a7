import type { ReactNode } from 'react';
import {
  type OverviewStock,
  OverviewStockKind,
  overviewStockOf,
  type VariationStock,
} from '#screens/catalogue/product/detailSectionValues.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ProductScreenFocusKind } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { StockAnswerLines } from '#screens/productFields/StockAnswerLines.tsx';
import { useStockAnswerHolder } from '#screens/productFields/useStockAnswerHolder.ts';
import {
  useVariationSection,
  type VariationSection,
} from '#screens/productFields/useVariationSection.ts';
import {
  useSellerSettingsReading,
  useSellerSettingsSettling,
} from './fields/SellerSettingsReadingProvider.tsx';
import {
  platformPriceEnablingOf,
  SellerSettingsReadingKind,
} from './fields/sellerSettingsReading.ts';
import { productReactionLineOf } from './photos/largePhotoView.ts';
import { bundleStockTextOf } from './platforms/bundleProductRules.ts';
import { scrollToProductScreenFocus } from './ports/productScreenScrolling.ts';
import type { ProductSectionProps } from './ports/productSectionProps.ts';
import { PriceSection } from './prices/PriceSection.tsx';
import { VariationStockField } from './variations/VariationStockField.tsx';

type PriceAndStockInputs = Pick<
  ProductSectionProps<'serverPort' | 'productDetailServerPort' | 'thisDevice'>,
  'ports' | 'product' | 'readingNumber' | 'account'
> & {
  /** After the label of the price. */
  readonly priceFieldTrailing?: ReactNode;
};

export function ProductPriceAndStock({ priceFieldTrailing, ...inputs }: PriceAndStockInputs) {
  const section = useVariationSection(inputs);
  const settingsReading = useSellerSettingsReading();
  const rereadSettings = useSellerSettingsSettling();
  const answerHolder = useStockAnswerHolder(inputs);
  if (!section) return null;
  const stock = overviewStockOf(section.variationStocks);
  const reactionLine = productReactionLineOf(inputs.product.reactionTotal);
  const bundleStockText = bundleStockTextOf(inputs.product.bundlePage);
  return (
    <div className="flex flex-col gap-2">
      <PriceSection
        {...section}
        values={section}
        isPlatformPriceEnabled={platformPriceEnablingOf(settingsReading)}
        basePriceLabelTrailing={priceFieldTrailing}
        fieldBesideBasePrice={
          bundleStockText === null &&
          stock.kind !== OverviewStockKind.NONE && (
            <StockBesidePrice
              stock={stock}
              section={section}
              onNotices={answerHolder.showAnswers}
            />
          )
        }
      />
      {bundleStockText && <p className="text-xs leading-5 text-ink-soft">{bundleStockText}</p>}
      <StockAnswerLines answers={answerHolder.answers} />
      {settingsReading.kind === SellerSettingsReadingKind.NOT_READ && settingsReading.notice && (
        <ReadingFailure notice={settingsReading.notice} onReread={rereadSettings} />
      )}
      {reactionLine && <p className="text-xs text-ink-faint tabular-nums">{reactionLine}</p>}
    </div>
  );
}

function StockBesidePrice({
  stock,
  section,
  onNotices,
}: {
  readonly stock: Exclude<OverviewStock<VariationStock>, { readonly kind: OverviewStockKind.NONE }>;
  readonly section: VariationSection;
  readonly onNotices: Parameters<typeof VariationStockField>[0]['onNotices'];
}) {
  if (stock.kind === OverviewStockKind.STOCK_FIELD) {
    return (
      <VariationStockField
        variation={stock.variation}
        section={section}
        onNotices={onNotices}
        labelClass={cn(fieldLabelClass, 'min-h-5')}
      />
    );
  }
  const text = `計 ${stock.stockTotal}（種類ごと）`;
  return (
    <div className="flex flex-col items-start gap-1">
      <span aria-hidden="true" className={cn(fieldLabelClass, 'min-h-5')}>
        在庫
      </span>
      <button
        type="button"
        aria-label={`在庫 ${text}`}
        onClick={() =>
          scrollToProductScreenFocus({ kind: ProductScreenFocusKind.STOCK_AND_VARIATIONS })
        }
        className={cn(buttonLinkClass, '-ml-2')}
      >
        {text}
      </button>
    </div>
  );
}
