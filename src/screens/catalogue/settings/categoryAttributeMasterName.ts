/** The lists of category attributes that the server holds; a marketplace uses at most one. */
export enum CategoryAttributeMasterName {
  MERCARI_ATTRIBUTES = 'mercari_attributes',
  YAHOO_FURIMA_SPECS = 'yahoo_furima_specs',
  RAKUMA_SIZES = 'rakuma_sizes',
}

export function categoryAttributeDefaultsHeadingOf(
  masterName: CategoryAttributeMasterName,
): string {
  return HEADING_BY_MASTER_NAME[masterName];
}

const HEADING_BY_MASTER_NAME: Readonly<Record<CategoryAttributeMasterName, string>> = {
  [CategoryAttributeMasterName.MERCARI_ATTRIBUTES]: '商品の詳細の既定',
  [CategoryAttributeMasterName.YAHOO_FURIMA_SPECS]: 'スペックの既定',
  [CategoryAttributeMasterName.RAKUMA_SIZES]: 'サイズの既定',
};
