import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import type {
  PlatformLoginPort,
  PlatformLogoutPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { PublicPageOpener } from '#screens/navigation/publicPageOpening.ts';
import {
  NO_SCREEN_REREAD_TRIGGERS,
  type ScreenRereadTriggers,
} from '#screens/navigation/rereads/screenRereadTriggers.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { ServerBaseUrlUndecidedReason } from '#shared/serverClient/serverBaseUrl.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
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
  readonly loginReportedAccountQuestions: typeof NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS;
  readonly platformLoginPort?: PlatformLoginPort;
  readonly platformLogoutPort?: PlatformLogoutPort;
  readonly photoPostingProgressSending?: Required<WindowBridge>['photoPosting'];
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
};
