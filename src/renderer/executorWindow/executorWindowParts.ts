import {
  decideExecutorIntervalShortening,
  EXECUTOR_INTERVAL_SHORTENING_STORAGE_NAME,
  type IntervalShortening,
} from '#executor/jobs/intervalJobs/intervalShortening.ts';
import { PcClock } from '#executor/jobs/shared/pcClock.ts';
import { MainProcessMercariPageReadiness } from '#executor/platformSessions/mercariPage/mercariPageReadiness.ts';
import {
  DEFAULT_UNIT_REST_MILLISECONDS,
  SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
  shortenedPacingSettings,
  UNIT_REST_MILLISECONDS_BY_PLATFORM_CODE,
} from '#executor/platformSessions/pacing/pacingSettings.ts';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { createWindowSelvioServerClient } from '#screens/session/screenHost/windowSelvioServerClient.ts';
import { createSellerDeviceStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import { fetchMaster } from '#screens/session/selvioSession/serverMasters.ts';
import type { ServerBaseUrlUndecidedReason } from '#shared/serverClient/serverBaseUrl.ts';
import type { ExecutorWindowBridge, WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import type { ExecutorAssemblyParts } from './executorPortsAssembly.ts';
import { windowJobFailures } from './executorWindowPorts.ts';
import {
  RereadingShippingClassMasterSource,
  readRakumaListingMaster,
} from './marketplaceMasters.ts';

type WindowPartsCreation =
  | { readonly isCreated: true; readonly parts: ExecutorAssemblyParts }
  | {
      readonly isCreated: false;
      readonly reason: ServerBaseUrlUndecidedReason;
      readonly errorNumber: string;
    };

const clock = new PcClock({ clock: Date.now, uptime: () => performance.now() });
const wait = {
  waitMilliseconds: (milliseconds: number) =>
    new Promise<void>((resolve) => setTimeout(resolve, milliseconds)),
};

/** What lives as long as the window, however often the executor has to be assembled. */
export function createExecutorWindowParts(
  bridge: WindowBridge,
  executorWindow: ExecutorWindowBridge,
): WindowPartsCreation {
  const creation = createWindowSelvioServerClient();
  if (!creation.isCreated) return creation;
  const intervalShortening = readIntervalShortening();
  const masterReadingPorts = { fetchMaster, jobFailures: windowJobFailures };
  return {
    isCreated: true,
    parts: {
      serverClient: creation.serverClient,
      bridge,
      executorWindow,
      clock,
      wait,
      intervalShortening,
      deviceStorage: createSellerDeviceStorage(),
      requestPacing: requestPacingOf(intervalShortening),
      shippingClassMaster: new RereadingShippingClassMasterSource(masterReadingPorts),
      readRakumaListingMaster: () => readRakumaListingMaster(masterReadingPorts),
      sessionPorts: {
        clock,
        wait,
        mercariBrowser: bridge,
        platformSessionBridge: bridge,
        mercariPageReadiness: new MainProcessMercariPageReadiness({
          browser: bridge,
          refusalLog: { logPageRefusal: ({ message }) => console.warn(`[executor] ${message}`) },
        }),
        proofClock: { now: () => clock.serverNow() },
        proofIds: { newProofId: () => crypto.randomUUID() },
        newBoundary: () => `----SelvioBoundary${crypto.randomUUID().replaceAll('-', '')}`,
      },
    },
  };
}

function requestPacingOf(intervalShortening: IntervalShortening): PlatformRequestPacing {
  const logSendingHeld = (platformCode: string, holdMilliseconds: number) =>
    console.warn(
      `[executor] ${platformCode} が呼び出しの上限（HTTP 429）を返したので、${holdMilliseconds} ミリ秒このフリマへの送信を止める（E-PLATFORM-040・止めている間の要求は E-PLATFORM-041）`,
    );
  return new PlatformRequestPacing(
    { clock, wait, holdLog: { logSendingHeld } },
    shortenedPacingSettings(
      {
        defaultUnitRestMilliseconds: DEFAULT_UNIT_REST_MILLISECONDS,
        unitRestMillisecondsByPlatformCode: UNIT_REST_MILLISECONDS_BY_PLATFORM_CODE,
        sendingHoldMillisecondsAfterRateLimits: SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
      },
      intervalShortening,
    ),
  );
}

function readIntervalShortening(): IntervalShortening {
  const storageName = EXECUTOR_INTERVAL_SHORTENING_STORAGE_NAME;
  const storedText = localStorage.getItem(storageName);
  const shortening = decideExecutorIntervalShortening(import.meta.env.MODE, storedText);
  if (shortening.divisor !== 1) {
    console.warn(
      `[executor] 試しのために周期を ${shortening.divisor} 分の 1 に縮めている（${storageName}）`,
    );
  }
  return shortening;
}
