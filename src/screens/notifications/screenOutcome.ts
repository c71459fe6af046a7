import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** What an operation came to, as the seller sees it. */
export type ScreenOutcome = {
  /** The screen's list may have changed. */
  readonly shouldReread: boolean;
} & (
  | { readonly isDone: true; readonly text: string }
  | { readonly isDone: false; readonly notice: CustomerNotice }
);
