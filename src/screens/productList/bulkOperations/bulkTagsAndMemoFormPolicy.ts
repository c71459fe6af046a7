import {
  type MemoChange,
  MemoChangeMethod,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import { MAX_TAG_NAME_LENGTH } from '#screens/catalogue/product/productOrganization.ts';
import { type FormReading, readForm, refusedForm } from './bulkOperationOrder.ts';

export type TagsAndMemoForm = {
  readonly tagNamesToAddText: string;
  readonly tagNamesToRemove: readonly string[];
  readonly memoMethod: MemoChangeMethod;
  readonly memoText: string;
};

type TagsAndMemoChange = {
  readonly tagNamesToAdd: readonly string[];
  readonly tagNamesToRemove: readonly string[];
  readonly memoChange: MemoChange | null;
};

export const INITIAL_TAGS_AND_MEMO_FORM: TagsAndMemoForm = {
  tagNamesToAddText: '',
  tagNamesToRemove: [],
  memoMethod: MemoChangeMethod.APPEND,
  memoText: '',
};

export function readTagsAndMemoForm({
  memoMethod,
  memoText,
  tagNamesToAddText,
  tagNamesToRemove,
}: TagsAndMemoForm): FormReading<TagsAndMemoChange> {
  const typedNames = tagNamesToAddText.split(/[,、，\n]/).map((name) => name.trim());
  const tagNamesToAdd = [...new Set(typedNames)].filter((name) => name !== '');
  if (tagNamesToAdd.some((name) => [...name].length > MAX_TAG_NAME_LENGTH)) {
    return refusedForm(BulkOperationScreenErrorNumber.BULK_TAG_NAME_TOO_LONG);
  }
  if (tagNamesToAdd.some((name) => tagNamesToRemove.includes(name))) {
    return refusedForm(BulkOperationScreenErrorNumber.BULK_TAG_IN_BOTH_LISTS);
  }
  const memoChange = memoText.trim() === '' ? null : { method: memoMethod, text: memoText };
  return tagNamesToAdd.length + tagNamesToRemove.length === 0 && !memoChange
    ? refusedForm(BulkOperationScreenErrorNumber.BULK_NOTHING_TO_CHANGE)
    : readForm({ tagNamesToAdd, tagNamesToRemove, memoChange });
}
