import { ProductStockPriceErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { formatNumberJa, formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import { decidePlatformPriceFields } from '#screens/catalogue/fields/platformPriceFields.ts';
import { PriceCommitKind } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { hasClosingTime } from '#screens/catalogue/product/listingClosingNotices.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import { isLeftToBids } from '#screens/catalogue/product/listingsLeftToBids.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import {
  platformPriceEnablingOf,
  type SellerSettingsReading,
} from '../fields/sellerSettingsReading.ts';
import { OriginPriceSource } from './priceChangeConfirmation.ts';
import { ORIGIN_PRICE_NAMES } from './priceChangeTexts.ts';

/** What the price line of one marketplace offers. */
export enum PlatformLinePriceLook {
  PRICE_FIELDS = 'PRICE_FIELDS',
  /** The seller has not switched the marketplaces' own prices on. */
  PLATFORM_PRICE_SETTING_LINK = 'PLATFORM_PRICE_SETTING_LINK',
  READ_ONLY = 'READ_ONLY',
}

export type PlatformLinePrice = {
  readonly look: PlatformLinePriceLook;
  readonly fields: readonly PlatformLinePriceField[];
  readonly readOnlyText: string;
};

/** The price of one variation on one marketplace, in yen. */
export type PlatformLinePriceField = {
  readonly listingSwitchId: number;
  /** Null where the product has only one variation. */
  readonly variationName: string | null;
  /** Null while the origin price applies. */
  readonly platformPrice: number | null;
  readonly originPrice: number;
  readonly originPriceSource: OriginPriceSource;
};

export type PricedProduct = Pick<ProductDetail, 'basePrice'> & {
  readonly variations: readonly Pick<
    ProductDetail['variations'][number],
    'variationId' | 'name' | 'variationPrice'
  >[];
};

export const PLATFORM_PRICE_SETTING_EXPLANATION =
  'フリマごとに価格を変えるには、設定の「フリマ別価格を使う」を ON にしてください。';
export const PLATFORM_PRICE_SETTING_LINK_LABEL = '設定を開く';
export const PLATFORM_PRICE_SETTING_DESTINATION_TEXT = '設定の「価格」を開きます';
export const PLATFORM_LINE_PRICE_DECIDING_LABEL = '決定';

export function platformLinePriceOf({
  listingSetting,
  product,
  sellerSettingsReading,
}: {
  readonly listingSetting: ListingSetting;
  readonly product: ProductDetail;
  readonly sellerSettingsReading: SellerSettingsReading;
}): PlatformLinePrice {
  const look = isPriceChangeable(listingSetting, product)
    ? lookOfEnabling(platformPriceEnablingOf(sellerSettingsReading))
    : PlatformLinePriceLook.READ_ONLY;
  return {
    look,
    fields: look === PlatformLinePriceLook.PRICE_FIELDS ? fieldsOf(listingSetting, product) : [],
    readOnlyText: sheetPriceLineOf(listingSetting, product).valueText,
  };
}

/** Such as 1,200（基準価格）. */
export function originPricePlaceholderOf({
  originPrice,
  originPriceSource,
}: PlatformLinePriceField): string {
  return `${formatNumberJa(originPrice)}（${ORIGIN_PRICE_NAMES[originPriceSource]}）`;
}

export function platformLinePriceFieldNameOf(
  { variationName }: Pick<PlatformLinePriceField, 'variationName'>,
  platformName: string,
): string {
  return `${variationName === null ? '' : `${variationName}・`}${platformName}の価格`;
}

export function sheetPriceLineOf(
  listingSetting: ListedAtPrice,
  product: PricedProduct,
): { readonly label: string; readonly valueText: string } {
  const { priceNote, priceText } = listedPriceTextsOf(listingSetting, product);
  return {
    label: '価格',
    valueText: priceNote === null ? priceText : `${priceText}（${priceNote}）`,
  };
}

type ListedAtPrice = Pick<
  ListingSetting,
  'isPriceAwaited' | 'listingPages' | 'listingSwitches' | 'platformCode'
>;

/** Until the marketplace has taken a new price, if it ever does, buyers pay the one before. */
export function listedPriceTextsOf(
  listingSetting: ListedAtPrice,
  product: PricedProduct,
  sourceNoteOf = ({ sourceText }: ReturnType<typeof shownPlatformPriceOf>) => sourceText,
): { readonly priceText: string; readonly priceNote: string | null } {
  if (isLeftToBids(listingSetting, product)) return { priceText: '入札で決定', priceNote: null };
  const shownPrice = shownPlatformPriceOf(listingSetting, product);
  const notes = [
    // A narrow line cuts off what stands last.
    listingSetting.isPriceAwaited && '未反映',
    sourceNoteOf(shownPrice),
    hasClosingTime(listingSetting.platformCode) && '即決',
  ];
  return { priceText: shownPrice.amountText, priceNote: notes.filter(Boolean).join('・') || null };
}

/** What buyers are to pay there. Where the variations cost different amounts, it names none of them. */
export function shownPlatformPriceOf(
  listingSetting: Pick<ListingSetting, 'listingSwitches'>,
  product: PricedProduct,
): {
  readonly amountText: string;
  readonly sourceText: string | null;
  readonly isPlatformPrice: boolean;
} {
  const fields = fieldsOf(listingSetting, product);
  const prices = new Set(fields.map((one) => one.platformPrice ?? one.originPrice));
  const isPlatformPrice = fields.some((one) => one.platformPrice !== null);
  if (prices.size > 1) return { amountText: '種類ごと', sourceText: null, isPlatformPrice };
  const [price = product.basePrice] = prices;
  const originPriceSource = fields[0]?.originPriceSource ?? OriginPriceSource.BASE_PRICE;
  return {
    amountText: price === 0 ? '未設定' : formatYen(price),
    sourceText: isPlatformPrice ? '別価格' : ORIGIN_PRICE_NAMES[originPriceSource],
    isPlatformPrice,
  };
}

/** Also true for an own price that could not be saved. Otherwise the product's price applies. */
export function hasPriceOfItsOwn(
  platformCode: string,
  product: Pick<ProductDetail, 'listingSettings'> | null,
  account: SavingAccount,
): boolean {
  const { platformPrice: placeOf } = productSavingPlacesOf(account);
  return !!product?.listingSettings.some(
    (setting) =>
      setting.platformCode === platformCode &&
      setting.listingSwitches.some(
        ({ listingSwitchId, platformPrice = null }) =>
          platformPrice !== null ||
          account.unsavedFieldIds().includes(placeOf(listingSwitchId).fieldId),
      ),
  );
}

/** Decides like `decidePlatformPriceFields`, but refuses prices below 1 yen. */
export function decideLinePrices(
  fields: Parameters<typeof decidePlatformPriceFields>[0],
): ReturnType<typeof decidePlatformPriceFields> {
  const decision = decidePlatformPriceFields(fields);
  if (decision.kind === PriceCommitKind.REFUSED_INPUT) return decision;
  // The server takes such a price for none, and the marketplace would fall back to the origin price.
  const refusedFields = decision.enteredPlatformPrices
    .filter(({ price }) => price !== null && price < 1)
    .map(({ listingSwitchId }) => ({
      listingSwitchId,
      errorDescription: ProductStockPriceErrorNumber.PRICE_CHANGE_LINE_PRICE_BELOW_ONE,
    }));
  return refusedFields.length > 0
    ? { kind: PriceCommitKind.REFUSED_INPUT, refusedFields }
    : decision;
}

function isPriceChangeable(
  { platformCode, releaseCause }: ListingSetting,
  { state, detailPlatforms = [] }: ProductDetail,
): boolean {
  const isSelected = detailPlatforms.some(
    (platform) => platform.isSelected && platform.platformCode === platformCode,
  );
  return isSelected && releaseCause === null && state === ProductState.ACTIVE;
}

function lookOfEnabling(isPlatformPriceEnabled: boolean | null): PlatformLinePriceLook {
  if (isPlatformPriceEnabled === null) return PlatformLinePriceLook.READ_ONLY;
  return isPlatformPriceEnabled
    ? PlatformLinePriceLook.PRICE_FIELDS
    : PlatformLinePriceLook.PLATFORM_PRICE_SETTING_LINK;
}

function fieldsOf(
  { listingSwitches }: Pick<ListingSetting, 'listingSwitches'>,
  { variations, basePrice }: PricedProduct,
): readonly PlatformLinePriceField[] {
  return variations.flatMap(({ variationId, name, variationPrice = null }) =>
    listingSwitches
      .filter((one) => one.variationId === variationId)
      .map(({ listingSwitchId, platformPrice = null }) => ({
        listingSwitchId,
        variationName: variations.length > 1 ? name : null,
        platformPrice,
        originPrice: variationPrice ?? basePrice,
        originPriceSource:
          variationPrice === null
            ? OriginPriceSource.BASE_PRICE
            : OriginPriceSource.VARIATION_PRICE,
      })),
  );
}
