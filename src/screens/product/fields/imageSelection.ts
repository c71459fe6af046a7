type ImageIds = readonly number[];

/** Without the photos that were deleted since. */
export function shownImageSelectionOf(selectedIds: ImageIds, productImageIds: ImageIds): ImageIds {
  return selectedIds.filter((id) => productImageIds.includes(id));
}

/** In the order in which they are sent: a new one comes last. Without a limit, any number may be chosen. */
export function toggleSelectedImage(
  selectedIds: ImageIds,
  imageId: number,
  limit: number | null,
): ImageIds {
  if (selectedIds.includes(imageId)) return selectedIds.filter((id) => id !== imageId);
  return canSelectMoreImages(selectedIds, limit) ? [...selectedIds, imageId] : selectedIds;
}

export function canSelectMoreImages(selectedIds: ImageIds, limit: number | null): boolean {
  return limit === null || selectedIds.length < limit;
}

export function hasImageSelectionChanged(one: ImageIds, other: ImageIds): boolean {
  return one.length !== other.length || one.some((id, index) => id !== other[index]);
}

export function shouldOfferVariationImageSelection(
  variationCount: number,
  imageCount: number,
): boolean {
  return variationCount >= 2 && imageCount >= 1;
}
