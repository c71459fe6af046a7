import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { OVERVIEW_NAME_FIELD_CLASS } from '#screens/kit/photos/overviewClasses.ts';
import { PRODUCT_NAME_MAXIMUM_LENGTH } from '#screens/productFields/productContentCheck.ts';
import { nameWithoutLineBreaks } from '#screens/productFields/productContentForm.ts';
import { GuidedTextKind, textLengthGuideOf } from '../fields/textLengthGuide.ts';
import { ContentTextField } from './ContentTextField.tsx';
import type { ProductContentEditing } from './ProductContentEditingScope.tsx';

/** Grows with the name, which stays one line of text. */
export function ProductNameField({ editing }: { readonly editing: ProductContentEditing }) {
  const { isShorteningTold, name, textLimits } = editing;
  const guide = textLengthGuideOf(
    GuidedTextKind.TITLE,
    name.text,
    PRODUCT_NAME_MAXIMUM_LENGTH,
    textLimits.titleLimits,
  );
  return (
    <ContentTextField
      label="商品名"
      textEditing={name}
      editing={editing}
      guide={guide && isShorteningTold ? { ...guide, guideText: null } : guide}
      textOfTyped={nameWithoutLineBreaks}
      onKeyDown={(event) => keepEnterInsideField(event)}
      className={OVERVIEW_NAME_FIELD_CLASS}
    />
  );
}
