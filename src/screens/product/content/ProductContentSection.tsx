import { type ReactNode, useId } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass, surfaceHeaderClass } from '#screens/kit/basics/controlClasses.ts';
import {
  OVERVIEW_FIELDS_CLASS,
  SHOWN_FROM_WIDE_OVERVIEW_CLASS,
} from '#screens/kit/photos/overviewClasses.ts';
import { ProductSectionPlacement } from '../ports/productSectionProps.ts';
import { ContentSaveActions, type ContentSaveDestinations } from './ContentSaveActions.tsx';
import {
  AiGenerationLine,
  ContentRegeneration,
  ContentSaveLine,
  ContentSavingNotice,
} from './ContentSaveLine.tsx';
import { ProductContentEditingProvider } from './ProductContentEditingProvider.tsx';
import {
  type ProductContentEditing,
  type ProductContentInputs,
  useProductContentEditing,
} from './ProductContentEditingScope.tsx';
import { ProductDescriptionTextField } from './ProductDescriptionTextField.tsx';
import { ProductNameField } from './ProductNameField.tsx';
import { VariationFields } from './VariationFields.tsx';
import { VariationOverrideFields } from './VariationOverrideFields.tsx';

type SectionLayout = {
  readonly placement?: ProductSectionPlacement;
  readonly fieldsAfterName?: ReactNode;
  readonly destinations?: ContentSaveDestinations;
};

/** Keeps room for the save button: with the first key, the page below would move and be painted anew. */
const ACTIONS_CLASS =
  'contents flex-wrap items-center gap-2 @min-[35rem]/overview:flex @min-[35rem]/overview:min-h-8';

/** On the product screen it draws the page's editing; alone, it has one of its own and shows every field. */
export function ProductContentSection({
  placement,
  fieldsAfterName,
  destinations,
  ...inputs
}: SectionLayout & ProductContentInputs & { readonly product: ProductDetail }) {
  const layout = { placement, fieldsAfterName, destinations };
  const editing = useProductContentEditing();
  if (editing) return <Section editing={editing} isShared {...layout} />;
  return (
    <ProductContentEditingProvider {...inputs}>
      <SectionWithOwnEditing {...layout} />
    </ProductContentEditingProvider>
  );
}

function SectionWithOwnEditing(layout: SectionLayout) {
  const editing = useProductContentEditing();
  return editing && <Section editing={editing} isShared={false} {...layout} />;
}

function Section({
  editing,
  isShared,
  placement = ProductSectionPlacement.OWN_SECTION,
  fieldsAfterName,
  destinations,
}: SectionLayout & { readonly editing: ProductContentEditing; readonly isShared: boolean }) {
  const headingId = useId();
  const isOwnSection = placement === ProductSectionPlacement.OWN_SECTION;
  // A narrow overview has a line of its own for the description.
  const wideClass = isShared ? SHOWN_FROM_WIDE_OVERVIEW_CLASS : 'contents';
  return (
    <section
      aria-labelledby={headingId}
      className={cn('flex min-w-0 flex-1 flex-col', isOwnSection && surfaceClass)}
    >
      <h2 id={headingId} className={isOwnSection ? surfaceHeaderClass : 'sr-only'}>
        商品の内容
      </h2>
      <div className={cn(OVERVIEW_FIELDS_CLASS, isOwnSection && 'p-4 pt-0')}>
        <AiGenerationLine editing={editing} />
        <ProductNameField editing={editing} />
        {fieldsAfterName}
        <div className={wideClass}>
          <ProductDescriptionTextField
            editing={editing}
            heightClass={isOwnSection ? 'min-h-44 max-h-80' : 'min-h-25 max-h-80'}
          />
        </div>
        {!isShared && (
          <>
            <VariationFields editing={editing} />
            <VariationOverrideFields editing={editing} />
          </>
        )}
        <ContentSavingNotice editing={editing} />
        <div className={ACTIONS_CLASS}>
          <div className={wideClass}>
            <ContentRegeneration editing={editing} />
          </div>
          {isOwnSection && editing.isEditable ? (
            <ContentSaveActions
              hasUnsavedChanges={editing.hasUnsavedChanges}
              isSaving={editing.isSaving}
              onSave={editing.save}
              destinations={destinations}
            />
          ) : (
            <ContentSaveLine editing={editing} destinations={destinations} />
          )}
        </div>
      </div>
    </section>
  );
}
