import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import type { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import type { listingUrlIdAnswerOf } from '#executor/requests/listingUrlIdRequest.ts';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { UncertainListingLinkErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { withTextValues } from '#screens/catalogue/guides/textValues.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { EXECUTOR_REQUEST_RELAY_FAILURE_ERRORS } from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { executorGuideOf } from './executorGuide.ts';
import { type ExecutorRequestResult, noticeOfError } from './executorRequestResult.ts';

// The server needs the id in the address of a listing's page, and only the executor can find it.

export enum LinkTargetUrlIdReadingKind {
  ANSWERED = 'ANSWERED',
  /** The request did not reach the executor, or it refused it. */
  EXECUTOR_NOT_ASKED = 'EXECUTOR_NOT_ASKED',
  /** The executor took the request and gave no answer of use. */
  EXECUTOR_NOT_ANSWERED = 'EXECUTOR_NOT_ANSWERED',
  ALREADY_READING = 'ALREADY_READING',
}

export type LinkTargetUrlIdReading =
  | {
      readonly kind: LinkTargetUrlIdReadingKind.ANSWERED;
      readonly listingUrlId: NonNullable<ReturnType<typeof listingUrlIdAnswerOf>>;
    }
  | {
      readonly kind: LinkTargetUrlIdReadingKind.EXECUTOR_NOT_ANSWERED;
      readonly failureNotice: CustomerNotice;
    }
  | {
      readonly kind:
        | LinkTargetUrlIdReadingKind.EXECUTOR_NOT_ASKED
        | LinkTargetUrlIdReadingKind.ALREADY_READING;
    };

/** Whether the seller's answer "この出品と紐付ける" can go to the server. */
export type LinkTargetUrlIdDecision =
  | { readonly canSend: true; readonly urlId: string | null }
  | { readonly canSend: false; readonly notice: CustomerNotice };

export function linkTargetUrlIdReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_LISTING_URL_ID>,
): LinkTargetUrlIdReading {
  if (result.isAnswered) {
    return {
      kind: LinkTargetUrlIdReadingKind.ANSWERED,
      listingUrlId: result.executorAnswer.listingUrlId,
    };
  }
  const { failureNotice } = result;
  return ERROR_NUMBERS_OF_TAKEN_REQUESTS.has(failureNotice.errorNumber)
    ? { kind: LinkTargetUrlIdReadingKind.EXECUTOR_NOT_ANSWERED, failureNotice }
    : { kind: LinkTargetUrlIdReadingKind.EXECUTOR_NOT_ASKED };
}

/** Takes null when nothing was read. */
export function linkTargetUrlIdDecisionOf(
  reading: LinkTargetUrlIdReading | null,
  platformName: string,
): LinkTargetUrlIdDecision {
  switch (reading?.kind) {
    case undefined:
    case LinkTargetUrlIdReadingKind.EXECUTOR_NOT_ASKED:
      return { canSend: true, urlId: null };
    case LinkTargetUrlIdReadingKind.EXECUTOR_NOT_ANSWERED:
      return { canSend: false, notice: reading.failureNotice };
    case LinkTargetUrlIdReadingKind.ALREADY_READING:
      return {
        canSend: false,
        notice: noticeOfError(UncertainListingLinkErrorNumber.LINK_ALREADY_IN_PROGRESS),
      };
    case LinkTargetUrlIdReadingKind.ANSWERED: {
      const { listingUrlId } = reading;
      if (listingUrlId.isRead) return { canSend: true, urlId: listingUrlId.urlId };
      const guide =
        executorGuideOf(listingUrlId) ??
        UncertainListingLinkErrorNumber.SELLING_LIST_PLATFORM_CALL_FAILED.customerGuide;
      return {
        canSend: false,
        notice: {
          text: withTextValues(guide, { platformName }),
          errorNumber: listingUrlId.errorNumber,
        },
      };
    }
  }
}

export function linkTargetUrlIdReadingTextOf(platformName: string): string {
  return withTextValues(
    '{フリマの名前}の出品中の一覧を読み込んでいます。終わるまでお待ちください。',
    { platformName },
  );
}

const ERROR_NUMBERS_OF_TAKEN_REQUESTS: ReadonlySet<string> = new Set(
  [
    EXECUTOR_REQUEST_RELAY_FAILURE_ERRORS.REQUEST_NOT_ANSWERED,
    EXECUTOR_REQUEST_RELAY_FAILURE_ERRORS.EXECUTOR_WINDOW_GONE,
    AssemblyErrorNumber.EXECUTOR_REQUEST_FAILED_UNEXPECTEDLY,
    ImportScreenErrorNumber.EXECUTOR_ANSWER_NOT_READ,
  ].map(({ number }) => number),
);
