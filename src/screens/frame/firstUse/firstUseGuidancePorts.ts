import type { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  PlatformLoginPort,
  PlatformLogoutPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SelectedPlatformInSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import type { PlatformDeclarationsPort } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { AccountAdditionPorts } from '#screens/settings/login/useLoggedInAccountAddition.ts';
import type { FirstUseGuidanceClosing } from './firstUseGuidanceClosing.ts';

/** As much of the seller's settings as the guidance needs. */
export type GuidanceSettings = {
  readonly selectedPlatforms: readonly Pick<
    SelectedPlatformInSettings,
    'platformCode' | 'platformName' | 'displayOrder' | 'platformState'
  >[];
  readonly platformAccounts: readonly PlatformAccount[];
};

export type FirstUseGuidancePorts = {
  readonly serverPort: AccountAdditionPorts['serverPort'] & {
    readonly readSellerSettings: (
      screenOperation: ScreenOperation,
    ) => Promise<ServerAnswer<GuidanceSettings>>;
    readonly addSelectedPlatforms: (
      platformCodes: readonly string[],
      screenOperation: ScreenOperation,
    ) => Promise<ServerAnswer>;
  };
  readonly platformDeclarationsPort: PlatformDeclarationsPort;
  /** Absent where marketplace logins can't be opened. */
  readonly platformLoginPort?: PlatformLoginPort | undefined;
  readonly platformLogoutPort?: PlatformLogoutPort | undefined;
  /** What the executor reported about the accounts that the seller logged in to. */
  readonly loggedInAccountPort?: ScreenHost['loginReportedAccountQuestions'] | undefined;
  readonly closing: FirstUseGuidanceClosing;
};
