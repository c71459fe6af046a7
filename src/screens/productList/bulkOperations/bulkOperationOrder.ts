import type { BulkOperationParameters } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { noticeOfEntry } from '../state/errors.ts';

/** What the seller has filled in, ready for the server. */
export type BulkOperationOrder = {
  readonly operationParameters: BulkOperationParameters;
  /** Left out by the seller, once the preview has shown them. */
  readonly uncheckedProductIds?: readonly number[];
};

/** Without a notice the form waits for a choice, and nothing is wrong. */
export type FormReading<Value> =
  | { readonly isReadable: true; readonly value: Value }
  | {
      readonly isReadable: false;
      readonly notice: CustomerNotice | null;
      /** Nothing wrong was entered: the notice only says what is missing. */
      readonly isFieldEmpty?: boolean;
    };

export const FORM_AWAITING_CHOICE = { isReadable: false, notice: null } as const;

export function readForm<Value>(value: Value): FormReading<Value> {
  return { isReadable: true, value };
}

export function refusedForm(entry: ErrorNumberEntry, enteredText?: string) {
  return {
    isReadable: false,
    notice: noticeOfEntry(entry),
    isFieldEmpty: enteredText?.trim() === '',
  } as const;
}
