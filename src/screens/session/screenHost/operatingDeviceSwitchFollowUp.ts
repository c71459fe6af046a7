import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '../executorRequests/sendExecutorRequest.ts';

type SwitchingPort = {
  // The port decides what it is asked with.
  // biome-ignore lint/suspicious/noExplicitAny: `never` would lose the types of the port's own operation
  readonly switchPlatformOperatingDevice: (...asked: any[]) => Promise<ServerAnswer<unknown>>;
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
 */
export function withOperatingDeviceSwitchFollowUp<Port extends SwitchingPort>(
  port: Port,
  requestSending: ExecutorRequestSending | null,
  log = CONSOLE_LOG,
): Port {
  if (!requestSending) return port;
  const start = async () => {
    const result = await sendExecutorRequestAndReadResult(requestSending, {
      requestKind: ExecutorRequestKind.START_AS_OPERATING_DEVICE,
    });
    if (!result.isAnswered) log.logStartRequestNotAnswered(result.failureNotice.errorNumber);
  };
  return {
    ...port,
    switchPlatformOperatingDevice: async (...asked: unknown[]) => {
      const answer = await port.switchPlatformOperatingDevice(...asked);
      const { DONE, NOT_REACHED } = ServerAnswerKind;
      if (answer.kind === DONE || answer.kind === NOT_REACHED) void start();
      return answer;
    },
  };
}
