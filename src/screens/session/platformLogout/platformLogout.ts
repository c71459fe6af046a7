import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  PlatformLogoutKind,
  type PlatformLogoutPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { getPlatform, type PlatformKey } from '#screens/kit/platforms/registry.ts';
import { errorMessage } from '#shared/errors/failureTexts.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '../executorRequests/sendExecutorRequest.ts';
import { platformKeyOfPlatformCode } from '../platformLogin/listingPlatformCodes.ts';
import { reportError } from '../reportError.ts';
import { platformCodesLoggedOutTogether } from './platformsLoggedOutTogether.ts';
import { SessionClearingKind, sessionClearingOf } from './sessionClearing.ts';

type PlatformLogoutOutcome = Awaited<ReturnType<PlatformLogoutPort['logOutOfPlatform']>>;

const LOGGED_OUT: PlatformLogoutOutcome = { kind: PlatformLogoutKind.LOGGED_OUT };
const BRIDGE_ABSENT: PlatformLogoutOutcome = { kind: PlatformLogoutKind.BRIDGE_ABSENT };
const NOT_CLEARED: PlatformLogoutOutcome = {
  kind: PlatformLogoutKind.CLEARING_FAILED,
  failureGuide: null,
};

/** Deletes a marketplace's login on this PC, and tells the executor. */
export function createPlatformLogoutPort(
  readBridge: () => WindowBridge,
  executorRequestSending: ExecutorRequestSending | null,
): PlatformLogoutPort {
  return {
    logOutOfPlatform: (platformCode, isSellerLeaving = false) =>
      // When the seller leaves, the executor has stopped already, and is told nothing.
      logOutTellingExecutor(isSellerLeaving ? null : executorRequestSending, platformCode, () =>
        clearLogin(readBridge(), platformCode, isSellerLeaving),
      ),
    platformCodesLoggedOutTogether,
  };
}

/** For a login that is in the way of a new one. Only Mercari's, in the Chrome, can be. */
export function createStaleLoginClearingPort(
  readBridge: () => WindowBridge,
  executorRequestSending: ExecutorRequestSending | null,
): { readonly clearStaleLogin: PlatformLogoutPort['logOutOfPlatform'] } {
  return {
    clearStaleLogin: async (platformCode) => {
      const platformKey = platformKeyOfPlatformCode(platformCode);
      const clearing = platformKey && sessionClearingOf(getPlatform(platformKey));
      if (clearing?.kind !== SessionClearingKind.CHROME_PROFILE || !platformKey) {
        console.error(
          `[platformLogout] clearStaleLogin: ${platformCode} は Chrome のプロファイルで消すフリマではない（古いログインの情報を自動で消すのはメルカリだけ）`,
        );
        return NOT_CLEARED;
      }
      return logOutTellingExecutor(executorRequestSending, platformCode, () =>
        deleteChromeProfile(readBridge(), platformKey, []),
      );
    },
  };
}

/** Reports the logout as done once the login is gone: before, the executor would find it again. */
async function logOutTellingExecutor(
  executorRequestSending: ExecutorRequestSending | null,
  platformCode: string,
  clear: () => Promise<PlatformLogoutOutcome>,
): Promise<PlatformLogoutOutcome> {
  await tellExecutor(
    executorRequestSending,
    ExecutorRequestKind.REPORT_LOGOUT_STARTED,
    platformCode,
    (errorNumber) =>
      `のログアウトを始めると実行器に知らせられなかった（エラー番号 ${errorNumber}。消しに進む）`,
  );
  const outcome = await clear();
  if (outcome.kind !== PlatformLogoutKind.LOGGED_OUT) return outcome;
  for (const code of [platformCode, ...platformCodesLoggedOutTogether(platformCode)]) {
    await tellExecutor(
      executorRequestSending,
      ExecutorRequestKind.REPORT_LOGOUT_FROM_PLATFORM,
      code,
      (errorNumber) =>
        `からログアウトしたと実行器に知らせられなかった（エラー番号 ${errorNumber}。次のログインの確かめで未ログインになる）`,
    );
  }
  return outcome;
}

