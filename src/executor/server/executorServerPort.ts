import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import {
  postToServer,
  readServerAnswer,
  type ServerAnswer,
  type ServerAnswerKind,
  shouldResendLater,
} from '#shared/serverClient/serverAnswer.ts';
import { ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import type { Read } from '#shared/serverClient/serverRecords.ts';
import { notAcceptedErrorOf } from './executorServerAnswers.ts';

export type ExecutorServerPortParts = {
  readonly serverClient: Pick<SelvioServerClient, 'send'>;
};

type DoneAnswer = Extract<ServerAnswer, { readonly kind: ServerAnswerKind.DONE }>;

/** One call is one request. Nothing is sent twice here, unless a port says so. */
export abstract class ExecutorServerPort {
  readonly #serverClient: ExecutorServerPortParts['serverClient'];

  constructor({ serverClient }: ExecutorServerPortParts) {
    this.#serverClient = serverClient;
  }

  protected async get(apiPath: string): Promise<ServerAnswer> {
    return readServerAnswer(await this.#serverClient.send('GET', apiPath, null));
  }

  protected post(apiPath: string, body: object | null): Promise<ServerAnswer> {
    return postToServer(this.#serverClient, apiPath, body);
  }
}

export function readDoneBody<Value>(
  operationId: string,
  { answerBody, httpStatus }: DoneAnswer,
  description: Read<Value>,
): Value {
  return new ServerBodyReading(operationId, httpStatus).read(description, answerBody);
}

/** For answers that are left after those with a meaning: throws where sending again is useless. */
export function checkNotDelivered(operationId: string, answer: ServerAnswer): void {
  if (!shouldResendLater(answer)) throw notAcceptedErrorOf(operationId, answer);
}
