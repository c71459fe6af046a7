import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { StockField } from '#screens/kit/fields/StockField.tsx';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import {
  StockRestorationQuestionPlace,
  useStockRestorationQuestionPlace,
} from './StockRestorationQuestionPlace.tsx';
import {
  type VariationStockChangingInputs,
  variationStockChangingOf,
} from './variationStockChanging.ts';

/** The stock of one variation. Before it comes back from 0, the seller is asked where to list it again. */
export function VariationStockField({
  labelClass = fieldLabelClass,
  ...inputs
}: VariationStockChangingInputs & { readonly labelClass?: string }) {
  const askStockRestoration = useStockRestorationQuestionPlace();
  if (!askStockRestoration) {
    return (
      <StockRestorationQuestionPlace>
        <VariationStockField {...inputs} labelClass={labelClass} />
      </StockRestorationQuestionPlace>
    );
  }
  const { variationId, stock } = inputs.variation;
  const { account, readingNumber } = inputs.section;
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <span aria-hidden="true" className={labelClass}>
        在庫
      </span>
      <StockField
        readStock={stock}
        readRevision={readingNumber}
        savingPlace={productSavingPlacesOf(account).stockOf(variationId).stock}
        onStockChange={variationStockChangingOf(inputs, askStockRestoration)}
      />
    </div>
  );
}
