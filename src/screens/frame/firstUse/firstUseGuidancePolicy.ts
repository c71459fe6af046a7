import type {
  DeclaredPlatform,
  NamedPlatform,
} from '#screens/catalogue/platforms/platformNames.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import { addablePlatformsOf } from '#screens/settings/platforms/platformLines.ts';

/** In the order in which they are taken. */
export enum FirstUseGuidanceStep {
  SELECT_PLATFORMS = 'SELECT_PLATFORMS',
  LOGIN_TO_PLATFORMS = 'LOGIN_TO_PLATFORMS',
  WELCOME = 'WELCOME',
}

export type PlatformChoice = {
  readonly platformCode: string;
  readonly platformName: string;
  /** The guidance can't give up a marketplace that was selected before. */
  readonly isAlreadySelected: boolean;
  readonly isChosen: boolean;
};

export enum PlatformLoginGuidance {
  OPEN_LOGIN = 'OPEN_LOGIN',
  LOGIN_ON_SELVIO_APP = 'LOGIN_ON_SELVIO_APP',
}

export const LOGIN_ON_SELVIO_APP_GUIDE = 'メイン PC の Selvio でログインしてください。';

export type PlatformLoginLine = {
  readonly platformCode: string;
  readonly platformName: string;
  /** Null while no account is in use. */
  readonly usedAccountName: string | null;
  readonly guidance: PlatformLoginGuidance;
};

/** Null past the last step. */
export function stepAfter(step: FirstUseGuidanceStep): FirstUseGuidanceStep | null {
  return STEPS[STEPS.indexOf(step) + 1] ?? null;
}

/** Null before the first step. */
export function stepBefore(step: FirstUseGuidanceStep): FirstUseGuidanceStep | null {
  return STEPS[STEPS.indexOf(step) - 1] ?? null;
}

export function shouldOfferFirstUseGuidance({
  selectedPlatformCount,
  isClosedBefore,
}: {
  /** Null when it could not be read. */
  readonly selectedPlatformCount: number | null;
  readonly isClosedBefore: boolean;
}): boolean {
  return selectedPlatformCount === 0 && !isClosedBefore;
}

export function platformChoicesOf(
  declaredPlatforms: readonly DeclaredPlatform[],
  selectedPlatformCodes: readonly string[],
  chosenPlatformCodes: readonly string[],
): readonly PlatformChoice[] {
  return declaredPlatforms.map(({ platformCode, platformName }) => {
    const isAlreadySelected = selectedPlatformCodes.includes(platformCode);
    return {
      platformCode,
      platformName,
      isAlreadySelected,
      isChosen: isAlreadySelected || chosenPlatformCodes.includes(platformCode),
    };
  });
}

export function platformCodesToAddOf(
  declaredPlatforms: readonly DeclaredPlatform[],
  selectedPlatformCodes: readonly string[],
  chosenPlatformCodes: readonly string[],
): readonly string[] {
  return addablePlatformsOf(declaredPlatforms, selectedPlatformCodes)
    .map(({ platformCode }) => platformCode)
    .filter((platformCode) => chosenPlatformCodes.includes(platformCode));
}

export function canLeaveSelectionStep(
  declaredPlatforms: readonly DeclaredPlatform[],
  selectedPlatformCodes: readonly string[],
  chosenPlatformCodes: readonly string[],
): boolean {
  return platformChoicesOf(declaredPlatforms, selectedPlatformCodes, chosenPlatformCodes).some(
    (choice) => choice.isChosen,
  );
}

export function platformLoginLinesOf(
  selectedPlatforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[],
  platformAccounts: readonly PlatformAccount[],
  canOpenLogin: boolean,
): readonly PlatformLoginLine[] {
  return selectedPlatforms.map(({ platformCode, platformName }) => {
    const usedAccount = platformAccounts.find(
      (account) =>
        account.platformCode === platformCode &&
        account.accountState === PlatformAccountState.IN_USE,
    );
    return {
      platformCode,
      platformName,
      usedAccountName: usedAccount
        ? usedAccount.displayName || usedAccount.externalAccountId || '名前の無いアカウント'
        : null,
      guidance: canOpenLogin
        ? PlatformLoginGuidance.OPEN_LOGIN
        : PlatformLoginGuidance.LOGIN_ON_SELVIO_APP,
    };
  });
}

const STEPS = Object.values(FirstUseGuidanceStep);
