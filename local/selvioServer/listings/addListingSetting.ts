import type { Product } from '../products/product.ts';
import { refused } from '../routeAnswer.ts';
import { accountInUseOf, type PlatformAccount } from '../seller/platformAccounts.ts';
import { enterInitialPrices } from '../seller/platformPrices.ts';
import { newId, type SellerState, type ServerState } from '../sellerState.ts';
import {
  type ListingSetting,
  type ListingSwitch,
  listingSettingRecord,
  type PlatformCode,
} from './listing.ts';

/** The one that the product has for the account in use, or a new one with all its switches off. */
export function addListingSetting(
  { seller, state }: { readonly seller: SellerState; readonly state: ServerState },
  product: Product,
  platformCode: PlatformCode,
): ListingSetting {
  const account = accountInUseOf(seller, platformCode);
  if (!account) throw refused('PLATFORM_NOT_SELECTED', 'E-SELECTION-001');
  const { platformAccountId } = account;
  const isForAccount = (one: ListingSetting) => one.platformAccountId === platformAccountId;
  const existing = product.listingSettings.find(isForAccount);
  if (existing) return existing;
  const added = listingSettingRecord.parse({
    listingSettingId: newId(state),
    platformCode,
    platformAccountId,
  });
  for (const { isDeleted, variationId } of product.variations) {
    if (!isDeleted) addListingSwitch(state, added, variationId);
  }
  product.listingSettings.push(added);
  return product.listingSettings.find(isForAccount) ?? added;
}

/** `addListingSetting` where no listing tells a price: new ones begin as the seller's settings say. */
export function chooseDestination(
  surroundings: { readonly seller: SellerState; readonly state: ServerState },
  product: Product,
  platformCode: PlatformCode,
): ListingSetting {
  const earlierCount = product.listingSettings.length;
  const setting = addListingSetting(surroundings, product, platformCode);
  if (product.listingSettings.length > earlierCount) {
    enterInitialPrices(surroundings.seller, product, setting);
  }
  return setting;
}

/** What was prepared for an account that nobody has used yet is sold with another one. */
export function moveListingSetting(
  product: Product,
  from: Pick<PlatformAccount, 'platformAccountId'>,
  { platformAccountId }: Pick<PlatformAccount, 'platformAccountId'>,
): void {
  const { listingSettings } = product;
  const prepared = listingSettings.find((one) => one.platformAccountId === from.platformAccountId);
  const kept = listingSettings.find((one) => one.platformAccountId === platformAccountId);
  if (!prepared) return;
  if (!kept) {
    prepared.platformAccountId = platformAccountId;
    return;
  }
  kept.listingFields = { ...kept.listingFields, ...prepared.listingFields };
  for (const { isOn, listingSwitchId, platformPrice, variationId } of prepared.switches) {
    const own = kept.switches.find((one) => one.variationId === variationId);
    if (own && isOn)
      Object.assign(own, { isOn, platformPrice: platformPrice ?? own.platformPrice });
    const allocation = product.variations.find(
      (one) => one.variationId === variationId,
    )?.allocation;
    const place = allocation?.priorityOrder.find((one) => one.listingSwitchId === listingSwitchId);
    if (!own || !allocation || !place) continue;
    allocation.priorityOrder = allocation.priorityOrder.filter(
      (one) => one.listingSwitchId !== own.listingSwitchId,
    );
    place.listingSwitchId = own.listingSwitchId;
  }
  product.listingSettings = listingSettings.filter(
    (one) => one.platformAccountId !== from.platformAccountId,
  );
}

/** Also for a variation that joins later. */
export function addListingSwitch(
  state: ServerState,
  { switches }: ListingSetting,
  variationId: number,
): ListingSwitch {
  const added = {
    listingSwitchId: newId(state),
    variationId,
    isOn: false,
    isLeftOut: false,
    platformPrice: null,
  };
  switches.push(added);
  return added;
}
