import {
  AiGenerationState,
  ListingState,
  ProductCondition,
  ShippingDurationSetting,
  ShippingPayerSetting,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { samplePageOf, samplePlatformProductOf } from './platforms/samplePlatformProduct.ts';
import type { ListingScreenPorts } from './ports/listingScreenPorts.ts';
import { sampleSellerSettingsWith } from './prices/samplePricedProduct.ts';

// For samples and tests.

export const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

const fieldsOfJacket = {
  category_id: '1',
  ship_method: 'easy',
  delivery_method: 'easy',
  size: '10',
};

const sellerDefaultOf = (effectiveValue: string) =>
  ({ effectiveValue, source: ShippingSettingSource.SELLER_DEFAULT }) as const;

/** On sale at two marketplaces. */
export const SAMPLE_SCREEN_PRODUCT: ProductDetail = {
  ...samplePlatformProductOf({
    MERCARI: {
      listingFields: fieldsOfJacket,
      listingSwitches: [{ platformPrice: null }],
      listingPages: [samplePageOf({ listedVariations: [] })],
    },
    RAKUMA: {
      listingFields: fieldsOfJacket,
      listingSwitches: [{ platformPrice: null }],
      listingPages: [samplePageOf({ listingPageId: 2, listedVariations: [] })],
    },
  }),
  description: '数回着ました。目立つ汚れはありません。\n肩幅 42 cm、着丈 60 cm。',
  condition: ProductCondition.NO_VISIBLE_DAMAGE,
  listingState: ListingState.ON_SALE,
  reactionTotal: { likeCount: 12, viewCount: 340, commentCount: 1, isPartial: true },
  attentions: [],
  needsSettings: [],
  organization: { memo: '左の棚', isPinned: true, tagNames: ['冬物'] },
  aiGenerationState: AiGenerationState.NOT_REQUESTED,
  productShippingSettings: {
    shippingPayer: ShippingPayerSetting.INHERIT,
    shippingDuration: ShippingDurationSetting.INHERIT,
    shippingOriginPrefecture: 'INHERIT',
  },
  sellerCommonDefaultShippingSettings: {
    payer: sellerDefaultOf('SELLER'),
    duration: sellerDefaultOf('WITHIN_2_3_DAYS'),
    originPrefecture: sellerDefaultOf('TOKYO'),
  },
};

/** Nothing that the seller does reaches the server, unless a test says so. */
export function sampleListingScreenPortsOf(
  readProduct: () => Promise<ServerAnswer<ProductDetail>>,
  {
    server = {},
    detail = {},
    ...others
  }: Partial<ListingScreenPorts> & {
    readonly server?: Partial<ListingScreenServerPort>;
    readonly detail?: Partial<ProductDetailServerPort>;
  } = {},
): ListingScreenPorts {
  const unreached = async () => NOT_REACHED;
  return {
    serverPort: createScriptedScreenPort<ListingScreenServerPort>({
      readProduct,
      addSelectedPlatforms: unreached,
      createListingSetting: unreached,
      editListingFields: unreached,
      removeListingSetting: unreached,
      startProductListing: unreached,
      switchPlatformOperatingDevice: unreached,
      turnOnListingSwitch: unreached,
      ...server,
    }),
    productDetailServerPort: createScriptedScreenPort<ProductDetailServerPort>({
      changeStock: unreached,
      editListingSetting: unreached,
      editProductContent: unreached,
      organizeProduct: unreached,
      restoreProduct: unreached,
      trashProduct: unreached,
      turnOffListingSwitch: unreached,
      withdrawProduct: unreached,
      ...detail,
    }),
    listingFieldOptionsPort: {
      readCategoryOptions: async () => ({
        kind: ServerAnswerKind.DONE,
        doneBody: [{ categoryId: '1', categoryPath: ['メンズ', 'デニムジャケット'] }],
      }),
      readShippingMethodOptions: async () => ({
        kind: ServerAnswerKind.DONE,
        doneBody: [
          { shippingMethod: 'easy', shippingMethodName: 'らくらく便', shippingPayers: ['SELLER'] },
        ],
      }),
    },
    sellerSettingsPort: {
      readSellerSettings: async () => ({
        kind: ServerAnswerKind.DONE,
        doneBody: sampleSellerSettingsWith({ isPlatformPriceEnabled: false }),
      }),
    },
    ...others,
  };
}
