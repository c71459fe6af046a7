import {
  ExecutorAbsence,
  ExecutorRequestAnswering,
} from '#executor/assembly/answering/executorRequestAnswering.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { ExecutorWindowStart } from './executorWindowStart.ts';

/** The hidden window that does the marketplace work. It holds no executor yet and says so. */
export function startExecutorWindow(): void {
  const { deviceId, executorWindow } = windowBridge();
  if (!executorWindow) {
    console.error(
      '[executor] 止める頼みの口が主のプロセスから渡っていないので、実行器を始めない（窓の橋が、実行器の窓の口を作らなかった）',
    );
    return;
  }
  if (!deviceId) {
    console.error(
      '[executor] 端末の ID が主のプロセスから渡っていない（N01 とやることの取りで同じ ID を送れない）ので、実行器を始めない',
    );
  }
  new ExecutorWindowStart({
    stopRequests: executorWindow,
    receiversPlacement: executorWindow,
    executorRequests: new ExecutorRequestAnswering({
      readExecutor: () => ExecutorAbsence.NOT_STARTED_IN_WINDOW,
      requestReceiving: executorWindow,
      requestLogs: {
        logExecutorRequestFailure: (failure) =>
          console.error('[executor] 画面の頼みに答える途中で思いがけない失敗', failure),
      },
    }),
    startLogs: {
      logStopFailure: (failure) => console.error('[executor] 止める頼みの途中で失敗した', failure),
      logReceiversPlacementNotReported: (failure) =>
        console.error(
          '[executor] 受け口を置いたと主のプロセスに知らせられなかった（「終了する」から主のプロセスが 120 秒待ち、取り込み画面の頼みは 30 秒待ってから「答えなかった」になる）',
          failure,
        ),
    },
  }).stayWithoutExecutor();
}
