import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import { MainProcessPlatformCookieWriting } from '#executor/platformSessions/pages/platformCookieWriting.ts';
import { updateRequirementOf } from '#screens/session/updateRequiredStore.ts';
import type { ExecutorWindowBridge, WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import {
  createScreenRereadTriggerSending,
  type ScreenRereadTriggerPorts,
} from './screenRereadTriggers.ts';

/** The executor's timers, and what it tells the screens, the host process and the log. */
export type ExecutorWindowPorts = Pick<
  JobExecutorPorts,
  | 'bulkOperationProgressReports'
  | 'categoryInferenceMeasurements'
  | 'claimRefusals'
  | 'delayTimer'
  | 'jobFailures'
  | 'loginNotConfirmedLogs'
  | 'loginReportsForScreen'
  | 'operatingDeviceTakeovers'
  | 'planningTimer'
  | 'platformCookieWriting'
  | 'serverReads'
  | 'signalTimer'
  | 'updateRequirement'
>;

const repeatingTimer = {
  repeatEvery: (milliseconds: number, run: () => void) => {
    const timer = setInterval(run, milliseconds);
    return () => clearInterval(timer);
  },
};

export const windowDelayTimer: JobExecutorPorts['delayTimer'] = {
  runAfter: (milliseconds, run) => {
    const timer = setTimeout(run, milliseconds);
    return () => clearTimeout(timer);
  },
};

export const windowJobFailures: JobExecutorPorts['jobFailures'] = {
  reportUnexpectedJobFailure: (failure) => console.error('[executor] 思いがけない失敗', failure),
};

export function screenRereadTriggerPortsOf(
  executorWindow: ExecutorWindowBridge,
): ScreenRereadTriggerPorts {
  return {
    triggerSending: executorWindow,
    sendingLogs: {
      logScreenRereadTriggerNotSent: (triggerKind, failure) =>
        console.warn(
          `[executor] 画面への読み直しのきっかけ（${triggerKind}）を送れなかった`,
          failure,
        ),
    },
  };
}

export function executorWindowPortsOf(
  bridge: WindowBridge,
  executorWindow: ExecutorWindowBridge,
): ExecutorWindowPorts {
  return {
    planningTimer: repeatingTimer,
    signalTimer: repeatingTimer,
    delayTimer: windowDelayTimer,
    updateRequirement: updateRequirementOf(),
    jobFailures: windowJobFailures,
    serverReads: createScreenRereadTriggerSending(screenRereadTriggerPortsOf(executorWindow)),
    claimRefusals: {
      reportTaskClaimRefused: (platformAccountId, jobKind, errorNumber) =>
        console.warn(
          `[executor] サーバがやることを取るのを断った ${platformAccountId} ${jobKind} ${errorNumber}`,
        ),
    },
    loginReportsForScreen: {
      sendLoginReportForScreen: (report) => executorWindow.sendLoginReportForScreen(report),
    },
    operatingDeviceTakeovers: {
      reportOperatingDeviceTakenOver: (deviceName) =>
        console.warn(
          `[executor] 別の PC（${deviceName ?? '名前なし'}）がメイン PC になったので、実行器を止めた（この PC をメイン PC に戻すと始め直す）`,
        ),
    },
    bulkOperationProgressReports: {
      reportBulkOperationInProgress: (isInProgress) => {
        try {
          executorWindow.sendBulkOperationProgress(isInProgress);
        } catch (failure) {
          console.warn('[executor] 一括操作が途中かを主のプロセスへ送れなかった', failure);
        }
      },
    },
    loginNotConfirmedLogs: {
      logLoginNotConfirmed: (line) => console.warn(`[executor] ${line}`),
      logLoginConfirmedAgain: (line) => console.info(`[executor] ${line}`),
    },
    platformCookieWriting: new MainProcessPlatformCookieWriting(bridge, {
      logCookiesNotWritten: (platformCode, failureText) =>
        console.warn(
          `[executor] 延命の後に ${platformCode} の Cookie をディスクに書けなかった: ${failureText}`,
        ),
    }),
    categoryInferenceMeasurements: {
      measureCategoryInferenceOutcome: (outcome) =>
        console.info('[executor] カテゴリ推論の結果', outcome),
      measureCategoryInferenceRegistrationRefused: (refusal) =>
        console.warn('[executor] カテゴリ推論の記録をサーバが断った', refusal),
    },
  };
}
