type ContentSaving = { readonly hasUnsavedChanges: boolean; readonly isSaving: boolean };

export type ContentSaveActionsView = {
  readonly saveLabel: string;
  readonly canSave: boolean;
  readonly canList: boolean;
  readonly listingBlockedText: string | null;
};

export function contentSaveActionsViewOf({
  hasUnsavedChanges,
  isSaving,
}: ContentSaving): ContentSaveActionsView {
  return {
    saveLabel: isSaving ? '保存中…' : '変更を保存',
    canSave: hasUnsavedChanges && !isSaving,
    canList: !hasUnsavedChanges && !isSaving,
    listingBlockedText: hasUnsavedChanges ? '変更を保存すると出品できます' : null,
  };
}

export function isContentSaveLineShown({
  areAllFieldsSavedOnLeaving,
  hasUnsavedChanges,
  isSaving,
}: ContentSaving & { readonly areAllFieldsSavedOnLeaving: boolean }): boolean {
  return !areAllFieldsSavedOnLeaving && (hasUnsavedChanges || isSaving);
}

/** Where other prices start from it, the product's price says so. */
export function basePriceLabelOf({
  variationPriceFieldCount,
  platformPriceFieldCount,
}: {
  readonly variationPriceFieldCount: number;
  readonly platformPriceFieldCount: number;
}): string {
  return variationPriceFieldCount === 0 && platformPriceFieldCount === 0 ? '価格' : '基準価格';
}
