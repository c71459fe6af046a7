import type {
  Confirmation,
  ConfirmationSection,
} from '#screens/catalogue/confirmations/confirmation.ts';
import type { WindowDismissLook } from '#screens/kit/windows/windowLooks.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';

export type ConfirmWindowOptions = {
  readonly title: string;
  readonly description?: string;
  readonly sections?: readonly ConfirmationSection[];
  readonly confirmLabel?: string;
  readonly cancelLabel?: string;
  readonly tone?: 'default' | 'danger';
  readonly dismissLook?: WindowDismissLook;
};

/** Options without a pending question are kept, so that the closing window still shows them. */
type ConfirmStore = {
  readonly open: boolean;
  readonly options: ConfirmWindowOptions | null;
  /** Another one for every question. */
  readonly questionNumber: number;
};

type Question = {
  readonly questionNumber: number;
  readonly options: ConfirmWindowOptions;
  readonly answer: (isConfirmed: boolean) => void;
};

let store: ConfirmStore = { open: false, options: null, questionNumber: 0 };
/** The first one is open, the others wait for its answer. */
let questions: readonly Question[] = [];
let askedCount = 0;
const listeners = new ChangeListeners('[confirmDialog] 購読者の失敗');

/** Asks the seller, after the questions that are still open. */
export function confirmDialog(options: ConfirmWindowOptions): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  askedCount += 1;
  questions = [...questions, { questionNumber: askedCount, options, answer: resolve }];
  showFirstQuestion();
  return promise;
}

/** The usual way to ask. Every question asked this way looks dangerous. */
export function askConfirmation(confirmation: Confirmation): Promise<boolean> {
  return confirmDialog(confirmOptionsOf(confirmation));
}

export function confirmOptionsOf(confirmation: Confirmation): ConfirmWindowOptions {
  const { description, ...options } = confirmation;
  return { ...options, ...(description !== '' && { description }), tone: 'danger' };
}

/** Answers the open question. The next one that waits takes its place. */
export function settleConfirmation(isConfirmed: boolean): void {
  questions[0]?.answer(isConfirmed);
  questions = questions.slice(1);
  showFirstQuestion();
}

/** For when the login ends: what one seller was asked is no question for the next. */
export function declineAllConfirmations(): void {
  for (const { answer } of questions) answer(false);
  questions = [];
  showFirstQuestion();
}

export function confirmStoreSnapshot(): ConfirmStore {
  return store;
}

export function listenForConfirmStoreChange(listener: () => void): () => void {
  return listeners.add(listener);
}

function showFirstQuestion(): void {
  const [question] = questions;
  store = question
    ? { open: true, options: question.options, questionNumber: question.questionNumber }
    : { ...store, open: false };
  listeners.tellAll();
}
