import { ProductStockPriceErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  readPriceText,
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import {
  type PriceRangeProblem,
  priceRangeProblemsInSellerOrder,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';
import type { InputRefusal } from '#screens/catalogue/fields/screenPartsInputErrorNumber.ts';
import { sortInSellerOrder } from '#screens/catalogue/fields/sellerOrder.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { StockPriceSectionValues } from '#screens/catalogue/product/detailSectionValues.ts';
import type { VariationToAdd } from '#screens/catalogue/product/productEdits.ts';
import type { FinalPriceOutsideRange } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { isVariationNameTaken } from '#shared/variationNames.ts';
import { ADDED_TO_UNENDED_PAGE_NOTE } from '../variations/pageUnits.ts';

/** As typed. */
export type VariationAdditionFormTexts = {
  readonly nameText: string;
  readonly stockText: string;
  readonly skuText: string;
  readonly janText: string;
  readonly variationPriceText: string;
};

/** A marketplace on which the new variation can be listed. */
export type AddedVariationSwitchChoice = {
  readonly listingSettingId: number;
  readonly platformCode: string;
  readonly platformName: string;
  readonly isOn: boolean;
  /** The variation joins a page that is on sale. */
  readonly isAddedToUnendedPage: boolean;
  /** What all variations on that page cost. Null unless marketplaces can have prices of their own. */
  readonly pagePrice: number | null;
};

type VariationToAddDecision =
  | { readonly isSendable: true; readonly variationToAdd: VariationToAdd }
  | ({ readonly isSendable: false } & InputRefusal);

type AddedVariationPriceProblem = Omit<PriceRangeProblem, 'listingSwitchId'> & {
  readonly listingSettingId: number;
};

/** The server tests the lengths. */
export function decideVariationToAdd(
  { nameText, stockText, skuText, janText, variationPriceText }: VariationAdditionFormTexts,
  switchChoices: readonly Pick<
    AddedVariationSwitchChoice,
    'listingSettingId' | 'isOn' | 'pagePrice'
  >[],
  activeVariationNames: readonly (string | null)[],
  /** Null where it is the base price. */
  usualPrice: number | null = null,
): VariationToAddDecision {
  const name = nameText.trim();
  if (name === '') return refusalOf(ProductStockPriceErrorNumber.ADDED_VARIATION_NAME_EMPTY);
  if (isVariationNameTaken(name, activeVariationNames)) {
    return refusalOf(ProductStockPriceErrorNumber.ADDED_VARIATION_NAME_DUPLICATED);
  }
  const stockReading = readWholeNumberText(stockText);
  if (stockReading.kind !== WholeNumberReadingKind.WHOLE_NUMBER) {
    return refusalOf(
      ProductStockPriceErrorNumber.ADDED_VARIATION_STOCK_TEXT_NOT_WHOLE_NUMBER,
      stockText,
    );
  }
  const hasOwnPrice = hasOwnPriceText({ variationPriceText });
  const priceReading = readPriceText(variationPriceText);
  if (hasOwnPrice && priceReading.kind !== WholeNumberReadingKind.WHOLE_NUMBER) {
    return refusalOf(
      ProductStockPriceErrorNumber.ADDED_VARIATION_PRICE_TEXT_NOT_WHOLE_NUMBER,
      variationPriceText,
    );
  }
  return {
    isSendable: true,
    variationToAdd: {
      name,
      stock: stockReading.wholeNumber,
      variationPrice:
        priceReading.kind === WholeNumberReadingKind.WHOLE_NUMBER
          ? priceReading.wholeNumber
          : usualPrice,
      skuCode: skuText.trim() || null,
      janCode: janText.trim() || null,
      chosenListingSwitches: switchChoices.map(({ listingSettingId, isOn }) => ({
        listingSettingId,
        isOn,
      })),
      // Else the page would have two prices, and take no change any more.
      platformPrices: switchChoices.flatMap(({ listingSettingId, pagePrice: price }) =>
        hasOwnPrice && price ? [{ listingSettingId, price }] : [],
      ),
    },
  };
}

export function addedVariationSwitchChoicesOf(
  initialValues: readonly Pick<
    AddedVariationSwitchChoice,
    'listingSettingId' | 'platformCode' | 'isOn'
  >[],
  addableListingSettings: StockPriceSectionValues['addableListingSettings'],
  selectedPlatforms: readonly NamedPlatform[],
  isPlatformPriceEnabled: boolean,
): readonly AddedVariationSwitchChoice[] {
  const choices = initialValues.flatMap(({ listingSettingId, platformCode, isOn }) => {
    const setting = addableListingSettings.find((one) => one.listingSettingId === listingSettingId);
    if (setting?.isPlatformAccountReleased) return [];
    const platformName = platformNameOf(platformCode, selectedPlatforms);
    const isAddedToUnendedPage = Boolean(setting?.platformHasVariants && setting.hasUnendedPage);
    const hasPagePrice = isAddedToUnendedPage && isPlatformPriceEnabled;
    const pagePrice = hasPagePrice ? (setting?.priceOfAll ?? null) : null;
    return [
      { listingSettingId, platformCode, platformName, isOn, isAddedToUnendedPage, pagePrice },
    ];
  });
  return sortInSellerOrder(choices, selectedPlatforms);
}

export function toggleAddedVariationSwitch(
  choices: readonly AddedVariationSwitchChoice[],
  listingSettingId: number,
): readonly AddedVariationSwitchChoice[] {
  return choices.map((choice) =>
    choice.listingSettingId === listingSettingId ? { ...choice, isOn: !choice.isOn } : choice,
  );
}

export function addedVariationSwitchNoteOf(
  { isOn, isAddedToUnendedPage, pagePrice }: AddedVariationSwitchChoice,
  form: Pick<VariationAdditionFormTexts, 'variationPriceText'>,
): string | null {
  if (!isOn || !isAddedToUnendedPage) return null;
  return hasOwnPriceText(form) && pagePrice
    ? `${ADDED_TO_UNENDED_PAGE_NOTE}。価格はほかの種類と同じ ${formatYen(pagePrice)} です`
    : ADDED_TO_UNENDED_PAGE_NOTE;
}

function hasOwnPriceText({
  variationPriceText,
}: Pick<VariationAdditionFormTexts, 'variationPriceText'>): boolean {
  return variationPriceText.replace(/^\s*[¥￥]/, '').trim() !== '';
}

export function addedVariationPriceProblemsOf(
  finalPricesOutsideRange: readonly (Omit<FinalPriceOutsideRange, 'listingSwitchId'> & {
    readonly listingSettingId: number;
  })[],
  selectedPlatforms: readonly NamedPlatform[],
): readonly AddedVariationPriceProblem[] {
  return priceRangeProblemsInSellerOrder(finalPricesOutsideRange, selectedPlatforms);
}

function refusalOf(
  errorDescription: ErrorNumberEntry,
  enteredText?: string,
): VariationToAddDecision {
  const messageValues = enteredText === undefined ? {} : { enteredText };
  return { isSendable: false, errorDescription, messageValues };
}
