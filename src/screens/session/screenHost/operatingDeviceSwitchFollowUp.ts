import { OperatingDeviceTakeover } from '#executor/jobs/claimedTasks/operatingDeviceTakeover.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '../executorRequests/sendExecutorRequest.ts';
import { createSellerDeviceStorage } from '../selvioLogin/sellerStorage.ts';
import type { ThisDevice } from './screenHostKind.ts';

export type SwitchingPort = {
  readonly switchPlatformOperatingDevice: (
    thisDevice: ThisDevice,
    shouldTakeOver: boolean,
    screenOperation: ScreenOperationReference,
  ) => Promise<ServerAnswer<unknown>>;
};

export type StartRequestLog = {
  readonly logStartRequestNotAnswered: (errorNumber: string) => void;
};

const CONSOLE_LOG: StartRequestLog = {
  logStartRequestNotAnswered: (errorNumber) =>
    console.error(
      `[operatingDeviceSwitchFollowUp] この PC がメイン PC になったが、実行器に始める頼みを受けてもらえなかった（エラー番号 ${errorNumber}）`,
    ),
};

/**
 * A PC that has become the main one starts its work at once. The screen doesn't wait for that. After a lost
 * answer it may be the main one too, and no other PC would work: the executor asks the server.
 *
 * That another PC has worked meanwhile is noted here: an executor that has just woken up with its PC, or that
 * isn't assembled yet, hasn't heard of it, and would list again what the other one has listed.
 */
export function withOperatingDeviceSwitchFollowUp<Port extends SwitchingPort>(
  port: Port,
  requestSending: ExecutorRequestSending | null,
  log = CONSOLE_LOG,
): Port {
  if (!requestSending) return port;
  const start = async (hasTakenOver: boolean) => {
    if (hasTakenOver) {
      await new OperatingDeviceTakeover(createSellerDeviceStorage()).keepThatAnotherOperates();
    }
    const result = await sendExecutorRequestAndReadResult(requestSending, {
      requestKind: ExecutorRequestKind.START_AS_OPERATING_DEVICE,
    });
    if (!result.isAnswered) log.logStartRequestNotAnswered(result.failureNotice.errorNumber);
  };
  return {
    ...port,
    switchPlatformOperatingDevice: async (
      thisDevice: ThisDevice,
      shouldTakeOver: boolean,
      screenOperation: ScreenOperationReference,
    ) => {
      const answer = await port.switchPlatformOperatingDevice(
        thisDevice,
        shouldTakeOver,
        screenOperation,
      );
      const { DONE, NOT_REACHED } = ServerAnswerKind;
      if (answer.kind === DONE || answer.kind === NOT_REACHED) void start(shouldTakeOver);
      return answer;
    },
  };
}
