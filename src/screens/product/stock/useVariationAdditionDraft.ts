import { useState } from 'react';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import type { VariationAdditionFormTexts } from './variationAddition.ts';

type Draft = {
  readonly form: VariationAdditionFormTexts;
  /** Every press of a marketplace's check box, in order. */
  readonly toggledListingSettingIds: readonly number[];
  readonly isOpen: boolean;
};

export type VariationAdditionDraft = Draft & {
  readonly open: () => void;
  readonly changeForm: (change: Partial<VariationAdditionFormTexts>) => void;
  readonly toggleListingSetting: (listingSettingId: number) => void;
  readonly clear: () => void;
};

const FRESH_DRAFT: Draft = {
  form: { nameText: '', stockText: '1', skuText: '', janText: '', variationPriceText: '' },
  toggledListingSettingIds: [],
  isOpen: false,
};

/** Keeps a half-filled form while it is out of view. Belongs to one product. */
export function useVariationAdditionDraft(): VariationAdditionDraft {
  const [draft, setDraft] = useState(FRESH_DRAFT);
  const { stockText, ...otherTexts } = draft.form;
  useReportUnsavedWork(
    UnsavedWorkKind.PRODUCT_INPUT,
    Object.values(otherTexts).some((text) => text.trim() !== ''),
  );
  return {
    ...draft,
    open: () => setDraft((known) => ({ ...known, isOpen: true })),
    changeForm: (change) => setDraft((known) => ({ ...known, form: { ...known.form, ...change } })),
    toggleListingSetting: (listingSettingId) =>
      setDraft((known) => ({
        ...known,
        toggledListingSettingIds: [...known.toggledListingSettingIds, listingSettingId],
      })),
    clear: () => setDraft(FRESH_DRAFT),
  };
}
