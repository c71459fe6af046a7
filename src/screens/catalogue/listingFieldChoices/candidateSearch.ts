import * as z from 'zod/mini';
import {
  type SearchableChoicesState,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

/** How long after the last change a search text is sent. */
export const SEARCH_SENDING_DELAY_MILLISECONDS = 300;

/** In code points. */
export const SEARCH_TEXT_MAXIMUM_LENGTH = 100;

/** A value out of a list far too long to show, such as a brand. */
const searchedCandidate = record(
  {
    listingFieldValue: z.string(),
    name: z.string(),
    supplementText: z.nullable(z.string()),
    pictureUrl: z.nullish(z.string()),
  },
  { pictureUrl: 'thumbnail_url' },
);
export type SearchedCandidate = RecordOf<typeof searchedCandidate>;

export const searchedCandidates = record({
  /** Counts all matches, also those that `candidates` leaves out. */
  matchingCount: z.int(),
  candidates: listOf(searchedCandidate),
  /** The candidate of the chosen value that was asked about. */
  chosenCandidate: z.nullable(searchedCandidate),
  isNarrowedByCategory: z.optional(z.boolean()),
});
export type SearchedCandidates = RecordOf<typeof searchedCandidates>;

export enum CandidateSearchKind {
  UNSEARCHED = 'UNSEARCHED',
  SEARCHING = 'SEARCHING',
  ANSWERED = 'ANSWERED',
  NOT_READ = 'NOT_READ',
}

export type CandidateSearch =
  | { readonly kind: CandidateSearchKind.UNSEARCHED }
  | { readonly kind: CandidateSearchKind.SEARCHING }
  | {
      readonly kind: CandidateSearchKind.ANSWERED;
      readonly searchedCandidates: SearchedCandidates;
    }
  | { readonly kind: CandidateSearchKind.NOT_READ; readonly notice: CustomerNotice };

export function isCandidateSearchSent(searchText: string): boolean {
  return searchText.trim() !== '';
}

export function sendableSearchTextOf(typedText: string): string {
  return Array.from(typedText).slice(0, SEARCH_TEXT_MAXIMUM_LENGTH).join('');
}

export function candidateSearchOfAnswer(answer: ServerAnswer<SearchedCandidates>): CandidateSearch {
  return answer.kind === ServerAnswerKind.DONE
    ? { kind: CandidateSearchKind.ANSWERED, searchedCandidates: answer.doneBody }
    : { kind: CandidateSearchKind.NOT_READ, notice: failureNoticeOf(answer) };
}

export function searchedChoicesStateOf(search: CandidateSearch): SearchableChoicesState {
  switch (search.kind) {
    case CandidateSearchKind.UNSEARCHED:
      return { kind: SearchableChoicesStateKind.CHOOSABLE, choices: [] };
    case CandidateSearchKind.SEARCHING:
      return { kind: SearchableChoicesStateKind.READING };
    case CandidateSearchKind.NOT_READ:
      return {
        kind: SearchableChoicesStateKind.NOT_CHOOSABLE,
        notice: search.notice,
        tone: 'danger',
      };
    case CandidateSearchKind.ANSWERED:
      return {
        kind: SearchableChoicesStateKind.CHOOSABLE,
        choices: search.searchedCandidates.candidates.map((candidate) => ({
          choiceValue: candidate.listingFieldValue,
          label: candidate.name,
          supplementText: candidate.supplementText,
          groupLabel: null,
          ...(candidate.pictureUrl && { pictureUrl: candidate.pictureUrl }),
        })),
      };
  }
}

/** The choice that sets the field to none. */
export function noneChoiceTextOf(fieldLabel: string): string {
  return `${fieldLabel}なし`;
}

export function unsearchedGuideTextOf(fieldLabel: string): string {
  return `${fieldLabel}の名前の一部を入力してください。`;
}
