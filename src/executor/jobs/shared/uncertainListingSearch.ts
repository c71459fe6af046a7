import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { JobErrorNumber } from '../errors/jobErrorNumber.ts';

export enum CandidateCountKind {
  NONE = 'NONE',
  ONE = 'ONE',
  TWO_OR_MORE = 'TWO_OR_MORE',
}

export enum TitleSearchOutcomeKind {
  NOT_READ_PAST_BOUNDARY = 'NOT_READ_PAST_BOUNDARY',
  CANDIDATES_COUNTED = 'CANDIDATES_COUNTED',
}

export type TitleSearchOutcome =
  | { readonly kind: TitleSearchOutcomeKind.NOT_READ_PAST_BOUNDARY }
  | {
      readonly kind: TitleSearchOutcomeKind.CANDIDATES_COUNTED;
      readonly candidateCount: CandidateCountKind;
      readonly candidateExternalItemIds: readonly string[];
    };

/** Titles under which a task has sent its listing, while the server may not know of it. */
export type SentTitles = {
  readonly listingTaskId: string;
  readonly lastSentAt: Date;
  readonly titles: readonly string[];
};

/** Older notes are of tasks settled elsewhere: no clock of a working PC is off by more. */
const OLDER_SENDING_MILLISECONDS = 24 * 60 * 60 * 1000;

/** The other task's listing may stand in the lists too, while the server hasn't heard of it. */
export function isTitleSentForOtherTask(
  {
    claimedAt,
    listingTaskId,
    titles,
  }: Pick<SentTitles, 'listingTaskId' | 'titles'> & { readonly claimedAt: Date },
  sentTitles: readonly SentTitles[] | null,
): boolean {
  const sought = titles.map(titleWithNormalizedWhitespace);
  return (
    sentTitles?.some(
      (other) =>
        other.listingTaskId !== listingTaskId &&
        claimedAt.getTime() - other.lastSentAt.getTime() < OLDER_SENDING_MILLISECONDS &&
        other.titles.some((title) => sought.includes(titleWithNormalizedWhitespace(title))),
    ) ?? true
  );
}

export type ListReadForTitleSearch = {
  readonly listingsSeen: readonly {
    readonly externalItemId: string;
    readonly title: string;
    readonly createdAt: Date;
  }[];
  readonly isReadToEnd: boolean;
  /** The list is ordered by a time. */
  readonly hasSortTime: boolean;
  readonly oldestSortTimeRead?: Date;
  readonly boundaryMarginSeconds?: number;
};

const DEFAULT_BOUNDARY_MARGIN_SECONDS = 3600;

/** Looks for the listing of a task whose creation request was never answered. */
export function findCandidatesByTitle(
  {
    claimedAt,
    listingTaskId,
    sentTitle,
  }: {
    readonly listingTaskId: string;
    readonly claimedAt: Date;
    readonly sentTitle: string | null;
  },
  listsRead: readonly ListReadForTitleSearch[],
  recordedExternalItemIds: ReadonlySet<string>,
): TitleSearchOutcome {
  const normalizedSentTitle = titleWithNormalizedWhitespace(sentTitle ?? '');
  if (normalizedSentTitle === '') {
    throw new CallerMistakeError(JobErrorNumber.UNCERTAIN_LISTING_SENT_TITLE_BLANK, {
      listingTaskId,
    });
  }
  if (listsRead.length === 0) {
    throw new CallerMistakeError(JobErrorNumber.UNCERTAIN_LISTING_SEARCH_WITHOUT_LISTS, {
      listingTaskId,
    });
  }
  const lists = listsRead.map((list) => ({
    ...list,
    boundary: new Date(claimedAt.getTime() - checkedMarginSecondsOf(list) * 1000),
  }));
  const isReadPastBoundary = lists.every(
    ({ boundary, hasSortTime, isReadToEnd, oldestSortTimeRead }) =>
      isReadToEnd ||
      (hasSortTime && oldestSortTimeRead !== undefined && oldestSortTimeRead < boundary),
  );
  if (!isReadPastBoundary) return { kind: TitleSearchOutcomeKind.NOT_READ_PAST_BOUNDARY };

  const candidateExternalItemIds = [
    ...new Set(
      lists.flatMap(({ boundary, listingsSeen }) =>
        listingsSeen
          .filter(
            ({ createdAt, externalItemId, title }) =>
              titleWithNormalizedWhitespace(title) === normalizedSentTitle &&
              createdAt >= boundary &&
              !recordedExternalItemIds.has(externalItemId),
          )
          .map(({ externalItemId }) => externalItemId),
      ),
    ),
  ];
  return {
    kind: TitleSearchOutcomeKind.CANDIDATES_COUNTED,
    candidateCount: candidateCountOf(candidateExternalItemIds.length),
    candidateExternalItemIds,
  };
}

function checkedMarginSecondsOf({ boundaryMarginSeconds }: ListReadForTitleSearch): number {
  const seconds = boundaryMarginSeconds ?? DEFAULT_BOUNDARY_MARGIN_SECONDS;
  if (Number.isInteger(seconds) && seconds >= 0) return seconds;
  throw new CallerMistakeError(JobErrorNumber.RECONCILE_DECLARATION_OUT_OF_RANGE, {
    functionName: 'findCandidatesByTitle',
    fieldName: 'boundaryMarginSeconds',
    fieldValue: seconds,
    allowedRange: '0 以上の整数',
  });
}

function candidateCountOf(count: number): CandidateCountKind {
  if (count === 0) return CandidateCountKind.NONE;
  return count === 1 ? CandidateCountKind.ONE : CandidateCountKind.TWO_OR_MORE;
}

/** Letter case, widths and punctuation stay: only such titles are equal to a marketplace. */
export function titleWithNormalizedWhitespace(title: string): string {
  return title.trim().replace(/\s+/g, ' ');
}
