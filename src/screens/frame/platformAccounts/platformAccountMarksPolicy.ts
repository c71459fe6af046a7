import { loginStandingStateTextOf } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import {
  isLogoutNeededFirst,
  PlatformLoginStanding,
  platformLoginStandingsOf,
  type StandingOfPlatform,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import {
  PlatformMarkCorner,
  PlatformMarkFrame,
  type PlatformMarkLook,
  PlatformMarkPictureTone,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import { platformsInSellerOrder } from '#screens/catalogue/platforms/platformNames.ts';
import type { Attention, PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import { loginWaitingAccountIdsOf } from '#screens/catalogue/productList/sellerAttentionReading.ts';
import type { SelectedPlatformInSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { PlatformState } from '#screens/catalogue/settingValues/settingValues.ts';
import type { PlatformAccountMark } from '#screens/navigation/platformAccountMark.ts';
import { platformSettingsSectionPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';

export const PLATFORM_ACCOUNT_MARKS_READING_INTERVAL_MILLISECONDS = 300_000;

/** What the server tells for the marks. */
export type PlatformAccountFacts = {
  readonly selectedPlatforms: readonly Pick<
    SelectedPlatformInSettings,
    'platformCode' | 'platformName' | 'displayOrder' | 'platformState'
  >[];
  readonly platformAccounts: readonly PlatformAccount[];
  readonly sellerAttentions: readonly Pick<Attention, 'kind' | 'platformAccountId'>[];
  /** Another PC is the main PC, and the logins are made there. */
  readonly isOperatingDeviceElsewhere: boolean;
};

/** One for each marketplace that the seller sells on. */
export function platformAccountMarksOf({
  selectedPlatforms,
  platformAccounts,
  sellerAttentions,
  isOperatingDeviceElsewhere,
  reportedLoginByPlatformCode,
}: PlatformAccountFacts & {
  readonly reportedLoginByPlatformCode: ReportedPlatformLogins;
}): readonly PlatformAccountMark[] {
  const platforms = platformsInSellerOrder(selectedPlatforms).filter(
    ({ platformState }) => platformState !== PlatformState.NOT_LAUNCHED,
  );
  const standings = platformLoginStandingsOf({
    selectedPlatformCodes: platforms.map(({ platformCode }) => platformCode),
    platformAccounts,
    reportedLoginByPlatformCode,
    loginWaitingAccountIds: loginWaitingAccountIdsOf(sellerAttentions),
  });
  return platforms.flatMap(({ platformCode, platformName }) => {
    const standing = standings.get(platformCode);
    if (!standing) return [];
    const accounts = platformAccounts.filter((account) => account.platformCode === platformCode);
    return {
      platform: { platformCode, platformName },
      loginStanding: standing.standing,
      stateText: loginStandingStateTextOf(standing) ?? loggedInTextOf(accounts),
      look: LOOK_OF_STANDING[standing.standing],
      destination: platformSettingsSectionPathOf(platformCode),
      opensLoginWindow:
        !isOperatingDeviceElsewhere && accounts.length > 0 && isMendedByLogin(standing),
    };
  });
}

/** The seller may also log in during a check, which takes up to two minutes. */
function isMendedByLogin(standing: StandingOfPlatform): boolean {
  return (
    standing.standing === PlatformLoginStanding.LOGIN_BEING_CHECKED ||
    (standing.standing === PlatformLoginStanding.LOGIN_NEEDED && !isLogoutNeededFirst(standing))
  );
}

function loggedInTextOf(accounts: readonly PlatformAccount[]): string {
  const names = accounts.flatMap(({ displayName }) => displayName || []);
  return names.join('・') || 'ログイン済み';
}

const PLAIN_LOOK: PlatformMarkLook = {
  frame: PlatformMarkFrame.SOLID,
  corner: PlatformMarkCorner.NONE,
  pictureTone: PlatformMarkPictureTone.COLORED,
};

const LOOK_OF_STANDING: Readonly<Record<PlatformLoginStanding, PlatformMarkLook>> = {
  [PlatformLoginStanding.LOGGED_IN]: PLAIN_LOOK,
  [PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED]: {
    ...PLAIN_LOOK,
    corner: PlatformMarkCorner.ATTENTION,
  },
  [PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT]: {
    ...PLAIN_LOOK,
    corner: PlatformMarkCorner.ATTENTION,
  },
  [PlatformLoginStanding.LOGIN_NEEDED]: {
    ...PLAIN_LOOK,
    frame: PlatformMarkFrame.LOGIN_NEEDED,
    corner: PlatformMarkCorner.LOGIN,
  },
  [PlatformLoginStanding.LOGIN_BEING_CHECKED]: {
    ...PLAIN_LOOK,
    pictureTone: PlatformMarkPictureTone.GRAY,
  },
};
