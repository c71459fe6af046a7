import { z } from 'zod';
import { type ListingSetting, type PlatformCode, platformCode } from '../listings/listing.ts';
import { taskOfSwitch } from '../listings/listingTasks.ts';
import { hasUnendedPage } from '../listings/listSwitches.ts';
import { pageSyncsOf } from '../listings/pageSync.ts';
import { withdraw } from '../listings/withdraw.ts';
import { displayOrderOf, PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import { accountInUseOf } from './platformAccounts.ts';
import { isListingWith, prepareAccount } from './releaseAccount.ts';
import { selectPlatform, sellerSettingsOf } from './sellerSettings.ts';

export const platformFields = {
  platform_code: platformCode,
  platform_name: z.string(),
  display_order: z.int(),
  platform_state: z.enum(['NOT_LAUNCHED', 'LAUNCHED', 'SELLING_HALTED', 'HALTED']),
  is_launched: z.boolean(),
};

export const selectedPlatformRoutes: readonly Route[] = [
  route(
    'GET api/selected-platforms/',
    {
      answer: {
        selected_platforms: z.array(
          z.strictObject({
            ...platformFields,
            has_variants: z.boolean(),
            has_quantity: z.boolean(),
          }),
        ),
      },
    },
    ({ seller }) => ({
      selected_platforms: sellerSettingsOf(seller).selectedPlatforms.map((code) => ({
        ...platformFieldsOf(code),
        has_variants: PLATFORMS[code].hasVariants,
        has_quantity: PLATFORMS[code].hasQuantity,
      })),
    }),
  ),

  route(
    'POST api/selected-platforms/add/',
    { body: { platform_codes: z.array(z.string()) } },
    ({ body, seller, state }) => {
      const settings = sellerSettingsOf(seller);
      for (const asked of body.platform_codes) {
        const { data: code } = platformCode.safeParse(asked);
        if (!code) throw refused('PLATFORM_NOT_LAUNCHED', 'E-SELECTION-002');
        selectPlatform(settings, code);
        prepareAccount({ seller, state }, code);
      }
      return {};
    },
  ),

  route(
    'POST api/selected-platforms/remove/',
    { body: { platform_code: platformCode } },
    ({ body, now, seller }) => {
      const settings = sellerSettingsOf(seller);
      const accountId = accountInUseOf(seller, body.platform_code)?.platformAccountId;
      if (accountId !== undefined) stopSellingWith(seller, accountId, now);
      settings.selectedPlatforms = settings.selectedPlatforms.filter(
        (code) => code !== body.platform_code,
      );
      return {};
    },
  ),
];

/** All marketplaces here are open to everybody. */
export function platformFieldsOf(code: PlatformCode) {
  return {
    platform_code: code,
    platform_name: PLATFORMS[code].name,
    display_order: displayOrderOf(code),
    platform_state: 'LAUNCHED' as const,
    is_launched: true,
  };
}

/** Refuses while there is anything on sale, or about to be. */
function stopSellingWith(seller: SellerState, accountId: number, now: Date): void {
  if (isListingWith(seller, accountId, now)) {
    throw refused('LISTING_IN_PROGRESS', 'E-SELECTION-003');
  }
  const settings = sellerSettingsOf(seller);
  const listed = seller.products.flatMap((product) => {
    const setting = product.listingSettings.find((one) => one.platformAccountId === accountId);
    return setting ? [{ product, setting }] : [];
  });
  if (listed.some(({ product, setting }) => isToBeSold(product, setting))) {
    throw refused('LISTING_SWITCH_ON_REMAINING', 'E-SELECTION-003');
  }
  const isEnding = ({ product }: (typeof listed)[number]) =>
    pageSyncsOf(product, settings).some((sync) => sync.platformAccountId === accountId);
  if (listed.some(isEnding)) throw refused('PAGE_SYNC_PENDING', 'E-SELECTION-003');
  if (listed.some(({ setting }) => setting.pages.some(({ state }) => state !== 'ENDED'))) {
    throw refused('LIVE_LISTING_REMAINING', 'E-SELECTION-003');
  }
  // What is sold out would be listed again with the next delivery.
  for (const { product, setting } of listed) {
    const on = setting.switches.filter(({ isOn }) => isOn);
    if (on.length === 0) continue;
    withdraw(
      product,
      on.map(({ listingSwitchId }) => listingSwitchId),
    );
  }
}

function isToBeSold(product: Product, setting: ListingSetting): boolean {
  return setting.switches.some((one) => {
    const variation = product.variations.find(({ variationId }) => variationId === one.variationId);
    const isInStock = variation !== undefined && !variation.isDeleted && variation.stock > 0;
    return (
      one.isOn &&
      !product.isTrashed &&
      (isInStock || hasUnendedPage(setting, one) || taskOfSwitch(setting, one) !== null)
    );
  });
}
