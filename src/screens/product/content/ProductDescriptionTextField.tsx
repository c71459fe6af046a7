import { cn } from '#screens/kit/basics/cn.ts';
import { DESCRIPTION_MAXIMUM_LENGTH } from '#screens/productFields/productContentCheck.ts';
import { GuidedTextKind, textLengthGuideOf } from '../fields/textLengthGuide.ts';
import { ContentTextField } from './ContentTextField.tsx';
import type { ProductContentEditing } from './ProductContentEditingScope.tsx';

/** Leaves room for the head of the sheet and for the keyboard of a phone. */
export const DESCRIPTION_HEIGHT_IN_SHEET_CLASS =
  'min-h-[min(14rem,max(8rem,100dvh-20rem))] max-h-[max(8rem,100dvh-20rem)]';

export function ProductDescriptionTextField({
  editing,
  heightClass,
}: {
  readonly editing: ProductContentEditing;
  readonly heightClass: string;
}) {
  const { description, textLimits } = editing;
  return (
    <ContentTextField
      label="商品説明"
      textEditing={description}
      editing={editing}
      guide={textLengthGuideOf(
        GuidedTextKind.DESCRIPTION,
        description.text,
        DESCRIPTION_MAXIMUM_LENGTH,
        textLimits.descriptionLimits,
      )}
      className={cn('overflow-y-auto', heightClass)}
    />
  );
}
