import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';

const MAIN_ROLE_STORAGE_NAME = 'selvio.wasMainPc';

export type MainRoleMemory = {
  readonly wasMainPc: () => boolean;
  readonly keepIsMainPc: (isMainPc: boolean) => void;
};

/** Another PC may take over while this one is off. */
export function createMainRoleMemory(
  storage: Pick<Storage, 'getItem' | 'setItem'> = sellerStorage,
): MainRoleMemory {
  const wasMainPc = () => storage.getItem(MAIN_ROLE_STORAGE_NAME) === 'true';
  return {
    wasMainPc,
    keepIsMainPc: (isMainPc) => {
      if (isMainPc === wasMainPc()) return;
      try {
        storage.setItem(MAIN_ROLE_STORAGE_NAME, String(isMainPc));
      } catch {
        // On a full disk only the next start's band is missing.
      }
    },
  };
}
