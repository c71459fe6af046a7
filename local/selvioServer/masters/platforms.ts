import type { PlatformCode } from '../listings/listing.ts';

/** What a marketplace can do, as far as the rules of the server ask. */
export type Platform = {
  readonly name: string;
  /** One page holds all variations of a product; elsewhere each variation has a page of its own. */
  readonly hasVariants: boolean;
  /** A page sells several pieces. */
  readonly hasQuantity: boolean;
  readonly lowestPrice: number;
  readonly highestPrice: number;
  /** Without them the marketplace refuses a listing. */
  readonly requiredListingFields: readonly string[];
  /** By what it suggests categories, if it does. */
  readonly categoryInferenceKind: 'IMAGE' | 'TITLE' | 'NONE';
  /** Where it may show a listing as well by itself. */
  readonly crossListingTarget: PlatformCode | null;
};

export const PLATFORMS: Readonly<Record<PlatformCode, Platform>> = {
  MERCARI: {
    name: 'メルカリ',
    hasVariants: false,
    hasQuantity: false,
    lowestPrice: 300,
    highestPrice: 9_999_999,
    requiredListingFields: ['category_id', 'ship_method'],
    categoryInferenceKind: 'IMAGE',
    crossListingTarget: null,
  },
  MERCARI_SHOPS: {
    name: 'メルカリShops',
    hasVariants: true,
    hasQuantity: true,
    lowestPrice: 300,
    highestPrice: 9_999_999,
    requiredListingFields: ['category_id', 'ship_method'],
    categoryInferenceKind: 'NONE',
    crossListingTarget: null,
  },
  RAKUMA: {
    name: 'ラクマ',
    hasVariants: false,
    hasQuantity: false,
    lowestPrice: 300,
    highestPrice: 2_000_000,
    requiredListingFields: ['category_id', 'size', 'delivery_method'],
    categoryInferenceKind: 'IMAGE',
    crossListingTarget: null,
  },
  YAHOO_AUCTION: {
    name: 'Yahoo!オークション',
    hasVariants: false,
    hasQuantity: false,
    lowestPrice: 1,
    highestPrice: 9_999_999,
    requiredListingFields: ['category_id', 'ship_method'],
    categoryInferenceKind: 'NONE',
    crossListingTarget: 'YAHOO_FURIMA',
  },
  YAHOO_FURIMA: {
    name: 'Yahoo!フリマ',
    hasVariants: false,
    hasQuantity: false,
    lowestPrice: 300,
    highestPrice: 9_999_999,
    requiredListingFields: ['category_id', 'ship_vendor'],
    categoryInferenceKind: 'TITLE',
    crossListingTarget: null,
  },
};
