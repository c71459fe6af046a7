import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SearchedCandidates } from './candidateSearch.ts';

/** Whether a chosen value, such as a brand, can be listed in the chosen category. */
export enum CategoryFit {
  NOT_IN_CATEGORY = 'NOT_IN_CATEGORY',
  /** It fits, or nobody can tell. */
  UNKNOWN = 'UNKNOWN',
}

export const CHOSEN_NAME_NOT_READ_TEXT = '名前を読み込めませんでした';

type CategoryFitCheck = {
  readonly identifier: string;
  /** The value comes from the seller's defaults. */
  readonly isSellerDefault: boolean;
  readonly categoryId: string;
};

type CategoryFitReading = {
  readonly fit: CategoryFit;
  /** Empty when it was not read. */
  readonly valueName: string;
};

export type CandidatesPort = {
  readonly searchListingFieldCandidates: (request: {
    readonly platformCode: string;
    readonly fieldName: string;
    readonly searchText: string;
    readonly chosenValue: string | null;
    readonly categoryId: string | null;
  }) => Promise<ServerAnswer<SearchedCandidates>>;
};

export function unreadNameCandidatesOf(chosenValue: string): ServerAnswer<SearchedCandidates> {
  return {
    kind: ServerAnswerKind.DONE,
    doneBody: {
      matchingCount: 0,
      candidates: [],
      chosenCandidate: {
        listingFieldValue: chosenValue,
        name: CHOSEN_NAME_NOT_READ_TEXT,
        supplementText: null,
      },
    },
  };
}

/** A value whose name can't be found counts as not read, not as missing from the choices. */
export function chosenCandidatesAfterNameReading(
  chosenValue: string,
  answer: ServerAnswer<SearchedCandidates>,
): ServerAnswer<SearchedCandidates> {
  return answer.kind === ServerAnswerKind.DONE && answer.doneBody.chosenCandidate === null
    ? unreadNameCandidatesOf(chosenValue)
    : answer;
}

/** Null when there is nothing to check. */
export function categoryFitCheckOf({
  fieldInput,
  enteredText,
  sellerDefaultText,
  isNoneChosen,
  categoryText,
}: {
  readonly fieldInput: {
    readonly identifiedValueShape?: { readonly isNarrowedByCategory: boolean } | null;
  };
  readonly enteredText: string;
  readonly sellerDefaultText: string | null;
  readonly isNoneChosen: boolean;
  readonly categoryText: string;
}): CategoryFitCheck | null {
  const categoryId = categoryText.trim();
  const enteredValue = enteredText.trim();
  const identifier = enteredValue || (sellerDefaultText?.trim() ?? '');
  const isNarrowedByCategory = fieldInput.identifiedValueShape?.isNarrowedByCategory ?? false;
  if (!isNarrowedByCategory || isNoneChosen || categoryId === '' || identifier === '') return null;
  return { identifier, isSellerDefault: enteredValue === '', categoryId };
}

export async function readCategoryFit(
  port: CandidatesPort,
  field: { readonly platformCode: string; readonly fieldName: string },
  check: CategoryFitCheck,
): Promise<CategoryFitReading> {
  const search = (request: { searchText: string; chosenValue?: string; categoryId?: string }) =>
    port.searchListingFieldCandidates({
      ...field,
      chosenValue: null,
      categoryId: null,
      ...request,
    });
  const nameAnswer = await search({ searchText: '', chosenValue: check.identifier });
  const valueName =
    nameAnswer.kind === ServerAnswerKind.DONE && nameAnswer.doneBody.chosenCandidate?.name;
  if (!valueName) return UNKNOWN_FIT_READING;
  const [answer, answerInCategory] = await Promise.all([
    search({ searchText: valueName }),
    search({ searchText: valueName, categoryId: check.categoryId }),
  ]);
  return { fit: categoryFitOf(check.identifier, answer, answerInCategory), valueName };
}

/** A value counts as outside the category only when the same search without it finds the value. */
export function categoryFitOf(
  identifier: string,
  answer: ServerAnswer<SearchedCandidates>,
  answerInCategory: ServerAnswer<SearchedCandidates>,
): CategoryFit {
  const isNarrowed =
    answerInCategory.kind === ServerAnswerKind.DONE &&
    answerInCategory.doneBody.isNarrowedByCategory === true;
  return isNarrowed && isListedIn(answer, identifier) && !isListedIn(answerInCategory, identifier)
    ? CategoryFit.NOT_IN_CATEGORY
    : CategoryFit.UNKNOWN;
}

export function categoryFitNoticeOf(
  fit: CategoryFit,
  {
    valueName,
    fieldLabel,
    platformName,
    isSellerDefault,
  }: {
    readonly valueName: string;
    readonly fieldLabel: string;
    readonly platformName: string;
    readonly isSellerDefault: boolean;
  },
): CustomerNotice | null {
  if (fit !== CategoryFit.NOT_IN_CATEGORY) return null;
  return {
    text: isSellerDefault
      ? `このカテゴリでは、設定の既定の${fieldLabel}「${valueName}」を選べません。このまま出品すると、${platformName}で出品できません。ここで別の${fieldLabel}か「${fieldLabel}なし」を選ぶか、設定で既定の${fieldLabel}を変更してください。`
      : `このカテゴリでは「${valueName}」を選べません。このまま出品すると、${platformName}で出品できません。別の${fieldLabel}か「${fieldLabel}なし」を選んでください。`,
    // The number with which the marketplace refuses such a listing.
    errorNumber: 'E-PLATFORM-031',
  };
}

const UNKNOWN_FIT_READING: CategoryFitReading = { fit: CategoryFit.UNKNOWN, valueName: '' };

function isListedIn(answer: ServerAnswer<SearchedCandidates>, identifier: string): boolean {
  return (
    answer.kind === ServerAnswerKind.DONE &&
    answer.doneBody.candidates.some((candidate) => candidate.listingFieldValue === identifier)
  );
}
