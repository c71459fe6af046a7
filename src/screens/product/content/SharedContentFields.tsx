import {
  AiGenerationLine,
  ContentRegeneration,
  ContentSaveLine,
  ContentSavingNotice,
} from './ContentSaveLine.tsx';
import { useProductContentEditing } from './ProductContentEditingScope.tsx';
import {
  DESCRIPTION_HEIGHT_IN_SHEET_CLASS,
  ProductDescriptionTextField,
} from './ProductDescriptionTextField.tsx';
import { VariationFields, type VariationFieldsInputs } from './VariationFields.tsx';
import { VariationOverrideFields } from './VariationOverrideFields.tsx';

// For sections that show only some of the content's fields. The page has one editing of them all.

export function ProductDescriptionField() {
  const editing = useProductContentEditing();
  if (!editing) return null;
  return (
    <div className="flex flex-col gap-3">
      <AiGenerationLine editing={editing} />
      <ProductDescriptionTextField
        editing={editing}
        heightClass={DESCRIPTION_HEIGHT_IN_SHEET_CLASS}
      />
      <ContentSavingNotice editing={editing} />
      <ContentRegeneration editing={editing} />
      <ContentSaveLine editing={editing} />
    </div>
  );
}

export function VariationContentFields(inputs: VariationFieldsInputs) {
  const editing = useProductContentEditing();
  if (!editing) return null;
  return (
    <div className="flex flex-col gap-3">
      <VariationFields editing={editing} {...inputs} />
      <VariationOverrideFields editing={editing} />
      <ContentSavingNotice editing={editing} />
    </div>
  );
}
