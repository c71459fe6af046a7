import { toast } from 'sonner';
import { nonStackingLoginFailureNoticeIdOf } from '#screens/catalogue/platformLogins/platformLoginNotices.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { SelvioListingScreenServer } from '#screens/server/product/listingScreenServer.ts';
import type { ExecutorRequestSending } from '#screens/session/executorRequests/sendExecutorRequest.ts';
import { listenForLoginOperationCompletion } from '#screens/session/platformLogin/loginOperationCompletion.ts';
import { mercariLoginOperationProgressOf } from '#screens/session/platformLogin/mercariLoginOperationProgress.ts';
import { createPlatformLoginPort } from '#screens/session/platformLogin/platformLoginOpening.ts';
import {
  createPlatformLogoutPort,
  createStaleLoginClearingPort,
} from '#screens/session/platformLogout/platformLogout.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { createWindowSelvioServerClient } from '#screens/session/screenHost/windowSelvioServerClient.ts';
import { endSelvioLoginInWindow } from '#screens/session/selvioLoginEnding.ts';
import { type WindowBridge, windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { loggedInPlatformAccountReadingOf } from './loggedInPlatformAccountReading.ts';

/** The ports through which the seller logs in to the marketplaces, and out of them. */
export function marketplaceLoginsOfHost(
  bridge: WindowBridge,
  executorRequestSending: ExecutorRequestSending | null,
): Required<Pick<ScreenHost, 'platformLoginPort' | 'platformLogoutPort'>> {
  return {
    platformLoginPort: createPlatformLoginPort(windowBridge, executorRequestSending, {
      loggedInPlatformAccounts: loggedInPlatformAccountReadingOf(connectListingScreenServer),
      staleLoginClearing: createStaleLoginClearingPort(windowBridge, executorRequestSending),
      loginFailureNotices: { showLoginFailureNotice },
      operationProgress: mercariLoginOperationProgressOf(bridge),
    }),
    platformLogoutPort: createPlatformLogoutPort(windowBridge, executorRequestSending),
  };
}

/** For the life of the window. A second call changes nothing. */
export function listenForMarketplaceLoginEnds(
  executorRequestSending: ExecutorRequestSending | null,
): void {
  const bridge = windowBridge();
  listenForLoginOperationCompletion(
    bridge,
    executorRequestSending,
    mercariLoginOperationProgressOf(bridge),
  );
}

/** Stays until closed: the seller may be at the visible Chrome, away from this window. */
function showLoginFailureNotice(notice: CustomerNotice): void {
  const id = nonStackingLoginFailureNoticeIdOf(notice);
  toast.error(`${notice.text} エラー番号 ${notice.errorNumber}`, {
    duration: Number.POSITIVE_INFINITY,
    ...(id && { id }),
  });
}

/** Loaded when it is needed: the login screen opens without it. */
async function connectListingScreenServer(): Promise<SelvioListingScreenServer | null> {
  const creation = createWindowSelvioServerClient(endSelvioLoginInWindow);
  if (!creation.isCreated) return null;
  const { SelvioListingScreenServer } = await import(
    '#screens/server/product/listingScreenServer.ts'
  );
  return new SelvioListingScreenServer({
    serverClient: creation.serverClient,
    contractMismatches: {
      logContractMismatch: (failure) =>
        console.error('[platformLoginOpening] アカウントの読みの答えが宣言の形でなかった', failure),
    },
  });
}
