import type { SelvioServerClient, ServerExchange } from './selvioServerClient.ts';
import { isBodyObject } from './serverBodyReading.ts';

export enum ServerAnswerKind {
  DONE = 'DONE',
  /** The server had nothing left to do for this. */
  SKIPPED = 'SKIPPED',
  REFUSED = 'REFUSED',
  NOT_ACCEPTED = 'NOT_ACCEPTED',
  NOT_REACHED = 'NOT_REACHED',
}

export type ServerAnswer =
  | {
      readonly kind: ServerAnswerKind.DONE;
      readonly httpStatus: number;
      readonly answerBody: unknown;
    }
  | { readonly kind: ServerAnswerKind.SKIPPED }
  | {
      readonly kind: ServerAnswerKind.REFUSED;
      readonly httpStatus: number;
      readonly refusalReason: string;
      readonly errorNumber: string;
    }
  | {
      readonly kind: ServerAnswerKind.NOT_ACCEPTED;
      readonly httpStatus: number;
      readonly errorNumber: string | null;
    }
  | { readonly kind: ServerAnswerKind.NOT_REACHED };

export function readServerAnswer(exchange: ServerExchange): ServerAnswer {
  if (!exchange.isReached) return { kind: ServerAnswerKind.NOT_REACHED };
  const { answerBody, httpStatus } = exchange;
  if (httpStatus >= 200 && httpStatus < 300) {
    return { kind: ServerAnswerKind.DONE, httpStatus, answerBody };
  }
  const body = isBodyObject(answerBody) ? answerBody : {};
  const errorNumber = typeof body.error_number === 'string' ? body.error_number : null;
  if (httpStatus === 409 && body.answer === 'SKIPPED') return { kind: ServerAnswerKind.SKIPPED };
  if (
    httpStatus >= 400 &&
    httpStatus < 500 &&
    body.answer === 'REFUSED' &&
    typeof body.refusal_reason === 'string' &&
    errorNumber !== null
  ) {
    return {
      kind: ServerAnswerKind.REFUSED,
      httpStatus,
      refusalReason: body.refusal_reason,
      errorNumber,
    };
  }
  return { kind: ServerAnswerKind.NOT_ACCEPTED, httpStatus, errorNumber };
}

/** Whether the same request may be accepted later, without a change. */
export function shouldResendLater(answer: ServerAnswer): boolean {
  switch (answer.kind) {
    case ServerAnswerKind.NOT_REACHED:
      return true;
    case ServerAnswerKind.NOT_ACCEPTED:
      return [401, 426, 429].includes(answer.httpStatus) || answer.httpStatus >= 500;
    case ServerAnswerKind.DONE:
    case ServerAnswerKind.SKIPPED:
    case ServerAnswerKind.REFUSED:
      return false;
  }
}

export async function postToServer(
  serverClient: Pick<SelvioServerClient, 'send'>,
  apiPath: string,
  body: unknown,
): Promise<ServerAnswer> {
  return readServerAnswer(await serverClient.send('POST', apiPath, body));
}
