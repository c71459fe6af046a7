import * as z from 'zod/mini';
import type {
  RequestedConfirmation,
  RequestedCountConfirmation,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

export enum ServerAnswerKind {
  DONE = 'DONE',
  /** The seller's data does not allow it. */
  REFUSED = 'REFUSED',
  ABSENT = 'ABSENT',
  MALFORMED = 'MALFORMED',
  NOT_AUTHENTICATED = 'NOT_AUTHENTICATED',
  SELLER_NOT_REGISTERED = 'SELLER_NOT_REGISTERED',
  /** Also an answer whose body breaks the contract between screen and server. */
  SERVER_MISTAKE = 'SERVER_MISTAKE',
  NOT_REACHED = 'NOT_REACHED',
  REQUEST_TOO_LARGE = 'REQUEST_TOO_LARGE',
  TOO_MANY_REQUESTS = 'TOO_MANY_REQUESTS',
}

/** What a screen's call to the server came to. */
export type ServerAnswer<DoneBody = unknown, RefusalDetails = unknown> =
  | { readonly kind: ServerAnswerKind.DONE; readonly doneBody: DoneBody }
  | FailedServerAnswer<RefusalDetails>;

export type FailedServerAnswer<RefusalDetails = unknown> =
  | RefusedServerAnswer<RefusalDetails>
  | (AnsweredOperation & {
      readonly kind: ServerAnswerKind.MALFORMED;
      readonly errorNumber: string;
      readonly malformedParameters: readonly string[];
    })
  | (AnsweredOperation & {
      readonly kind:
        | ServerAnswerKind.ABSENT
        | ServerAnswerKind.NOT_AUTHENTICATED
        | ServerAnswerKind.SELLER_NOT_REGISTERED
        | ServerAnswerKind.SERVER_MISTAKE;
      readonly errorNumber: string;
    })
  | {
      readonly kind:
        | ServerAnswerKind.NOT_REACHED
        | ServerAnswerKind.REQUEST_TOO_LARGE
        | ServerAnswerKind.TOO_MANY_REQUESTS;
    };

/** `RefusalDetails` is what a port reads from the refusals of its own call. */
export type RefusedServerAnswer<RefusalDetails = unknown> = AnsweredOperation & {
  readonly kind: ServerAnswerKind.REFUSED;
  readonly refusalReason: string;
  readonly errorNumber: string;
  readonly requestedConfirmation?: RequestedConfirmation;
  /** Null when the reason asks for no count. */
  readonly requestedCountConfirmation?: RequestedCountConfirmation | null;
  readonly finalPricesOutsideRange?: readonly FinalPriceOutsideRange[];
  readonly addedVariationFinalPricesOutsideRange?: readonly RecordOf<
    typeof addedVariationFinalPriceOutsideRange
  >[];
} & RefusalDetails;

/** In yen. The side on which the price lies outside is the one that is not 0. */
const PRICE_OUTSIDE_RANGE = {
  platformCode: z.string(),
  finalPrice: z.int(),
  shortageYen: z.int(),
  excessYen: z.int(),
};
export const finalPriceOutsideRange = record({ ...PRICE_OUTSIDE_RANGE, listingSwitchId: z.int() });
export const addedVariationFinalPriceOutsideRange = record({
  ...PRICE_OUTSIDE_RANGE,
  listingSettingId: z.int(),
});
export type FinalPriceOutsideRange = RecordOf<typeof finalPriceOutsideRange>;

/** Which call an answer belongs to, as far as the call named it. */
type AnsweredOperation = {
  readonly operationId?: string;
  readonly screenOperation?: ScreenOperationReference;
};

export function answeredOperationOf({
  operationId,
  screenOperation,
}: {
  readonly operationId?: string | undefined;
  readonly screenOperation?: ScreenOperationReference | undefined;
}): AnsweredOperation {
  return {
    ...(operationId !== undefined && { operationId }),
    ...(screenOperation !== undefined && { screenOperation }),
  };
}

/** The server may have taken the request all the same. It then refuses its repetition. */
export function isEndOpen({ kind }: ServerAnswer): boolean {
  return kind === ServerAnswerKind.NOT_REACHED || kind === ServerAnswerKind.SERVER_MISTAKE;
}

export function requestedConfirmationOfAnswer(answer: ServerAnswer): RequestedConfirmation | null {
  return answer.kind === ServerAnswerKind.REFUSED ? (answer.requestedConfirmation ?? null) : null;
}

export function requestedCountConfirmationOfAnswer(
  answer: ServerAnswer,
): RequestedCountConfirmation | null {
  return answer.kind === ServerAnswerKind.REFUSED
    ? (answer.requestedCountConfirmation ?? null)
    : null;
}
