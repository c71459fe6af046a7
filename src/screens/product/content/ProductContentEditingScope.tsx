import { createContext, useContext } from 'react';
import type { OverrideSaveDecision } from '#screens/catalogue/fields/overrideFieldPolicy.ts';
import type { ProductContentSectionValues } from '#screens/catalogue/product/detailSectionValues.ts';
import type { AiGenerationOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ProductContentEdit } from '#screens/catalogue/product/productEdits.ts';
import type { SaveOutcome } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { VariationOverrideItem } from '#screens/productFields/productContentForm.ts';
import type { TextLimits } from '../fields/textLengthGuide.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

export type ContentPortName =
  | 'productDetailServerPort'
  | 'aiGenerationServerPort'
  | 'contentTemplateServerPort'
  | 'aiTitleShorteningServerPort';

export type ProductContentInputs = Pick<
  ProductSectionProps<ContentPortName>,
  'ports' | 'readingNumber' | 'account' | 'onChanged'
>;

/** The name or the description, wherever it is drawn. */
export type ContentTextEditing = {
  readonly text: string;
  /** Why the text can't be saved. */
  readonly problemNotice: CustomerNotice | null;
  readonly enterText: (text: string) => void;
  readonly leave: () => void;
  /** The view goes away, maybe with the seller still in it. */
  readonly close: () => void;
};

/** One for the whole page: every view of a product's content draws and changes this. */
export type ProductContentEditing = ProductContentInputs & {
  readonly productId: number;
  /** As read. */
  readonly content: ProductContentSectionValues;
  readonly textLimits: TextLimits;
  /** The page tells already how marketplaces shorten the saved name. */
  readonly isShorteningTold: boolean;
  readonly variationTitleLengths: readonly number[];
  readonly name: ContentTextEditing;
  readonly description: ContentTextEditing;
  readonly isEditable: boolean;
  /** While the AI writes. The variations stay free. */
  readonly isContentEditingLocked: boolean;
  /** Of the name and the description. */
  readonly hasUnsavedChanges: boolean;
  readonly isSaving: boolean;
  readonly isSavedOnLeavingField: boolean;
  /** Why something is not saved. */
  readonly savingNotice: CustomerNotice | null;
  readonly isRegenerationAwaited: boolean;
  /** What the save button does. */
  readonly save: () => void;
  readonly sendEdit: (edit: ProductContentEdit) => Promise<SaveOutcome>;
  readonly saveVariationOverride: (
    target: { readonly variationId: number; readonly item: VariationOverrideItem },
    decision: OverrideSaveDecision,
  ) => Promise<SaveOutcome>;
  readonly setIsRegenerationAwaited: (isAwaited: boolean) => void;
  readonly afterRegenerated: (outcome: AiGenerationOutcome) => Promise<void>;
};

const HandedDownEditing = createContext<ProductContentEditing | null>(null);

export const ProductContentEditingScope = HandedDownEditing.Provider;

/** Null while there is no content to edit: the product isn't read yet, or is in the trash. */
export function useProductContentEditing(): ProductContentEditing | null {
  return useContext(HandedDownEditing);
}
