import { JobExecutor } from '#executor/jobs/executor/jobExecutor.ts';
import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import {
  isLoggedInToSelvio,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { type ExecutorWindowBridge, windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { ExecutorAbsence, ExecutorRequestAnswering } from './answering/executorRequestAnswering.ts';
import { executorRequestFailureCountingOf } from './answering/executorRequestFailureCounting.ts';
import { assembleExecutor } from './executorPortsAssembly.ts';
import { createExecutorWindowParts } from './executorWindowParts.ts';
import { executorWindowPortsOf, windowDelayTimer } from './executorWindowPorts.ts';
import { ExecutorWindowStart } from './executorWindowStart.ts';

type AssembledExecutor = {
  readonly executor: JobExecutor;
  readonly appMetricsSending: JobExecutorPorts['appMetricsSending'];
};

/** The hidden window that does the marketplace work. */
export async function startExecutorWindow(): Promise<void> {
  const bridge = windowBridge();
  const { deviceId, executorWindow } = bridge;
  if (!executorWindow) {
    console.error(
      '[executor] 止める頼みの口が主のプロセスから渡っていないので、実行器を始めない（窓の橋が、実行器の窓の口を作らなかった）',
    );
    return;
  }
  let availability: ExecutorAbsence | AssembledExecutor = ExecutorAbsence.NOT_ASSEMBLED_YET;
  const windowPorts = executorWindowPortsOf(bridge, executorWindow);
  const windowStart: ExecutorWindowStart = new ExecutorWindowStart({
    ...windowPorts,
    stopRequests: executorWindow,
    receiversPlacement: executorWindow,
    executorRequests: requestAnsweringOf(
      executorWindow,
      () => availability,
      () => windowStart.untilAttemptEnds(),
    ),
    startLogs: START_LOGS,
  });
  if (!deviceId) {
    availability = ExecutorAbsence.NOT_STARTED_IN_WINDOW;
    console.error(
      '[executor] 端末の ID が主のプロセスから渡っていない（N01 とやることの取りで同じ ID を送れない）ので、実行器を始めない',
    );
    windowStart.stayWithoutExecutor();
    return;
  }
  const creation = createExecutorWindowParts(bridge, executorWindow);
  if (!creation.isCreated) {
    availability = ExecutorAbsence.NOT_STARTED_IN_WINDOW;
    console.error(
      `[executor] Selvio のサーバの接続先が決まっていない（${creation.reason}・エラー番号 ${creation.errorNumber}。SELVIO_API_BASE_URL に終着点のサーバの URL を付けて起動する）ので、実行器を始めない`,
    );
    windowStart.stayWithoutExecutor();
    return;
  }
  // The main window stores the access token when the seller logs in.
  addEventListener('storage', ({ key, newValue }) => {
    if (key === SelvioTokenStorageName.ACCESS && newValue) windowStart.tryAtOnce();
  });
  await windowStart.start<AssembledExecutor>(
    async () => {
      // A logout that the end of the PC has cut off leaves an access token, which may still be valid.
      if (!isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH))) return null;
      const assembled = await assembleExecutor(deviceId, creation.parts);
      if (!assembled) return null;
      const ports = { ...assembled.ports, ...windowPorts };
      const executor = new JobExecutor(ports, assembled.settings);
      return { executor, appMetricsSending: ports.appMetricsSending };
    },
    (assembled) => {
      availability = assembled;
    },
  );
}

function requestAnsweringOf(
  executorWindow: ExecutorWindowBridge,
  readAvailability: () => ExecutorAbsence | AssembledExecutor,
  untilAttemptEnds: () => Promise<void>,
): ExecutorRequestAnswering {
  return new ExecutorRequestAnswering({
    untilAttemptEnds,
    delayTimer: windowDelayTimer,
    readExecutor: () => {
      const availability = readAvailability();
      return typeof availability === 'string' ? availability : availability.executor;
    },
    requestReceiving: executorWindow,
    requestFailureCounting: executorRequestFailureCountingOf(() => {
      const availability = readAvailability();
      return typeof availability === 'string' ? null : availability.appMetricsSending;
    }),
    requestLogs: {
      logExecutorRequestFailure: (failure) =>
        console.error('[executor] 画面の頼みに答える途中で思いがけない失敗', failure),
      logExecutorStartOutcome: (outcome) =>
        console.info(
          `[executor] 画面でこの PC がメイン PC になったので実行器を始めた結果: ${outcome}`,
        ),
    },
  });
}

const START_LOGS: ConstructorParameters<typeof ExecutorWindowStart>[0]['startLogs'] = {
  logExecutorNotAssembled: () =>
    console.warn(
      '[executor] 実行器の設定（一覧の宣言・ログインの宣言）をサーバから読めなかったので、30 秒後に組み直す',
    ),
  logAssemblyFailure: (failure) =>
    console.error(
      '[executor] 実行器を組む途中で思いがけない失敗があったので、30 秒後に組み直す',
      failure,
    ),
  logExecutorStarted: (outcome) => console.info(`[executor] 実行器を始めた結果: ${outcome}`),
  logStopFailure: (failure) => console.error('[executor] 止める頼みの途中で失敗した', failure),
  logReceiversPlacementNotReported: (failure) =>
    console.error(
      '[executor] 受け口を置いたと主のプロセスに知らせられなかった（「終了する」から主のプロセスが 120 秒待ち、取り込み画面の頼みは 30 秒待ってから「答えなかった」になる）',
      failure,
    ),
};
