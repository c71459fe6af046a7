import { JobErrorNumber } from '../errors/jobErrorNumber.ts';
import { JobPopulationNotReadError } from '../errors/jobErrors.ts';

/** What the server says there is to do for one kind of job. */
export enum JobPopulation {
  CONFIRMATION = 'CONFIRMATION',
  RECONCILE_PAGES = 'RECONCILE_PAGES',
  RECONCILE_OBSERVATIONS = 'RECONCILE_OBSERVATIONS',
  CATEGORY_INFERENCE_TARGETS = 'CATEGORY_INFERENCE_TARGETS',
  SALE_INTAKES = 'SALE_INTAKES',
  PAGE_SYNC_TASKS_PROTECT = 'PAGE_SYNC_TASKS_PROTECT',
  PAGE_SYNC_TASKS_SELL = 'PAGE_SYNC_TASKS_SELL',
  LISTING_TASKS = 'LISTING_TASKS',
  COMMENT_TASKS = 'COMMENT_TASKS',
  BUNDLE_ACCEPT = 'BUNDLE_ACCEPT',
  PURCHASE_GREETING = 'PURCHASE_GREETING',
  IMPORT_DETAILS = 'IMPORT_DETAILS',
  RUNNING_BULK_OPERATIONS = 'RUNNING_BULK_OPERATIONS',
  PENDING_BULK_OPERATION_ITEMS = 'PENDING_BULK_OPERATION_ITEMS',
  LISTINGS_AWAITING_ITEM_ID = 'LISTINGS_AWAITING_ITEM_ID',
  SALES_LIST_PAGES = 'SALES_LIST_PAGES',
}

export enum JobPopulationReadingKind {
  READ = 'READ',
  /** What there is to do stays unknown. */
  NOT_READ = 'NOT_READ',
  /** The server refused, which is neither a success nor a failure of reading. */
  NOT_COUNTED = 'NOT_COUNTED',
}

export type JobPopulationReading =
  | { readonly kind: JobPopulationReadingKind.READ | JobPopulationReadingKind.NOT_COUNTED }
  | { readonly kind: JobPopulationReadingKind.NOT_READ; readonly answerKind: string };

export const POPULATION_READ: JobPopulationReading = { kind: JobPopulationReadingKind.READ };

export const POPULATION_READING_NOT_COUNTED: JobPopulationReading = {
  kind: JobPopulationReadingKind.NOT_COUNTED,
};

export function populationNotReadOf(answerKind: string): JobPopulationReading {
  return { kind: JobPopulationReadingKind.NOT_READ, answerKind };
}

export function populationReadingOfAnswerKind<AnswerKind extends string>(
  answerKind: AnswerKind,
  kindsRead: readonly AnswerKind[],
  kindsNotCounted: readonly AnswerKind[] = [],
): JobPopulationReading {
  if (kindsRead.includes(answerKind)) return POPULATION_READ;
  return kindsNotCounted.includes(answerKind)
    ? POPULATION_READING_NOT_COUNTED
    : populationNotReadOf(answerKind);
}

export function populationReadingOfDeliveredAnswer(answer: {
  readonly isDelivered: boolean;
  readonly refusedErrorNumber?: string;
}): JobPopulationReading {
  if (answer.isDelivered) return POPULATION_READ;
  return answer.refusedErrorNumber === undefined
    ? populationNotReadOf('NOT_DELIVERED')
    : POPULATION_READING_NOT_COUNTED;
}

export function jobPopulationNotReadFailureOf(
  population: JobPopulation,
  platformAccountId: string | null,
  answerKind: string,
): JobPopulationNotReadError {
  return new JobPopulationNotReadError(JobErrorNumber.JOB_POPULATION_NOT_READ, {
    population,
    platformAccountId,
    answerKind,
  });
}
