import * as z from 'zod/mini';
import {
  codeClearingPage,
  endingPage,
  type RequestedConfirmation,
  RequestedConfirmationKind,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  addedVariationFinalPriceOutsideRange,
  answeredOperationOf,
  finalPriceOutsideRange,
  type RefusedServerAnswer,
  type ServerAnswer as ScreenAnswer,
  ServerAnswerKind as ScreenAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ServerExchange } from '#shared/serverClient/selvioServerClient.ts';
import {
  readServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#shared/serverClient/serverAnswer.ts';
import {
  type BodyObject,
  isBodyObject,
  ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { anyObject, listOf, type Read } from '#shared/serverClient/serverRecords.ts';

/** Whose final prices a refusal names as outside the marketplace's range. */
export enum PriceRangeTarget {
  LISTING_SWITCH = 'LISTING_SWITCH',
  LISTING_SETTING = 'LISTING_SETTING',
}

/** How a port reads the answer to one of its calls. */
type AnswerReading<DoneBody> = {
  readonly operationId: string;
  readonly screenOperation?: ScreenOperationReference | undefined;
  readonly readDoneBody: (body: BodyObject, reading: ServerBodyReading) => DoneBody;
  readonly priceRangeTarget?: PriceRangeTarget | undefined;
};

type RefusalDetailReader<RefusalDetails> = (
  body: BodyObject,
  reading: ServerBodyReading,
) => RefusalDetails;

type ContractMismatchLog = {
  readonly logContractMismatch: (failure: CallerMistakeError) => void;
};

/** A refusal also carries what the reader takes from its body. */
export async function screenAnswerOfExchange<DoneBody, RefusalDetails extends object>(
  exchange: Promise<ServerExchange>,
  answerReading: AnswerReading<DoneBody>,
  readRefusalDetails: RefusalDetailReader<RefusalDetails>,
  contractMismatches: ContractMismatchLog,
): Promise<ScreenAnswer<DoneBody, RefusalDetails>> {
  const received = await exchange;
  try {
    const answer = screenAnswerOf(received, answerReading);
    if (answer.kind !== ScreenAnswerKind.REFUSED || !received.isReached) {
      return answer as ScreenAnswer<DoneBody, RefusalDetails>; // no refusal, so no details are missing
    }
    const reading = new ServerBodyReading(answerReading.operationId, received.httpStatus);
    const body = reading.read(anyObject, received.answerBody, WHOLE_BODY_NAME);
    return { ...answer, ...readRefusalDetails(body, reading) };
  } catch (failure) {
    return contractMismatchAnswerOf(failure, contractMismatches);
  }
}

/** Logs an answer that is not as agreed with the server; any other failure is thrown on. */
export function contractMismatchAnswerOf(
  failure: unknown,
  contractMismatches: ContractMismatchLog,
): { readonly kind: ScreenAnswerKind.SERVER_MISTAKE; readonly errorNumber: string } {
  const { SCREEN_ANSWER_NOT_MATCHING_CONTRACT, SERVER_ANSWER_NOT_MATCHING_CONTRACT } =
    ServerPortErrorNumber;
  const isMismatch =
    failure instanceof CallerMistakeError &&
    failure.errorNumber === SERVER_ANSWER_NOT_MATCHING_CONTRACT.number;
  if (!isMismatch) throw failure;
  contractMismatches.logContractMismatch(
    new CallerMistakeError(SCREEN_ANSWER_NOT_MATCHING_CONTRACT, failure.messageValues),
  );
  return {
    kind: ScreenAnswerKind.SERVER_MISTAKE,
    errorNumber: SCREEN_ANSWER_NOT_MATCHING_CONTRACT.number,
  };
}

const WHOLE_BODY_NAME = '本文';

function screenAnswerOf<DoneBody>(
  exchange: ServerExchange,
  answerReading: AnswerReading<DoneBody>,
): ScreenAnswer<DoneBody> {
  const answer = readServerAnswer(exchange);
  if (!exchange.isReached) return { kind: ScreenAnswerKind.NOT_REACHED };
  const { operationId } = answerReading;
  const reading = new ServerBodyReading(operationId, exchange.httpStatus);

  switch (answer.kind) {
    case ServerAnswerKind.NOT_REACHED:
      return { kind: ScreenAnswerKind.NOT_REACHED };
    case ServerAnswerKind.DONE: {
      const body = reading.read(anyObject, answer.answerBody, WHOLE_BODY_NAME);
      return {
        kind: ScreenAnswerKind.DONE,
        doneBody: answerReading.readDoneBody(body, reading),
      };
    }
    case ServerAnswerKind.REFUSED:
      return {
        kind: ScreenAnswerKind.REFUSED,
        refusalReason: answer.refusalReason,
        errorNumber: answer.errorNumber,
        ...commonRefusalDetailsOf(
          reading.read(anyObject, exchange.answerBody, WHOLE_BODY_NAME),
          reading,
          answerReading.priceRangeTarget ?? PriceRangeTarget.LISTING_SWITCH,
        ),
        ...answeredOperationOf(answerReading),
      };
    case ServerAnswerKind.NOT_ACCEPTED:
      return answerNotAccepted(answer, exchange.answerBody, answerReading);
    case ServerAnswerKind.SKIPPED:
      throw new CallerMistakeError(ServerPortErrorNumber.SERVER_ANSWER_NOT_MATCHING_CONTRACT, {
        operationId,
        httpStatus: exchange.httpStatus,
        mismatch: '見送り（answer=SKIPPED）を宣言しない受け口が見送った',
      });
  }
}

function answerNotAccepted(
  { errorNumber, httpStatus }: Extract<ServerAnswer, { kind: ServerAnswerKind.NOT_ACCEPTED }>,
  answerBody: unknown,
  answerReading: AnswerReading<unknown>,
): ScreenAnswer<never> {
  if (httpStatus === 413) return { kind: ScreenAnswerKind.REQUEST_TOO_LARGE };
  if (httpStatus === 429) return { kind: ScreenAnswerKind.TOO_MANY_REQUESTS };
  if (errorNumber === null) return { kind: ScreenAnswerKind.NOT_REACHED };
  const operation = answeredOperationOf(answerReading);
  if (httpStatus === 400) {
    const parameters = isBodyObject(answerBody) ? answerBody.malformed_parameters : null;
    return {
      kind: ScreenAnswerKind.MALFORMED,
      errorNumber,
      malformedParameters: Array.isArray(parameters)
        ? parameters.filter((parameter) => typeof parameter === 'string')
        : [],
      ...operation,
    };
  }
  const kind = KIND_BY_STATUS[httpStatus as keyof typeof KIND_BY_STATUS]; // undefined for others
  return { kind: kind ?? ScreenAnswerKind.SERVER_MISTAKE, errorNumber, ...operation };
}

const KIND_BY_STATUS = {
  401: ScreenAnswerKind.NOT_AUTHENTICATED,
  403: ScreenAnswerKind.SELLER_NOT_REGISTERED,
  404: ScreenAnswerKind.ABSENT,
} as const;

type CommonRefusalDetails = Pick<
  RefusedServerAnswer,
  'requestedConfirmation' | 'finalPricesOutsideRange' | 'addedVariationFinalPricesOutsideRange'
>;

function commonRefusalDetailsOf(
  body: BodyObject,
  reading: ServerBodyReading,
  priceRangeTarget: PriceRangeTarget,
): CommonRefusalDetails {
  const requestedConfirmation = requestedConfirmationOf(body, reading);
  const pricesAs = <Price>(price: Read<Price>) => {
    const name = 'final_prices_outside_platform_range';
    return reading.read(z.optional(listOf(price)), body[name], name);
  };
  return {
    ...(requestedConfirmation && { requestedConfirmation }),
    ...(priceRangeTarget === PriceRangeTarget.LISTING_SWITCH
      ? { finalPricesOutsideRange: pricesAs(finalPriceOutsideRange) }
      : { addedVariationFinalPricesOutsideRange: pricesAs(addedVariationFinalPriceOutsideRange) }),
  };
}

function requestedConfirmationOf(
  body: BodyObject,
  reading: ServerBodyReading,
): RequestedConfirmation | null {
  const pagesAs = <Page>(name: string, page: Read<Page>) =>
    reading.read(z._default(listOf(page), []), body[name], name);
  const endingPages = pagesAs('ending_pages', endingPage);
  if (endingPages.length > 0) return { kind: RequestedConfirmationKind.PAGE_ENDING, endingPages };
  const codeClearingPages = pagesAs('code_clearing_pages', codeClearingPage);
  return codeClearingPages.length > 0
    ? { kind: RequestedConfirmationKind.CODE_CLEARING, codeClearingPages }
    : null;
}
