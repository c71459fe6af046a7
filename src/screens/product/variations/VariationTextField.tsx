import type { ChangeEvent, FocusEvent, KeyboardEvent } from 'react';
import { Input, Textarea } from '#screens/kit/basics/Input.tsx';
import { isFieldLeftBySeller, keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { useInputNotice } from '#screens/kit/fields/useInputNotice.ts';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import {
  isVariationNameRequired,
  ProductContentField,
  type VariationContentField,
} from '#screens/productFields/productContentCheck.ts';
import { nameWithoutLineBreaks } from '#screens/productFields/productContentForm.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import { VariationFieldAnswerLines } from '#screens/productFields/StockAnswerLines.tsx';
import {
  type StockAnswerHolder,
  useInputNoticeInHolder,
  useKeptFailureInHolder,
} from '#screens/productFields/useStockAnswerHolder.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import {
  NO_SENT_ANSWERS,
  shownVariationFieldAnswersOf,
} from '#screens/productFields/variationFieldAnswers.ts';
import {
  decideVariationTextCommit,
  shownVariationNameOf,
  VARIATION_TEXT_LABELS,
  VariationTextCommitKind,
  VariationTextFieldPlacement,
  variationTextEditOf,
  variationTextPlaceholderOf,
} from '#screens/productFields/variationTextFields.ts';
import type { VariationTextFields } from '../content/VariationFields.tsx';
import { sendProductContentEdit } from '../fields/sendProductContentEdit.ts';

type VariationTextFieldInputs = {
  readonly field: VariationContentField;
  readonly variation: { readonly variationId: number; readonly name: string | null };
  readonly readText: string | null;
  readonly placement: VariationTextFieldPlacement;
  readonly section: Pick<
    VariationSection<'editProductContent'>,
    'product' | 'variationStocks' | 'platformNames' | 'serverPort' | 'readingNumber' | 'account'
  >;
  readonly answerHolder: StockAnswerHolder;
};

const SAVING_PLACE_NAMES = {
  [ProductContentField.VARIATION_NAME]: 'variationName',
  [ProductContentField.SKU_CODE]: 'skuCode',
  [ProductContentField.JAN_CODE]: 'janCode',
} as const;

/** The fields with which a variation is told from the others. */
export function variationTextFieldsOf(
  variation: {
    readonly variationId: number;
    readonly name: string | null;
    readonly skuCode?: string | null;
    readonly janCode?: string | null;
  },
  context: Pick<VariationTextFieldInputs, 'section' | 'placement' | 'answerHolder'>,
): VariationTextFields {
  const { name, skuCode = null, janCode = null } = variation;
  const fieldOf = (field: VariationContentField, readText: string | null) => (
    <VariationTextField {...{ field, variation, readText }} {...context} />
  );
  return {
    nameField: fieldOf(ProductContentField.VARIATION_NAME, name),
    skuField: fieldOf(ProductContentField.SKU_CODE, skuCode),
    janField: fieldOf(ProductContentField.JAN_CODE, janCode),
  };
}

/** A name, SKU or JAN, saved as the seller leaves it. */
export function VariationTextField({
  field,
  variation: { variationId, name },
  readText,
  placement,
  section: { product, variationStocks, platformNames, serverPort, readingNumber, account },
  answerHolder,
}: VariationTextFieldInputs) {
  const identity = { placement, variationId, field };
  const { inputNotice, setRefusal } = useInputNotice();
  const place = productSavingPlacesOf(account)[SAVING_PLACE_NAMES[field]](variationId);
  useInputNoticeInHolder(answerHolder, identity, inputNotice);
  useKeptFailureInHolder(answerHolder, identity, place);
  const { text, enterText, leave } = useSavedField<string | null>({
    read: { value: readText, readingNumber },
    textOf: (savedText) => savedText ?? '',
    readText: (enteredText, applyingText) => {
      const decision = decideVariationTextCommit({
        field,
        variationId,
        readText: applyingText,
        enteredText,
        variationCount: variationStocks.length,
        otherVariationNames: variationStocks
          .filter((other) => other.variationId !== variationId)
          .map((other) => other.name),
        isLeavingWindow: false,
      });
      const isRefused = decision.kind === VariationTextCommitKind.REFUSED_INPUT;
      setRefusal(isRefused ? decision.errorDescription : null);
      if (isRefused) return null;
      return {
        value:
          decision.kind === VariationTextCommitKind.COMMIT ? decision.textToSend : applyingText,
      };
    },
    save: async (textToSend) => {
      const result = await sendProductContentEdit(
        { serverPort, productId: product.productId, platformNames },
        variationTextEditOf(variationId, field, textToSend),
      );
      answerHolder.showFieldSentAnswers(identity, {
        ...NO_SENT_ANSWERS,
        notices: result.notice ? [result.notice] : [],
      });
      return {
        ...result,
        onFoundSaved: () => answerHolder.showFieldSentAnswers(identity, NO_SENT_ANSWERS),
      };
    },
    place,
  });
  const label = VARIATION_TEXT_LABELS[field];
  const isName = field === ProductContentField.VARIATION_NAME;
  const isInFold = placement === VariationTextFieldPlacement.VARIATION_FIELDS_FOLD;
  const isMissing = isName && isVariationNameRequired(variationStocks.length) && text === '';
  const attributes = {
    'data-required-missing': isMissing ? '' : undefined,
    'aria-label': `${shownVariationNameOf(name)}の${/^\w/.test(label) ? ' ' : ''}${label}`,
    placeholder: variationTextPlaceholderOf(field, variationStocks.length, placement),
    value: text,
    'aria-invalid': inputNotice !== null,
    onFocus: () => enterText(text),
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => {
      answerHolder.showFieldSentAnswers(identity, NO_SENT_ANSWERS);
      enterText(nameWithoutLineBreaks(target.value));
    },
    onKeyDown: (event: KeyboardEvent) => keepEnterInsideField(event),
    onBlur: (event: FocusEvent) => {
      if (isFieldLeftBySeller(event)) leave();
    },
  };
  return (
    <div className="flex min-w-0 flex-col gap-1">
      {isName ? (
        // Cut off, "ネイビー M" and "ネイビー L" look alike.
        <Textarea
          rows={1}
          className="block min-h-8 resize-none py-1.25 leading-5 wrap-anywhere pointer-coarse:min-h-11 pointer-coarse:py-2.75"
          {...attributes}
        />
      ) : (
        <Input {...attributes} />
      )}
      {/* In the table, the variation's line has more room for the answers. */}
      {isInFold && (
        <VariationFieldAnswerLines
          answers={shownVariationFieldAnswersOf(answerHolder.fieldAnswerOf(identity))}
        />
      )}
    </div>
  );
}
