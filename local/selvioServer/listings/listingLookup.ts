import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import type { ListingPage, ListingSetting, ListingSwitch, ListingTask } from './listing.ts';

type SettingPlace = { readonly product: Product; readonly setting: ListingSetting };

export function findSetting(seller: SellerState, id: number): SettingPlace | null {
  return placeOf(seller, ({ listingSettingId }) => listingSettingId === id);
}

export function findSwitch(
  seller: SellerState,
  id: number,
): (SettingPlace & { readonly ownSwitch: ListingSwitch }) | null {
  const isIt = ({ listingSwitchId }: ListingSwitch) => listingSwitchId === id;
  const place = placeOf(seller, ({ switches }) => switches.some(isIt));
  const ownSwitch = place?.setting.switches.find(isIt);
  return place && ownSwitch ? { ...place, ownSwitch } : null;
}

export function findTask(
  seller: SellerState,
  id: number,
): (SettingPlace & { readonly task: ListingTask }) | null {
  const isIt = ({ listingTaskId }: ListingTask) => listingTaskId === id;
  const place = placeOf(seller, ({ tasks }) => tasks.some(isIt));
  const task = place?.setting.tasks.find(isIt);
  return place && task ? { ...place, task } : null;
}

export function findPage(
  seller: SellerState,
  id: number,
): (SettingPlace & { readonly page: ListingPage }) | null {
  return findPageBy(seller, ({ listingPageId }) => listingPageId === id);
}

/** By what the marketplace calls it. */
export function findPageOfItem(
  seller: SellerState,
  platformAccountId: number,
  externalItemId: string,
): (SettingPlace & { readonly page: ListingPage }) | null {
  return findPageBy(
    seller,
    (page, setting) =>
      page.externalItemId === externalItemId && setting.platformAccountId === platformAccountId,
  );
}

function findPageBy(
  seller: SellerState,
  isIt: (page: ListingPage, setting: ListingSetting) => boolean,
): (SettingPlace & { readonly page: ListingPage }) | null {
  const place = placeOf(seller, (setting) => setting.pages.some((page) => isIt(page, setting)));
  const page = place?.setting.pages.find((one) => isIt(one, place.setting));
  return place && page ? { ...place, page } : null;
}

function placeOf(
  { products }: SellerState,
  isIt: (setting: ListingSetting) => boolean,
): SettingPlace | null {
  const product = products.find(({ listingSettings }) => listingSettings.some(isIt));
  const setting = product?.listingSettings.find(isIt);
  return product && setting ? { product, setting } : null;
}
