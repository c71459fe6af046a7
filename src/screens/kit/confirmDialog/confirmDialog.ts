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
};

let store: ConfirmStore = { open: false, options: null };
let answerPending: ((isConfirmed: boolean) => void) | null = null;
const listeners = new ChangeListeners('[confirmDialog] 購読者の失敗');

/** Asks the seller. A question that is still open is answered no. */
export function confirmDialog(options: ConfirmWindowOptions): Promise<boolean> {
  answerPending?.(false);
  const { promise, resolve } = Promise.withResolvers<boolean>();
  answerPending = resolve;
  changeStore({ open: true, options });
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

/** Answers the pending question and closes the window. */
export function settleConfirmation(isConfirmed: boolean): void {
  answerPending?.(isConfirmed);
  answerPending = null;
  changeStore({ ...store, open: false });
}

export function confirmStoreSnapshot(): ConfirmStore {
  return store;
}

export function listenForConfirmStoreChange(listener: () => void): () => void {
  return listeners.add(listener);
}

function changeStore(next: ConfirmStore): void {
  store = next;
  listeners.tellAll();
}
