// The values of every enum stand in the order in which the list offers them.

export enum ProductListTab {
  ALL = 'ALL',
  UNLISTED = 'UNLISTED',
  RESERVED = 'RESERVED',
  ON_SALE = 'ON_SALE',
  OUT_OF_STOCK = 'OUT_OF_STOCK',
  TRASH = 'TRASH',
}

export enum PlatformListingCondition {
  LISTED = 'LISTED',
  NOT_LISTED = 'NOT_LISTED',
}

export enum ProductSearchScope {
  ALL = 'ALL',
  NAME = 'NAME',
  DESCRIPTION = 'DESCRIPTION',
  MEMO = 'MEMO',
  SKU_JAN = 'SKU_JAN',
}

export enum ProductStockCondition {
  IN_STOCK = 'IN_STOCK',
  OUT_OF_STOCK = 'OUT_OF_STOCK',
}

export enum ProductListSortField {
  CREATED_AT = 'CREATED_AT',
  UPDATED_AT = 'UPDATED_AT',
  NAME = 'NAME',
  PRICE = 'PRICE',
  LIKE_COUNT = 'LIKE_COUNT',
  TOTAL_STOCK = 'TOTAL_STOCK',
}

/** In yen, both ends included. A null end is open, and one of them is always set. */
export type PriceFilter = {
  readonly lowestPrice: number | null;
  readonly highestPrice: number | null;
};

export type ProductListSort = {
  readonly sortField: ProductListSortField;
  readonly isDescending: boolean;
};

/** On these tabs a condition on the stock would say the same again, or contradict the tab. */
export function isStockDecidedByTab(tab: ProductListTab): boolean {
  return tab === ProductListTab.UNLISTED || tab === ProductListTab.OUT_OF_STOCK;
}
