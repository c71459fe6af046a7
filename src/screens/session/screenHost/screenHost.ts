import {
  type LoginReportedAccountQuestions,
  NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS,
} from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import type {
  PlatformLoginPort,
  PlatformLogoutPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { PublicPageOpener } from '#screens/navigation/publicPageOpening.ts';
import {
  NO_SCREEN_REREAD_TRIGGERS,
  type ScreenRereadTriggers,
} from '#screens/navigation/rereads/screenRereadTriggers.ts';
import type { FailureReportingPort } from '#screens/session/reportError.ts';
import type { createServerMaintenanceStore } from '#screens/session/serverMaintenanceStore.ts';
import type { HttpSending } from '#shared/serverClient/httpSending.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { ServerBaseUrlUndecidedReason } from '#shared/serverClient/serverBaseUrl.ts';
import type { ServerContractAgreement } from '#shared/serverClient/serverContractAgreement.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import type { executorWindowForSelvioLoginOf } from './executorWindowForSelvioLogin.ts';
import { ScreenHostKind, type ThisDevice } from './screenHostKind.ts';

/** The one record through which the screens reach what lies outside them. */
export type ScreenHost = Pick<
  WindowBridge,
  'desktopNotices' | 'maintenanceAnnouncementSending' | 'persistentJobFailures'
> & {
  readonly hostKind: ScreenHostKind;
  /** Null when the host process gave this PC no id. */
  readonly thisDevice: ThisDevice | null;
  readonly createServerClient: () => ServerClientCreation;
  readonly publicPageOpener: PublicPageOpener;
  readonly deviceSettingsPort: Required<WindowBridge>['deviceSettings'] | null;
  readonly executorRequestSending: Required<WindowBridge>['executorRequests'] | null;
  readonly screenRereadTriggers: ScreenRereadTriggers;
  readonly loginReportedAccountQuestions: typeof NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS &
    Partial<Pick<LoginReportedAccountQuestions, 'forgetDeclinedAccounts'>>;
  readonly platformLoginPort?: PlatformLoginPort;
  readonly platformLogoutPort?: PlatformLogoutPort;
  readonly platformLoginWindowOpener?: {
    readonly canOpenLoginWindow: (platformCode: string) => boolean;
    readonly openLoginWindow: (platformCode: string) => void;
  };
  readonly photoPostingProgressSending?: Required<WindowBridge>['photoPosting'];
  readonly mercariProfileRecreations?: Required<Pick<WindowBridge, 'onMercariChromeEvent'>>;
  readonly menuNavigation?: {
    readonly onMenuNavigate: Required<WindowBridge>['onAppNavigate'];
  };
  readonly executorWindowForSelvioLogin?: NonNullable<
    ReturnType<typeof executorWindowForSelvioLoginOf>
  >;
  readonly failureReportingPort?: FailureReportingPort;
  readonly installedAppVersion?: string | null;
  readonly serverMaintenance?: ReturnType<typeof createServerMaintenanceStore>;
  readonly readServerContractAgreement?: () => Promise<ServerContractAgreement>;
  /** Announcements that are read while the server doesn't answer. Null without an address. */
  readonly announcementFallback: {
    readonly httpSending: HttpSending;
    readonly fallbackFileUrl: string;
    readonly appVersion: string | null;
  } | null;
};

type ServerClientCreation =
  | { readonly isCreated: true; readonly serverClient: SelvioServerClient }
  | {
      readonly isCreated: false;
      readonly reason: ServerBaseUrlUndecidedReason;
      readonly errorNumber: string;
    };

/** For a screen that is drawn without a host around it. */
export const UNCONNECTED_SELVIO_APP_SCREEN_HOST: ScreenHost = {
  hostKind: ScreenHostKind.SELVIO_APP,
  thisDevice: null,
  createServerClient: () => ({
    isCreated: false,
    reason: ServerBaseUrlUndecidedReason.NOT_SET,
    errorNumber: 'E-SERVERPORT-102',
  }),
  publicPageOpener: { openPublicPage: () => {} },
  deviceSettingsPort: null,
  executorRequestSending: null,
  screenRereadTriggers: NO_SCREEN_REREAD_TRIGGERS,
  loginReportedAccountQuestions: NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS,
  announcementFallback: null,
};
