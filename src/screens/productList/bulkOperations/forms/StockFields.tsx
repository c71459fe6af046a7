import { StockChangeMethod } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import { type StockForm, stockRestorationHintOf } from '../bulkStockFormPolicy.ts';
import { MERCARI_SHOPS_RESTOCKING_NOTE } from '../texts/bulkOperationTexts.ts';
import { type BulkFieldsInputs, choiceOf, fieldRowClass, optionsOfTexts } from './bulkFields.tsx';

const METHOD_TEXTS: Readonly<Record<StockChangeMethod, string>> = {
  SET_TO: '数を指定',
  INCREASE_BY: '増やす',
  DECREASE_BY: '減らす',
};

export function StockFields({
  context: { selectedPlatforms },
  form,
  isDisabled,
  onChange,
}: BulkFieldsInputs<StockForm>) {
  const restorationHint = stockRestorationHintOf(form);
  const isSellingOnShops = selectedPlatforms.some((one) => one.platformCode === 'MERCARI_SHOPS');
  return (
    <div className="flex flex-col gap-2">
      <div className={fieldRowClass}>
        <SelectField
          label="変え方"
          value={form.method}
          options={optionsOfTexts(METHOD_TEXTS)}
          isDisabled={isDisabled}
          onChange={(value) => {
            const method = choiceOf(StockChangeMethod, value);
            if (method) onChange({ ...form, method });
          }}
        />
        <TextField
          label="数"
          value={form.quantityText}
          inputMode="numeric"
          widthClass="w-28"
          isDisabled={isDisabled}
          shouldKeepEnterFromSubmitting
          onChange={(quantityText) => onChange({ ...form, quantityText })}
        />
      </div>
      {restorationHint && <p className="text-xs text-ink-faint">{restorationHint}</p>}
      {restorationHint && isSellingOnShops && (
        <p className="text-xs text-warning">{MERCARI_SHOPS_RESTOCKING_NOTE}</p>
      )}
    </div>
  );
}
