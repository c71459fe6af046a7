import { openedPageClueOf } from '#executor/platformSessions/triage/exchangeClue.ts';
import {
  triageOfStatus,
  triageResponseNotReceived,
} from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { PageExecutionOutcome } from './platformPageExecution.ts';

/** Which check of a page's value failed, as the adapters tell it in a triage. */
export enum PageReadingFailedCheck {
  DETECTION_FAILED = 'DETECTION_FAILED',
  ANSWER_NOT_JSON = 'ANSWER_NOT_JSON',
  SETUP_NOT_DETECTED = 'SETUP_NOT_DETECTED',
  SETUP_FIELDS_MISSING = 'SETUP_FIELDS_MISSING',
  FORM_FIELD_PREFIX_MISSING = 'FORM_FIELD_PREFIX_MISSING',
  PAGE_PATH_MISSING = 'PAGE_PATH_MISSING',
  FLIGHT_NOT_TEXT = 'FLIGHT_NOT_TEXT',
  CURRENT_LISTING_NOT_READ = 'CURRENT_LISTING_NOT_READ',
  LISTING_FIELDS_NOT_READ = 'LISTING_FIELDS_NOT_READ',
}

type PageExecutionReading =
  | { readonly isEvaluated: true; readonly evaluated: unknown }
  | { readonly isEvaluated: false; readonly triage: PlatformTriage };

/** A value counts only when the page's own document was answered with success. */
export function readPageExecution(
  { execution, httpStatus }: PageExecutionOutcome,
  triageOfFailureInPage: (failureText: string) => PlatformTriage,
  url: string,
): PageExecutionReading {
  const unread = (triage: PlatformTriage): PageExecutionReading => ({
    isEvaluated: false,
    triage: {
      ...triage,
      exchangeClue: { ...openedPageClueOf(url), ...(httpStatus !== null && { httpStatus }) },
    },
  });
  if (httpStatus !== null && (httpStatus < 200 || httpStatus > 299)) {
    return unread(triageOfStatus(httpStatus));
  }
  switch (execution.kind) {
    case 'EVALUATED':
      return { isEvaluated: true, evaluated: execution.value };
    case 'FAILED_IN_PAGE':
      return unread(triageOfFailureInPage(execution.failureText));
    case 'NOT_RECEIVED':
      return unread(triageResponseNotReceived(execution.notReceivedReason));
  }
}
