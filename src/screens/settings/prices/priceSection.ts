import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import {
  type PriceRangeProblem,
  priceRangeProblemsInSellerOrder,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { platformsInSellerOrder } from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type {
  InitialPriceAdjustment,
  PlatformPriceDisablingConfirmation,
  SelectedPlatformInSettings,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { PLATFORM_PRICE_DISABLING_REFUSED_TEXT } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import { feeRateTextOf } from '#screens/session/platformLogin/platformCards.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';

export type PriceSectionView = {
  readonly isPlatformPriceEnabled: boolean;
  /** None while every marketplace has the base price. */
  readonly initialPriceLines: readonly InitialPriceLine[];
  readonly feeRateLines: readonly (CodeAndName & { readonly feeRateText: string })[];
};

type CodeAndName = Pick<SelectedPlatformInSettings, 'platformCode' | 'platformName'>;

export type InitialPriceLine = CodeAndName & { readonly adjustmentText: string };

export enum PlatformPriceDisablingKind {
  CONFIRM = 'CONFIRM',
  CANNOT_DISABLE = 'CANNOT_DISABLE',
}

/** What stands between the seller and giving up the marketplaces' own prices. */
export type PlatformPriceDisabling =
  | {
      readonly kind: PlatformPriceDisablingKind.CONFIRM;
      readonly confirmation: Confirmation;
    }
  | {
      readonly kind: PlatformPriceDisablingKind.CANNOT_DISABLE;
      readonly text: string;
      readonly problems: readonly PriceRangeProblem[];
    };

/** Why the switch stayed as it was. */
export type PlatformPriceSwitchTrouble = {
  readonly notice: CustomerNotice | null;
  readonly text: string | null;
  readonly problems: readonly PriceRangeProblem[];
};

export function describePriceSection({
  isPlatformPriceEnabled,
  selectedPlatforms,
}: Pick<SellerSettings, 'isPlatformPriceEnabled' | 'selectedPlatforms'>): PriceSectionView {
  const platforms = platformsInSellerOrder(selectedPlatforms);
  return {
    isPlatformPriceEnabled,
    initialPriceLines: isPlatformPriceEnabled
      ? platforms.map(({ platformCode, platformName, sellerPlatformPreference }) => ({
          platformCode,
          platformName,
          adjustmentText: adjustmentTextOf(sellerPlatformPreference.initialPriceAdjustment),
        }))
      : [],
    feeRateLines: platforms.map(({ platformCode, platformName, sellerPlatformPreference }) => ({
      platformCode,
      platformName,
      feeRateText: feeRateTextOf(sellerPlatformPreference.feeRateForEstimate),
    })),
  };
}

export function describePlatformPriceDisabling(
  disablingConfirmation: PlatformPriceDisablingConfirmation | null,
  selectedPlatforms: readonly SelectedPlatformInSettings[],
): PlatformPriceDisabling {
  const { productCount, listingPageCount, pricesOutsidePlatformRange } =
    disablingConfirmation ?? NOTHING_TO_DISABLE;
  if (pricesOutsidePlatformRange.length > 0) {
    return {
      kind: PlatformPriceDisablingKind.CANNOT_DISABLE,
      text: PLATFORM_PRICE_DISABLING_REFUSED_TEXT,
      problems: priceRangeProblemsInSellerOrder(pricesOutsidePlatformRange, selectedPlatforms),
    };
  }
  return {
    kind: PlatformPriceDisablingKind.CONFIRM,
    confirmation: {
      title: 'フリマ別価格を使わないにしますか？',
      description: [
        `フリマ別価格が入っている商品 ${productCount} 件・価格が変わる出品中のページ ${listingPageCount} 件。`,
        '入っているフリマ別価格と初期値はすべて消え、すべてのフリマが基準価格になります（種類の価格がある種類は、その種類の価格で出ます）。消した価格は戻りません。',
        '選んでいないフリマ・解除したアカウント・ゴミ箱の商品のフリマ別価格も消えます。',
      ].join('\n'),
      sections: [],
      confirmLabel: '使わないにする',
    },
  };
}

/** Such as −5.5% or +300 円. */
export function adjustmentTextOf(adjustment: InitialPriceAdjustment | null): string {
  if (!adjustment) return '基準価格と同じ';
  const { kind, adjustmentValue } = adjustment;
  const [wholeDigits = '', fractionDigits = ''] = adjustmentValue.replace(/^[+-]/, '').split('.');
  const whole = wholeDigits.replace(/^0+/, '') || '0';
  const fraction = fractionDigits.replace(/0+$/, '');
  const number = fraction === '' ? whole : `${whole}.${fraction}`;
  const sign = adjustmentValue.startsWith('-') ? '−' : '+';
  return `${number === '0' ? '' : sign}${number}${kind === PriceAdjustmentKind.PERCENT ? '%' : ' 円'}`;
}

const NOTHING_TO_DISABLE: PlatformPriceDisablingConfirmation = {
  productCount: 0,
  listingPageCount: 0,
  pricesOutsidePlatformRange: [],
};
