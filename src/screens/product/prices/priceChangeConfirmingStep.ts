import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { ProductStockPriceErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import {
  type CommittedPrice,
  CommittedPriceKind,
  type PriceEdit,
  priceEditOfCommittedPrice,
} from '#screens/catalogue/fields/committedPrice.ts';
import { stockPriceSectionValuesOf } from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { priceForAllOf } from '#shared/priceChange/priceChangeDecisions.ts';
import {
  NOT_REACHED_SAVING_ANSWER,
  type PriceSavingAnswer,
  UNCONFIRMED_SAVING_ANSWER,
} from '../fields/priceSavingAnswer.ts';
import {
  type SellerSettingsReading,
  SellerSettingsReadingKind,
} from '../fields/sellerSettingsReading.ts';
import {
  type PriceChangeConfirmation,
  type PriceChangeSummary,
  priceChangeConfirmationOf,
  priceChangeSummaryOf,
  SETTINGS_WITHOUT_PLATFORM_PRICES,
  type SellerPriceSettings,
  sellerPriceSettingsOf,
} from './priceChangeConfirmation.ts';

export enum PriceChangeConfirmingStepKind {
  SEND_WITHOUT_WINDOW = 'SEND_WITHOUT_WINDOW',
  OPEN_WINDOW = 'OPEN_WINDOW',
  NOT_SENT = 'NOT_SENT',
}

export type PriceChangeWindowContents = {
  readonly confirmation: PriceChangeConfirmation;
  readonly committedPrice: CommittedPrice;
  readonly summary: PriceChangeSummary;
  readonly priceRoundingUnitYen: number;
};

export type PriceChangeConfirmingStep =
  | {
      readonly kind: PriceChangeConfirmingStepKind.SEND_WITHOUT_WINDOW;
      readonly priceEdit: PriceEdit;
    }
  | {
      readonly kind: PriceChangeConfirmingStepKind.OPEN_WINDOW;
      readonly windowContents: PriceChangeWindowContents;
    }
  | {
      readonly kind: PriceChangeConfirmingStepKind.NOT_SENT;
      readonly savingAnswer: PriceSavingAnswer;
    };

/** Decides what becomes of a price that the seller entered. */
export function priceChangeConfirmingStepOf({
  committedPrice,
  sellerSettingsReading,
  productOnScreen,
  isWindowOpenable,
}: {
  readonly committedPrice: CommittedPrice;
  readonly sellerSettingsReading: SellerSettingsReading;
  /** Null when the screen shows another product than the one whose price was entered. */
  readonly productOnScreen: ProductDetail | null;
  readonly isWindowOpenable: boolean;
}): PriceChangeConfirmingStep {
  const sendingAtOnce = {
    kind: PriceChangeConfirmingStepKind.SEND_WITHOUT_WINDOW,
    priceEdit: priceEditOfCommittedPrice(committedPrice),
  } as const;
  if (committedPrice.kind === CommittedPriceKind.PLATFORM_PRICE) {
    // The server takes such a price for none, and the marketplace would fall back to the origin price.
    return committedPrice.price !== null && committedPrice.price < 1
      ? notSentWith({
          ...NOT_REACHED_SAVING_ANSWER,
          end: SaveEnd.REFUSED,
          notice: noticeOfError(ProductStockPriceErrorNumber.PRICE_CHANGE_LINE_PRICE_BELOW_ONE),
        })
      : { ...sendingAtOnce, priceEdit: platformPriceEditOf(committedPrice, productOnScreen) };
  }

  const settings = priceSettingsOf(sellerSettingsReading);
  if (!settings) {
    return notSentWith({
      ...NOT_REACHED_SAVING_ANSWER,
      notice: noticeOfError(ProductStockPriceErrorNumber.PRICE_CHANGE_SETTINGS_NOT_READ),
    });
  }
  if (!settings.isPlatformPriceEnabled) return sendingAtOnce;

  const facts = productOnScreen && priceFactsOf(productOnScreen);
  if (!facts) return notSentWith(NOT_REACHED_SAVING_ANSWER);
  const { product, naming } = facts;
  const confirmation = priceChangeConfirmationOf({ ...facts, committedPrice, settings });
  if (!confirmation.isWindowNeeded) {
    // Every own price of a marketplace equals the old price here, so nothing has to be asked.
    const platformPrices = confirmation.lines.flatMap(
      ({ listingSwitchId, platformPrice, firstPrice: price }) =>
        platformPrice === null ? [] : [{ listingSwitchId, price }],
    );
    return platformPrices.length === 0
      ? sendingAtOnce
      : { ...sendingAtOnce, priceEdit: { ...sendingAtOnce.priceEdit, platformPrices } };
  }
  if (!isWindowOpenable) return notSentWith(UNCONFIRMED_SAVING_ANSWER);
  return {
    kind: PriceChangeConfirmingStepKind.OPEN_WINDOW,
    windowContents: {
      confirmation,
      committedPrice,
      summary: priceChangeSummaryOf(product, naming, committedPrice),
      priceRoundingUnitYen: settings.priceRoundingUnitYen,
    },
  };
}

/** Where all variations have one price, it is typed once. Once it is cleared they cost what the product does. */
function platformPriceEditOf(
  committedPrice: Extract<CommittedPrice, { readonly kind: CommittedPriceKind.PLATFORM_PRICE }>,
  productOnScreen: ProductDetail | null,
): PriceEdit {
  const { product } = (productOnScreen && priceFactsOf(productOnScreen)) ?? {};
  const entered = product?.listingSwitches.find(
    (one) => one.listingSwitchId === committedPrice.listingSwitchId,
  );
  if (!product || !entered?.hasOnePriceForAll) return priceEditOfCommittedPrice(committedPrice);
  const { basePrice } = product;
  const prices = new Map(product.variations.map((one) => [one.variationId, one.price]));
  const usualPrice = priceForAllOf(prices, basePrice);
  const platformPrices = product.listingSwitches
    .filter((one) => one.platformCode === entered.platformCode && !one.isAccountReleased)
    .flatMap(({ listingSwitchId, variationId }) => {
      const ownPrice = prices.get(variationId);
      if (ownPrice === undefined) return [];
      const clearedPrice = (ownPrice ?? basePrice) === usualPrice ? null : usualPrice;
      return [{ listingSwitchId, price: committedPrice.price ?? clearedPrice }];
    });
  return { platformPrices };
}

function notSentWith(savingAnswer: PriceSavingAnswer): PriceChangeConfirmingStep {
  return { kind: PriceChangeConfirmingStepKind.NOT_SENT, savingAnswer };
}

/** Null while they aren't known: who sets prices for each marketplace must never miss the question. */
function priceSettingsOf(reading: SellerSettingsReading): SellerPriceSettings | null {
  switch (reading.kind) {
    case SellerSettingsReadingKind.BEING_READ:
      return null;
    case SellerSettingsReadingKind.NOT_READ:
      return reading.notice ? null : SETTINGS_WITHOUT_PLATFORM_PRICES;
    case SellerSettingsReadingKind.READ:
      return reading.sellerSettings.isPlatformPriceEnabled
        ? sellerPriceSettingsOf(reading.sellerSettings)
        : SETTINGS_WITHOUT_PLATFORM_PRICES;
  }
}

function priceFactsOf(
  product: ProductDetail,
): Pick<
  Parameters<typeof priceChangeConfirmationOf>[0],
  'product' | 'naming' | 'isProductOnSale'
> | null {
  const values = stockPriceSectionValuesOf(product);
  if (!values) return null;
  const { selectedPlatforms, variationPrices } = values;
  const hasOnePriceForAll = new Set(
    product.detailPlatforms?.flatMap((one) => (one.hasVariants ? [one.platformCode] : [])),
  );
  return {
    product: {
      basePrice: product.basePrice,
      variations: variationPrices.map(({ variationId, variationPrice }) => ({
        variationId,
        price: variationPrice,
        isDeleted: false,
      })),
      listingSwitches: product.listingSettings.flatMap(
        ({ platformCode, releaseCause, listingSwitches }) =>
          listingSwitches.map(({ listingSwitchId, variationId, platformPrice }) => ({
            listingSwitchId,
            variationId,
            platformCode,
            platformPrice: platformPrice ?? null,
            isPlatformSelected: selectedPlatforms.some((one) => one.platformCode === platformCode),
            isAccountReleased: releaseCause !== null,
            hasOnePriceForAll: hasOnePriceForAll.has(platformCode),
          })),
      ),
    },
    naming: {
      selectedPlatforms,
      variations: variationPrices.map(({ variationId, name }) => ({
        variationId,
        variationName: name,
      })),
    },
    isProductOnSale: new Set(
      product.listingSettings.flatMap(({ platformCode, listingPages }) =>
        listingPages.some(({ state }) => state !== PageState.ENDED) ? [platformCode] : [],
      ),
    ),
  };
}
