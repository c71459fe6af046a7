import {
  AiGenerationState,
  ListingState,
  PlatformAccountState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import type {
  PlatformStateInRow,
  ProductRow,
} from '#screens/catalogue/productList/productListPage.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import type { ProductListScreenPorts } from './reading/productListScreenPorts.ts';
import { createProductListStateMemory } from './state/productListStateMemory.ts';

export const SAMPLE_NOW = new Date('2026-03-05T01:00:00Z');

export const SAMPLE_PLATFORMS = [
  ['MERCARI', 'メルカリ'],
  ['RAKUMA', 'ラクマ'],
  ['YAHOO_AUCTION', 'Yahoo!オークション'],
  ['YAHOO_FURIMA', 'Yahoo!フリマ'],
  ['MERCARI_SHOPS', 'メルカリShops'],
].map(([platformCode = '', platformName = ''], displayOrder) => ({
  platformCode,
  platformName,
  displayOrder,
}));

export const SAMPLE_SETTINGS = {
  isPlatformPriceEnabled: true,
  sellerCommonSettings: { priceRoundingUnitYen: 1 },
  selectedPlatforms: SAMPLE_PLATFORMS.map((platform) => ({
    ...platform,
    sellerPlatformPreference: {
      initialPriceAdjustment:
        platform.platformCode === 'MERCARI'
          ? { kind: PriceAdjustmentKind.PERCENT, adjustmentValue: '10' }
          : null,
    },
  })),
  platformAccounts: SAMPLE_PLATFORMS.map(({ platformCode, platformName }, index) => ({
    platformAccountId: index + 1,
    platformCode,
    externalAccountId: `account-${index + 1}`,
    displayName: platformName,
    accountState: PlatformAccountState.IN_USE,
  })),
} as unknown as SellerSettings; // the list and its windows read no more

const PHOTOS = Object.values(SAMPLE_PHOTOS);

export function sampleProduct(productId: number, fields: Partial<ProductRow> = {}): ProductRow {
  const signedUrl = PHOTOS[productId % PHOTOS.length] ?? SAMPLE_PHOTOS.coat;
  return {
    productId,
    name: `商品 ${productId}`,
    isPinned: false,
    aiGenerationState: AiGenerationState.DONE,
    coverImage: { productImageId: productId, path: `photos/${productId}`, signedUrl },
    listPrice: { price: 4800, isVaryingByVariation: false },
    skuColumn: { firstSkuCode: `SKU-${productId}`, otherVariationCount: 0 },
    separatePlatformPriceCount: 0,
    totalStock: 1,
    tabs: [ProductListTab.ALL, ProductListTab.ON_SALE],
    isListingMissed: false,
    reactionTotal: { likeCount: 12, viewCount: 340, commentCount: 2, isPartial: false },
    platformListingStates: [
      samplePlatformState('MERCARI'),
      samplePlatformState('RAKUMA', { listingState: ListingState.LISTING_CANDIDATE }),
      samplePlatformState('YAHOO_AUCTION', { listingState: ListingState.SOLD_OUT }),
    ],
    ...fields,
  };
}

export function samplePlatformState(
  platformCode: string,
  fields: Partial<PlatformStateInRow> = {},
): PlatformStateInRow {
  return {
    platformCode,
    listingState: ListingState.ON_SALE,
    hasNeverListedSwitch: false,
    hasSaleAfterWithdrawal: false,
    ...fields,
  };
}

/** A server that knows these products. It sorts and filters nothing. */
export function sampleProductListPorts(
  products: readonly ProductRow[],
  {
    productListPort,
    ...otherPorts
  }: Partial<Omit<ProductListScreenPorts, 'productListPort'>> & {
    readonly productListPort?: Partial<ProductListScreenPorts['productListPort']>;
  } = {},
): ProductListScreenPorts {
  const countOf = (tab: ProductListTab) => products.filter((one) => one.tabs.includes(tab)).length;
  return {
    productListPort: {
      readProductList: (_query, { limit, offset }) =>
        done({
          products: products.slice(offset, offset + limit),
          totalCount: products.length,
          priceColumnPlatformCode: null,
        }),
      readProductListCounts: () =>
        done({
          tabCounts: {
            ALL: countOf(ProductListTab.ALL),
            UNLISTED: countOf(ProductListTab.UNLISTED),
            RESERVED: countOf(ProductListTab.RESERVED),
            ON_SALE: countOf(ProductListTab.ON_SALE),
            OUT_OF_STOCK: countOf(ProductListTab.OUT_OF_STOCK),
            TRASH: countOf(ProductListTab.TRASH),
          },
          tags: [{ tagId: 1, name: '冬物' }],
        }),
      readNeedsAttentionCount: () => done(products.filter((one) => one.attentions?.length).length),
      organizeProduct: () => done(null),
      restoreProduct: () => done(null),
      deleteProduct: () => NOT_REACHED,
      ...productListPort,
    },
    sellerSettingsPort: { readSellerSettings: () => done(SAMPLE_SETTINGS) },
    stateMemory: createProductListStateMemory(),
    clock: { now: () => SAMPLE_NOW },
    platformPriceDisplayMemory: { recall: () => false, remember: () => {} },
    ...otherPorts,
  };
}

export const NOT_REACHED = Promise.resolve({ kind: ServerAnswerKind.NOT_REACHED } as const);

export async function done<DoneBody>(doneBody: DoneBody): Promise<ServerAnswer<DoneBody, never>> {
  return { kind: ServerAnswerKind.DONE, doneBody };
}
