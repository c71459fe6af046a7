import type { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { PlatformAccountInSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import type { PlatformDeclarationsPort } from '#screens/navigation/declaredPlatformNames.tsx';
import type { AccountAdditionPorts } from '#screens/settings/login/useLoggedInAccountAddition.ts';
import type { FirstUseGuidanceClosing } from './firstUseGuidanceClosing.ts';

/** As much of the seller's settings as the guidance needs. */
export type GuidanceSettings = {
  readonly selectedPlatforms: readonly NamedPlatform[];
  readonly platformAccounts: readonly PlatformAccountInSettings[];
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
  readonly loggedInAccountPort?: FirstUseLoggedInAccountPort | undefined;
  readonly closing: FirstUseGuidanceClosing;
};

/** What the executor reported about the accounts that the seller logged in to. */
export type FirstUseLoggedInAccountPort = Pick<
  LoginReportedAccountQuestions,
  | 'readAccountQuestion'
  | 'readReportedAccountQuestion'
  | 'listenForAccountQuestionChange'
  | 'declineAccountQuestion'
  | 'closeAccountQuestion'
>;
