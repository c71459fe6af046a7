import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';

export const PLATFORM_PRICE_DISPLAY_STORAGE_NAME = 'selvio.list.showPlatformPrices';

/** Whether the list shows each marketplace's price. */
export type PlatformPriceDisplayMemory = {
  readonly recall: () => boolean;
  readonly remember: (isShown: boolean) => void;
};

/** A storage that fails shows no such prices, and keeps the choice for the open page only. */
export function createPlatformPriceDisplayMemory(storage: TextStorage): PlatformPriceDisplayMemory {
  return {
    recall: () => {
      try {
        return storage.getItem(PLATFORM_PRICE_DISPLAY_STORAGE_NAME) === '1';
      } catch {
        return false;
      }
    },
    remember: (isShown) => {
      try {
        storage.setItem(PLATFORM_PRICE_DISPLAY_STORAGE_NAME, isShown ? '1' : '0');
      } catch {}
    },
  };
}

export const DEVICE_SAVED_PLATFORM_PRICE_DISPLAY_MEMORY =
  createPlatformPriceDisplayMemory(sellerStorage);
