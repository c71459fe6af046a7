import { type ServerAnswer, ServerAnswerKind, shouldResendLater } from './serverAnswer.ts';
import { isBodyObject } from './serverBodyReading.ts';
import { ServerPortErrorNumber } from './serverPortErrorNumber.ts';

/** The version of the server's interface that this application speaks. */
export const SERVER_CONTRACT_VERSION = '1.0.0';

export enum ServerContractAgreementKind {
  AGREED = 'AGREED',
  /** The address leads to something else, or to a server of another major version. */
  NOT_DECLARED = 'NOT_DECLARED',
  UNCONFIRMED = 'UNCONFIRMED',
}

export type ServerContractAgreement =
  | { readonly kind: ServerContractAgreementKind.AGREED }
  | { readonly kind: ServerContractAgreementKind.NOT_DECLARED; readonly errorNumber: string }
  | { readonly kind: ServerContractAgreementKind.UNCONFIRMED };

export function serverContractAgreementOf(answer: ServerAnswer): ServerContractAgreement {
  if (shouldResendLater(answer)) return { kind: ServerContractAgreementKind.UNCONFIRMED };
  return answer.kind === ServerAnswerKind.DONE &&
    majorNumberOf(declaredVersionOf(answer.answerBody)) === majorNumberOf(SERVER_CONTRACT_VERSION)
    ? { kind: ServerContractAgreementKind.AGREED }
    : {
        kind: ServerContractAgreementKind.NOT_DECLARED,
        errorNumber: ServerPortErrorNumber.SERVER_CONTRACT_NOT_DECLARED.number,
      };
}

function declaredVersionOf(answerBody: unknown): string {
  const version = isBodyObject(answerBody) ? answerBody.contract_version : null;
  return typeof version === 'string' ? version : '';
}

function majorNumberOf(version: string): string | undefined {
  return /^(\d+)(?:\.|$)/.exec(version)?.[1];
}