async function tellExecutor(
  executorRequestSending: ExecutorRequestSending | null,
  requestKind:
    | ExecutorRequestKind.REPORT_LOGOUT_STARTED
    | ExecutorRequestKind.REPORT_LOGOUT_FROM_PLATFORM,
  platformCode: string,
  notToldTextOf: (errorNumber: string) => string,
): Promise<void> {
  if (!executorRequestSending) return;
  const result = await sendExecutorRequestAndReadResult(executorRequestSending, {
    requestKind,
    platformCode,
  });
  if (result.isAnswered) return;
  const { errorNumber } = result.failureNotice;
  console.error(`[platformLogout] ${platformCode} ${notToldTextOf(errorNumber)}`);
}

async function clearLogin(
  bridge: WindowBridge,
  platformCode: string,
  isSellerLeaving: boolean,
): Promise<PlatformLogoutOutcome> {
  const platformKey = platformKeyOfPlatformCode(platformCode);
  if (!platformKey) {
    console.error(
      `[platformLogout] logOutOfPlatform: 知らないフリマのコード ${platformCode}（ListingPlatformCode の 5 つのどれでもない）`,
    );
    return NOT_CLEARED;
  }
  const clearing = sessionClearingOf(getPlatform(platformKey));
  switch (clearing.kind) {
    case SessionClearingKind.CHROME_PROFILE:
      return deleteChromeProfile(bridge, platformKey, clearing.cookieDomains);
    case SessionClearingKind.COOKIES:
      // Without domains, the host process clears those of all sites.
      return clearCookies(bridge, platformKey, isSellerLeaving ? [] : clearing.cookieDomains);
    case SessionClearingKind.UNDECLARED:
      return reportNotCleared(
        platformKey,
        `registry の ${platformKey} に logoutCookieDomains が無い（領域を渡さずに消すと全部のフリマのログインが消える）`,
      );
  }
}

async function clearCookies(
  { platformSessionClear, platformSessionCloseLogin }: WindowBridge,
  platformKey: PlatformKey,
  cookieDomains: readonly string[],
): Promise<PlatformLogoutOutcome> {
  if (!platformSessionClear) return BRIDGE_ABSENT;
  // The login window closes first, or its page may bring the login back.
  await platformSessionCloseLogin?.({ platformKey }).catch((failure: unknown) => {
    console.warn(
      `[platformLogout] ${platformKey} のログインの窓を閉じられなかった（Cookie を消しに進む）`,
      failure,
    );
  });
  const answer = await platformSessionClear({ platformKey, cookieDomains }).catch(notAnswered);
  return answer.ok ? LOGGED_OUT : reportNotCleared(platformKey, answer.error);
}

async function deleteChromeProfile(
  { mercariChromeDeleteProfile, platformSessionClear }: WindowBridge,
  platformKey: PlatformKey,
  cookieDomains: readonly string[],
): Promise<PlatformLogoutOutcome> {
  if (!mercariChromeDeleteProfile) return BRIDGE_ABSENT;
  const answer = await mercariChromeDeleteProfile().catch(notAnswered);
  if (!answer.ok) return reportNotCleared(platformKey, answer.error, answer.userMessage);
  if (cookieDomains.length === 0) return LOGGED_OUT;
  const clearing = await platformSessionClear?.({ platformKey, cookieDomains }).catch(notAnswered);
  if (clearing?.ok === false) {
    console.error(
      `[platformLogout] ${platformKey} の default session の Cookie を消せなかった（プロファイルは消した）: ${clearing.error || '不明なエラー'}`,
    );
  }
  return LOGGED_OUT;
}

function notAnswered(failure: unknown): {
  readonly ok: false;
  readonly error: string;
  readonly userMessage?: string;
} {
  return { ok: false, error: errorMessage(failure) };
}

function reportNotCleared(
  platformKey: PlatformKey,
  failureText: string,
  failureGuide: string | null = null,
): PlatformLogoutOutcome {
  reportError({
    platformKey,
    op: 'sign_out_from_settings',
    error: failureText || '不明なエラー',
  });
  return { kind: PlatformLogoutKind.CLEARING_FAILED, failureGuide };
}
