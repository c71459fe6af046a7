import { type ReactNode, useEffect } from 'react';
import { CommittedPriceKind } from '#screens/catalogue/fields/committedPrice.ts';
import { platformPriceFieldsOf } from '#screens/catalogue/fields/platformPriceFields.ts';
import {
  ownPricedOnlyVariationOf,
  type StockPriceSectionValues,
} from '#screens/catalogue/product/detailSectionValues.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { MoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import {
  isPlatformPriceField,
  productSavingPlacesOf,
} from '#screens/productFields/productSavingPlaces.ts';
import { basePriceLabelOf } from '../fields/contentSaveActionsView.ts';
import type { PriceSavingAnswer } from '../fields/priceSavingAnswer.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  type PriceSavingInputs,
  useAnswerOfPriceField,
  useProductPriceSaving,
} from './useProductPriceSaving.ts';

type PriceSectionInputs = PriceSavingInputs &
  Pick<ProductSectionProps, 'readingNumber' | 'account'> & {
    readonly values: StockPriceSectionValues;
    /** Null while that isn't known. */
    readonly isPlatformPriceEnabled: boolean | null;
    readonly basePriceLabelTrailing?: ReactNode;
    readonly fieldBesideBasePrice?: ReactNode;
  };

/** The price from which all others of the product start. */
export function PriceSection({
  product,
  serverPort,
  readingNumber,
  account,
  values,
  isPlatformPriceEnabled,
  basePriceLabelTrailing,
  fieldBesideBasePrice,
}: PriceSectionInputs) {
  const { lastAnswer, savePrice } = useProductPriceSaving({ product, serverPort });
  const place = productSavingPlacesOf(account).basePrice;
  const answer = useAnswerOfPriceField(lastAnswer, place);
  useEffect(() => {
    // Marketplace price fields went with the setting: texts left in them would hold the listing.
    if (isPlatformPriceEnabled === false) account.dropTextsOf(isPlatformPriceField);
  });
  const { variationPrices, platformPriceListingSwitches, selectedPlatforms } = values;
  const onlyVariation = ownPricedOnlyVariationOf(values);
  const label = basePriceLabelOf({
    variationPriceFieldCount: variationPrices.length > 1 ? variationPrices.length : 0,
    platformPriceFieldCount: platformPriceFieldsOf({
      isPlatformPriceEnabled: isPlatformPriceEnabled === true,
      listingSwitches: platformPriceListingSwitches,
      selectedPlatforms,
    }).length,
  });
  return (
    <section
      id={productScreenAnchorIdOf({
        kind: ProductScreenFocusKind.PRICE_SECTION,
        platformCode: '', // one place for all marketplaces
      })}
      aria-label="価格"
      className="flex min-w-0 scroll-mt-4 flex-col gap-2"
    >
      <div className={cn('grid gap-4', fieldBesideBasePrice ? 'grid-cols-2' : 'max-w-60')}>
        <div className="flex min-w-0 flex-col gap-1">
          <div className="flex min-h-5 flex-wrap items-center justify-between gap-x-2">
            <span className={fieldLabelClass}>{label}</span>
            {basePriceLabelTrailing}
          </div>
          <MoneyField
            aria-label="基準価格"
            readPrice={onlyVariation?.price ?? product.basePrice}
            readRevision={readingNumber}
            savingPlace={place}
            onCommit={(basePrice, occasion) =>
              savePrice(
                {
                  kind: CommittedPriceKind.BASE_PRICE,
                  basePrice,
                  ...(onlyVariation && { followingVariationId: onlyVariation.variationId }),
                },
                occasion,
              )
            }
            rangeProblems={answer?.rangeProblems}
            isRequiredMissing={product.basePrice === 0}
          />
        </div>
        {fieldBesideBasePrice && <div className="min-w-0">{fieldBesideBasePrice}</div>}
      </div>
      <PriceSectionNotices answer={answer} />
    </section>
  );
}

/** What became of the last saving. The marketplaces' limits stand at their fields. */
export function PriceSectionNotices({
  answer,
}: {
  readonly answer: Pick<PriceSavingAnswer, 'notice' | 'rangeProblems' | 'removedNotices'> | null;
}) {
  return (
    <>
      {answer?.notice && answer.rangeProblems.length === 0 && (
        <ScreenNoticeLine notice={answer.notice} />
      )}
      {answer?.removedNotices.map((text) => (
        <p key={text} role="status" className="text-xs text-ink-faint">
          {text}
        </p>
      ))}
    </>
  );
}
