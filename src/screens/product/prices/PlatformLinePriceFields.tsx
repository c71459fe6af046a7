import { CommittedPriceKind } from '#screens/catalogue/fields/committedPrice.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { ClearableMoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { useClearablePriceEntering } from '#screens/kit/fields/usePriceEntering.ts';
import { productSavingPlacesOf } from '../fields/productSavingPlaces.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { PriceSectionNotices } from './PriceSection.tsx';
import {
  originPricePlaceholderOf,
  type PlatformLinePriceField,
  platformLinePriceFieldNameOf,
} from './platformLinePrice.ts';
import { type PriceSavingInputs, useProductPriceSaving } from './useProductPriceSaving.ts';

type PlatformLinePriceFieldsInputs = PriceSavingInputs &
  Pick<ProductSectionProps, 'readingNumber' | 'account'> & {
    readonly fields: readonly PlatformLinePriceField[];
    readonly platformName: string;
  };

type PriceSaving = ReturnType<typeof useProductPriceSaving>;

/** A marketplace's own prices. Each one is saved as the seller leaves it. */
export function PlatformLinePriceFields({
  fields,
  product,
  serverPort,
  ...inputs
}: PlatformLinePriceFieldsInputs) {
  const saving = useProductPriceSaving({ product, serverPort });
  return (
    <div className="flex min-w-0 flex-col gap-3">
      {fields.map((field) => (
        <LinePriceField key={field.listingSwitchId} field={field} saving={saving} {...inputs} />
      ))}
      <PriceSectionNotices answer={saving.lastAnswer} />
    </div>
  );
}

function LinePriceField({
  field,
  saving: { lastAnswer, savePrice },
  platformName,
  readingNumber,
  account,
}: Pick<PlatformLinePriceFieldsInputs, 'platformName' | 'readingNumber' | 'account'> & {
  readonly field: PlatformLinePriceField;
  readonly saving: PriceSaving;
}) {
  const { listingSwitchId, variationName, platformPrice } = field;
  const entering = useClearablePriceEntering(
    platformPrice,
    (price) => savePrice({ kind: CommittedPriceKind.PLATFORM_PRICE, listingSwitchId, price }),
    readingNumber,
    productSavingPlacesOf(account).platformPrice(listingSwitchId),
  );
  return (
    <div className="flex min-w-0 flex-col gap-1">
      {variationName !== null && <span className={fieldLabelClass}>{variationName}</span>}
      <ClearableMoneyField
        entering={entering}
        aria-label={platformLinePriceFieldNameOf(field, platformName)}
        placeholder={originPricePlaceholderOf(field)}
        commitsOnLeaving
        rangeProblems={lastAnswer?.rangeProblems.filter(
          (problem) => problem.listingSwitchId === listingSwitchId,
        )}
      />
    </div>
  );
}
