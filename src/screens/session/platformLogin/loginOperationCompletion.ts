import { receivedLoginReportForScreenOf } from '#executor/jobs/login/loginReportsForScreen.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { errorMessage } from '#shared/errors/failureTexts.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '../executorRequests/sendExecutorRequest.ts';
import {
  opensLoginInVisibleChrome,
  platformCodeOfPlatformKey,
  platformCodesOfSameLogin,
} from './listingPlatformCodes.ts';
import type { MercariLoginOperationProgress } from './mercariLoginOperationProgress.ts';
import { isVisibleChromeRunningIn } from './mercariLoginWatchPolicy.ts';

const listenedBridges = new WeakSet<WindowBridge>();

/**
 * For the life of the window: tells the executor of logins that end without a press, so that it looks
 * for the account at once.
 */
export function listenForLoginOperationCompletion(
  bridge: WindowBridge,
  executorRequestSending: ExecutorRequestSending | null,
  progress: Pick<MercariLoginOperationProgress, 'isMercariLoginOperationInProgress'>,
): void {
  if (listenedBridges.has(bridge)) return;
  listenedBridges.add(bridge);
  bridge.onPlatformSessionLoginClosed?.(({ platformKey }) => {
    const platformCode = platformCodeOfPlatformKey(platformKey);
    if (platformCode) {
      for (const loggedInCode of platformCodesOfSameLogin(platformCode)) {
        settleLogging(reportLoginOperationCompleted(executorRequestSending, loggedInCode));
      }
      return;
    }
    console.error(
      `[loginOperationCompletion] 知らない名前 ${platformKey} のログインの窓を閉じた（5 つのフリマの主のプロセスの名前のどれでもない）`,
    );
  });
  bridge.loginReportsForScreen?.onLoginReportForScreen((received) => {
    const report = receivedLoginReportForScreenOf(received);
    // While Mercari's login is being watched, the watch hides the Chrome.
    if (
      report &&
      opensLoginInVisibleChrome(report.platformCode) &&
      !progress.isMercariLoginOperationInProgress()
    ) {
      settleLogging(hideChromeAfterLogin(bridge, executorRequestSending, report.platformCode));
    }
  });
}

/** Never fails. */
export async function reportLoginOperationCompleted(
  executorRequestSending: ExecutorRequestSending | null,
  platformCode: string,
): Promise<void> {
  if (!executorRequestSending) return;
  const result = await sendExecutorRequestAndReadResult(executorRequestSending, {
    requestKind: ExecutorRequestKind.REPORT_LOGIN_OPERATION_COMPLETED,
    platformCode,
  });
  if (result.isAnswered) return;
  console.error(
    `[loginOperationCompletion] ${platformCode} のログインの操作を終えたと実行器に知らせられなかった（エラー番号 ${result.failureNotice.errorNumber}）`,
  );
}

async function hideChromeAfterLogin(
  { mercariChromeEnsureHeadless, mercariChromeIsHeadless }: WindowBridge,
  executorRequestSending: ExecutorRequestSending | null,
  platformCode: string,
): Promise<void> {
  if (!mercariChromeEnsureHeadless || !mercariChromeIsHeadless) return;
  try {
    if (!isVisibleChromeRunningIn(await mercariChromeIsHeadless())) return;
  } catch (failure) {
    console.error(
      '[loginOperationCompletion] メルカリの Chrome が見える窓かを聞けなかった（見えない Chrome に戻さない。次のログインの確かめでまた聞く）',
      failure,
    );
    return;
  }
  const answer = await mercariChromeEnsureHeadless().catch((failure: unknown) => ({
    ok: false as const,
    error: errorMessage(failure),
  }));
  if (!answer.ok) {
    console.error(
      `[loginOperationCompletion] メルカリのログインの後に見えない Chrome に戻せなかった（${answer.error || '訳なし'}。次のログインの確かめでまた戻しに行く）`,
    );
  } else if (answer.restarted) {
    await reportLoginOperationCompleted(executorRequestSending, platformCode);
  }
}

function settleLogging(work: Promise<void>): void {
  work.catch((failure: unknown) => {
    console.error(
      '[loginOperationCompletion] ログインの操作を終えた知らせの途中で思いがけず失敗した',
      failure,
    );
  });
}
