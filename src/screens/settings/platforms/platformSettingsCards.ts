import { useLocation } from 'react-router';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  describePlatformCards,
  type PlatformCard,
} from '#screens/session/platformLogin/platformCards.ts';
import { openedPlatformCodeOf } from '../pages/settingsPages.ts';

/** The marketplaces of the settings as their logins stand now. */
export function usePlatformSettingsCards(
  { selectedPlatforms, platformAccounts }: SellerSettings,
  reportedLogins: ReportedPlatformLogins,
  loginWaitingAccountIds: ReadonlySet<number>,
): readonly PlatformCard[] {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  return describePlatformCards(
    selectedPlatforms,
    platformAccounts,
    declaredPlatforms,
    reportedLogins,
    loginWaitingAccountIds,
  );
}

/** The marketplace whose page the address opens. */
export function useOpenedPlatformCard(
  platformCards: readonly PlatformCard[],
  listPath: string,
): PlatformCard | null {
  const openedCode = openedPlatformCodeOf(
    useLocation(),
    listPath,
    platformCards.map(({ platformCode }) => platformCode),
  );
  return platformCards.find(({ platformCode }) => platformCode === openedCode) ?? null;
}
