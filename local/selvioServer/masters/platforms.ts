import type { PlatformCode } from '../listings/listing.ts';

/** What a marketplace can do, as far as the rules of the server ask. */
export type Platform = {
  readonly name: string;
  /** One page holds all variations of a product; elsewhere each variation has a page of its own. */
  readonly hasVariants: boolean;
  /** A page sells several pieces. */
  readonly hasQuantity: boolean;
  /** A stopped page goes on when it is asked to. One with a quantity needs no more than pieces. */
  readonly canResumePages: boolean;
  readonly lowestPrice: number;
  readonly highestPrice: number;
  /** In characters. */
  readonly maxTitleLength: number;
  /** Null: as long as Selvio allows. */
  readonly maxDescriptionLength: number | null;
  /** Of the price, as a decimal text. */
  readonly feeRate: string;
  /** Listings end by themselves after a time. */
  readonly hasExpiry: boolean;
  /** Buyers bid there: all else about an open listing stays as it was listed. */
  readonly changesOnlyPriceWhileOpen: boolean;
  /** Buyers never pay for the shipping there, or its forms know no undecided origin. */
  readonly refusedShippingValues: readonly ('BUYER' | 'UNDECIDED')[];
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
    canResumePages: true,
    lowestPrice: 300,
    highestPrice: 9_999_999,
    maxTitleLength: 40,
    maxDescriptionLength: null,
    feeRate: '0.1',
    hasExpiry: false,
    changesOnlyPriceWhileOpen: false,
    refusedShippingValues: [],
    requiredListingFields: ['category_id', 'ship_method'],
    categoryInferenceKind: 'IMAGE',
    crossListingTarget: null,
  },
  MERCARI_SHOPS: {
    name: 'メルカリShops',
    hasVariants: true,
    hasQuantity: true,
    canResumePages: false,
    lowestPrice: 300,
    highestPrice: 9_999_999,
    maxTitleLength: 130,
    maxDescriptionLength: 1000,
    feeRate: '0.1',
    hasExpiry: false,
    changesOnlyPriceWhileOpen: false,
    refusedShippingValues: ['UNDECIDED'],
    requiredListingFields: ['category_id', 'ship_method'],
    categoryInferenceKind: 'NONE',
    crossListingTarget: null,
  },
  RAKUMA: {
    name: 'ラクマ',
    hasVariants: false,
    hasQuantity: false,
    canResumePages: true,
    lowestPrice: 300,
    highestPrice: 2_000_000,
    maxTitleLength: 65,
    maxDescriptionLength: null,
    feeRate: '0.06',
    hasExpiry: false,
    changesOnlyPriceWhileOpen: false,
    refusedShippingValues: ['UNDECIDED'],
    requiredListingFields: ['category_id', 'size', 'delivery_method'],
    categoryInferenceKind: 'IMAGE',
    crossListingTarget: null,
  },
  YAHOO_AUCTION: {
    name: 'Yahoo!オークション',
    hasVariants: false,
    hasQuantity: false,
    canResumePages: false,
    lowestPrice: 1,
    highestPrice: 9_999_999,
    maxTitleLength: 65,
    maxDescriptionLength: null,
    feeRate: '0.1',
    hasExpiry: true,
    changesOnlyPriceWhileOpen: true,
    refusedShippingValues: ['UNDECIDED'],
    requiredListingFields: ['category_id', 'ship_method'],
    categoryInferenceKind: 'NONE',
    crossListingTarget: 'YAHOO_FURIMA',
  },
  YAHOO_FURIMA: {
    name: 'Yahoo!フリマ',
    hasVariants: false,
    hasQuantity: false,
    canResumePages: false,
    lowestPrice: 300,
    highestPrice: 999_999,
    maxTitleLength: 65,
    maxDescriptionLength: 1000,
    feeRate: '0.05',
    hasExpiry: false,
    changesOnlyPriceWhileOpen: false,
    refusedShippingValues: ['BUYER', 'UNDECIDED'],
    requiredListingFields: ['category_id', 'ship_vendor'],
    categoryInferenceKind: 'TITLE',
    crossListingTarget: null,
  },
};

/** From 1. Marketplaces stand in this order wherever the seller sees them. */
export function displayOrderOf(code: PlatformCode): number {
  return Object.keys(PLATFORMS).indexOf(code) + 1;
}
