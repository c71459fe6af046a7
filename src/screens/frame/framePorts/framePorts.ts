import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import {
  isPortsNotCreated,
  platformMessagesScreenPortsOf,
} from '#screens/messages/createPlatformMessagesScreenPorts.ts';
import type { PlatformDeclarationsPort } from '#screens/navigation/declaredPlatformNames.tsx';
import { SelvioFrameBandsServer } from '#screens/server/frame/frameBandsServer.ts';
import { SelvioPlatformChangeBandServer } from '#screens/server/frame/platformChangeBandServer.ts';
import { SelvioCategoryAttributeMasterServer } from '#screens/server/listingFields/categoryAttributeServers.ts';
import { SelvioNotificationScreenServer } from '#screens/server/notifications/notificationScreenServer.ts';
import { SelvioProductDetailScreenServer } from '#screens/server/product/productDetailScreenServer.ts';
import { SelvioProductListServer } from '#screens/server/productList/productListServer.ts';
import { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import { withOperatingDeviceSwitchFollowUp } from '#screens/session/screenHost/operatingDeviceSwitchFollowUp.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import type { FrameBandsPorts } from '../bands/useFrameBands.ts';
import { createFirstUseGuidanceClosing } from '../firstUse/firstUseGuidanceClosing.ts';
import type { FirstUseGuidancePorts } from '../firstUse/firstUseGuidancePorts.ts';
import type { NotificationCountPorts } from '../notices/frameCountReading.ts';
import type { PlatformChangeBandPorts } from '../notices/PlatformChangeBand.tsx';
import type { PlatformMessagesCountPorts } from '../notices/usePlatformMessagesCount.ts';
import type { UnaddedAccountNoticePorts } from '../platformAccounts/UnaddedAccountNoticeWindow.tsx';
import type { PlatformAccountMarksPorts } from '../platformAccounts/usePlatformAccountMarks.ts';
import { connectFramePorts } from './connectFramePorts.ts';

// The frame shows nothing of a part whose ports are null.

export function createFrameBandsPorts(host: ScreenHost): FrameBandsPorts | null {
  return connectFramePorts(host, '枠の帯の読みの答え', (connection) => {
    const { thisDevice } = connection;
    const switching = withOperatingDeviceSwitchFollowUp(
      new SelvioSettingsScreenServer(connection),
      host.executorRequestSending,
    );
    return {
      serverPort: new SelvioFrameBandsServer(connection),
      thisDeviceId: thisDevice?.deviceId ?? null,
      makeThisMainPc:
        thisDevice &&
        (() =>
          switching.switchPlatformOperatingDevice(
            thisDevice,
            true,
            ScreenOperation.SWITCH_TO_THIS_DEVICE,
          )),
      clock: SYSTEM_CLOCK,
      persistentJobFailures: host.persistentJobFailures,
      mercariProfileRecreations: host.mercariProfileRecreations,
    };
  });
}

export function createNotificationCountPorts(host: ScreenHost): NotificationCountPorts | null {
  return connectFramePorts(host, '枠の数の読みの答え', (connection) => ({
    serverPort: new SelvioNotificationScreenServer(connection),
    rereadTriggers: host.screenRereadTriggers,
  }));
}

export function createPlatformAccountMarksPorts(
  host: ScreenHost,
): PlatformAccountMarksPorts | null {
  return connectFramePorts(host, '上の帯のアカウントの印の読みの答え', (connection) => ({
    settingsPort: new SelvioSettingsScreenServer(connection),
    productListPort: new SelvioProductListServer(connection),
    loggedInAccountPort: host.loginReportedAccountQuestions,
    thisDevice: connection.thisDevice,
  }));
}

/** Null where the marketplaces' messages can't be read. */
export function createPlatformMessagesCountPorts(
  host: ScreenHost,
): PlatformMessagesCountPorts | null {
  const ports = platformMessagesScreenPortsOf(host);
  if (isPortsNotCreated(ports)) return null;
  const { clock, inboxReading, loggedInAccountPort, readMarks } = ports;
  return { inboxReading, readMarksPort: readMarks, clock, loggedInAccountPort };
}

/** Without an executor nobody reports a login, and there is no account to add. */
export function createUnaddedAccountNoticePorts(
  host: ScreenHost,
): UnaddedAccountNoticePorts | null {
  const { loginReportedAccountQuestions: loggedInAccountPort } = host;
  if (loggedInAccountPort === NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS) return null;
  return connectFramePorts(host, '未追加のアカウントの知らせの窓の読みの答え', (connection) => ({
    settingsPort: new SelvioSettingsScreenServer(connection),
    loggedInAccountPort,
  }));
}

export type PhoneOpeningQrPort = Pick<
  SelvioProductDetailScreenServer,
  'issueMobileProductCreationQr'
>;

export function createPhoneOpeningQrPort(host: ScreenHost): PhoneOpeningQrPort | null {
  return connectFramePorts(
    host,
    'スマホで開く QR の答え',
    (connection) => new SelvioProductDetailScreenServer(connection),
  );
}

export function createPlatformDeclarationsPort(host: ScreenHost): PlatformDeclarationsPort | null {
  return connectFramePorts(
    host,
    'フリマの宣言の答え',
    ({ serverClient }) => new SelvioCategoryAttributeMasterServer(serverClient),
  );
}

export function createFirstUseGuidancePorts(host: ScreenHost): FirstUseGuidancePorts | null {
  return connectFramePorts(host, '初期設定の窓の読みの答え', (connection) => ({
    serverPort: new SelvioSettingsScreenServer(connection),
    platformDeclarationsPort: new SelvioCategoryAttributeMasterServer(connection.serverClient),
    platformLoginPort: host.platformLoginPort,
    platformLogoutPort: host.platformLogoutPort,
    loggedInAccountPort: host.loginReportedAccountQuestions,
    closing: createFirstUseGuidanceClosing(localStorage),
  }));
}

export function createPlatformChangeBandPorts(host: ScreenHost): PlatformChangeBandPorts | null {
  return connectFramePorts(host, 'フリマ側の変更の帯の読みの答え', (connection) => ({
    serverPort: new SelvioPlatformChangeBandServer(connection),
  }));
}
