import { Input } from '#screens/kit/basics/Input.tsx';
import { isFieldLeftBySeller, keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { useInputNotice } from '#screens/kit/fields/useInputNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import {
  isVariationNameRequired,
  ProductContentField,
  type VariationContentField,
  variationFieldProblemOf,
} from '#screens/productFields/productContentCheck.ts';
import { variationTextToSend } from '#screens/productFields/productContentForm.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { ProductContentEditing } from './ProductContentEditingScope.tsx';

const FIELD_FACTS = {
  [ProductContentField.VARIATION_NAME]: {
    label: '種類名',
    key: 'name',
    placeName: 'variationName',
  },
  [ProductContentField.SKU_CODE]: { label: 'SKU', key: 'skuCode', placeName: 'skuCode' },
  [ProductContentField.JAN_CODE]: { label: 'JAN', key: 'janCode', placeName: 'janCode' },
} as const;

/** Saved as the seller leaves it, whether the product is listed or not. */
export function VariationTextInput({
  editing: { account, readingNumber, content, isEditable, sendEdit },
  variationId,
  field,
}: {
  readonly editing: ProductContentEditing;
  readonly variationId: number;
  readonly field: VariationContentField;
}) {
  const { label, key, placeName } = FIELD_FACTS[field];
  const { variations } = content.savedContent;
  const { inputNotice, setRefusal } = useInputNotice();
  const { text, enterText, leave } = useSavedField<string | null>({
    read: {
      value: variations.find((one) => one.variationId === variationId)?.[key] ?? null,
      readingNumber,
    },
    textOf: (savedText) => savedText ?? '',
    readText: (enteredText) => {
      const entered = { field, variationId, enteredText };
      const problem = variationFieldProblemOf(entered, variations.length);
      setRefusal(problem?.errorDescription ?? null);
      return problem ? null : { value: variationTextToSend(enteredText) };
    },
    save: (textToSend) => sendEdit({ variations: [{ variationId, [key]: textToSend }] }),
    place: productSavingPlacesOf(account)[placeName](variationId),
  });
  const isRequired =
    field === ProductContentField.VARIATION_NAME && isVariationNameRequired(variations.length);
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <Input
        aria-label={label}
        placeholder={isRequired ? `${label}（必須）` : label}
        value={text}
        disabled={!isEditable}
        aria-invalid={inputNotice !== null}
        onFocus={() => enterText(text)}
        onChange={(event) => enterText(event.target.value)}
        onKeyDown={(event) => keepEnterInsideField(event)}
        onBlur={(event) => {
          if (isFieldLeftBySeller(event)) leave();
        }}
      />
      {inputNotice && <ScreenNoticeLine notice={inputNotice} />}
    </div>
  );
}
