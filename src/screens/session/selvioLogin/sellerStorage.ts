import { MASTER_STORAGE_NAME_PREFIX } from '#screens/session/selvioSession/storedTokens.ts';
import {
  type DeviceStorage,
  LEGACY_APP_STORAGE_NAME_PREFIX,
  LocalStorageDeviceStorage,
  type TextStorage,
} from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { SELLER_ID_STORAGE_NAME, SelvioTokenStorageName } from './selvioLogin.ts';

/** How names of the windows' local storage begin that belong to this PC. All others are a seller's. */
export const PC_STORAGE_NAME_STARTS: readonly string[] = [
  SelvioTokenStorageName.ACCESS,
  SelvioTokenStorageName.REFRESH,
  SELLER_ID_STORAGE_NAME,
  MASTER_STORAGE_NAME_PREFIX,
  'selvio.executorIntervalShortening',
  'selvio.firstUseGuidance.closed',
  'selvio.list.showPlatformPrices',
];

/**
 * The windows' local storage as the seller of this PC has it. The next seller does not find what is
 * stored here, and this one finds it again.
 */
export const sellerStorage: TextStorage = {
  getItem: (name) => {
    const storedName = storedNameOf(name);
    return storedName === null ? null : localStorage.getItem(storedName);
  },
  setItem: (name, text) => {
    const storedName = storedNameOf(name);
    if (storedName === null) throw new Error(`"${name}" belongs to a seller, and there is none.`);
    localStorage.setItem(storedName, text);
    windowBridge().writeStorageDown?.();
  },
  removeItem: (name) => {
    const storedName = storedNameOf(name);
    if (storedName !== null) localStorage.removeItem(storedName);
  },
};

/** The one device storage of a window. It may be built before anybody logs in. */
export function createSellerDeviceStorage(): DeviceStorage {
  return new LocalStorageDeviceStorage(
    sellerStorage,
    LEGACY_APP_STORAGE_NAME_PREFIX,
    async () => (await windowBridge().executorWindow?.hasDiskRoom()) ?? true,
  );
}

/** Null for a seller's name while this PC works for nobody. */
function storedNameOf(name: string): string | null {
  if (PC_STORAGE_NAME_STARTS.some((start) => name.startsWith(start))) return name;
  const sellerId = localStorage.getItem(SELLER_ID_STORAGE_NAME);
  return sellerId === null ? null : `selvio.endstate.${sellerId}.${name}`;
}
