import { CommittedPriceKind } from '#screens/catalogue/fields/committedPrice.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { ClearableMoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { useClearablePriceEntering } from '#screens/kit/fields/usePriceEntering.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { PriceSectionNotices } from './PriceSection.tsx';
import {
  originPricePlaceholderOf,
  type PlatformLinePriceField,
  platformLinePriceFieldNameOf,
} from './platformLinePrice.ts';
import {
  type PriceSavingInputs,
  useAnswerOfPriceField,
  useProductPriceSaving,
} from './useProductPriceSaving.ts';

type PlatformLinePriceFieldsInputs = PriceSavingInputs &
  Pick<ProductSectionProps, 'readingNumber' | 'account'> & {
    readonly fields: readonly PlatformLinePriceField[];
    readonly platformName: string;
  };

/** A marketplace's own prices. Each one is saved as the seller leaves it. */
export function PlatformLinePriceFields({ fields, ...inputs }: PlatformLinePriceFieldsInputs) {
  return (
    <div className="flex min-w-0 flex-col gap-3">
      {fields.map((field) => (
        <LinePriceField key={field.listingSwitchId} field={field} {...inputs} />
      ))}
    </div>
  );
}

/** Tells its own failure: the next price that is saved must not make this one look saved too. */
function LinePriceField({
  field,
  platformName,
  readingNumber,
  account,
  ...savingInputs
}: Omit<PlatformLinePriceFieldsInputs, 'fields'> & { readonly field: PlatformLinePriceField }) {
  const { listingSwitchId, variationName, platformPrice } = field;
  const { lastAnswer, savePrice } = useProductPriceSaving(savingInputs);
  const place = productSavingPlacesOf(account).platformPrice(listingSwitchId);
  const answer = useAnswerOfPriceField(lastAnswer, place);
  const entering = useClearablePriceEntering(
    platformPrice,
    (price) => savePrice({ kind: CommittedPriceKind.PLATFORM_PRICE, listingSwitchId, price }),
    readingNumber,
    place,
  );
  return (
    <div className="flex min-w-0 flex-col gap-1">
      {variationName !== null && <span className={fieldLabelClass}>{variationName}</span>}
      <ClearableMoneyField
        entering={entering}
        aria-label={platformLinePriceFieldNameOf(field, platformName)}
        placeholder={originPricePlaceholderOf(field)}
        commitsOnLeaving
        rangeProblems={answer?.rangeProblems}
      />
      <PriceSectionNotices answer={answer} />
    </div>
  );
}
