import { parsedJsonOf } from '#shared/parsedJson.ts';

export type ContactDraft = { readonly subject: string; readonly message: string };

/** What the seller has written and not sent, also before Selvio was closed. */
export function loadContactDraft(userId: string | null): ContactDraft | null {
  if (userId === null) return null;
  const stored: Readonly<Record<string, unknown>> = Object(
    parsedJsonOf(localStorage.getItem(storageNameOf(userId))),
  );
  const draft = { subject: textOf(stored.subject), message: textOf(stored.message) };
  return isBlank(draft) ? null : draft;
}

export function saveContactDraft(userId: string | null, { subject, message }: ContactDraft): void {
  if (userId === null) return;
  if (isBlank({ subject, message })) {
    clearContactDraft(userId);
    return;
  }
  try {
    localStorage.setItem(storageNameOf(userId), JSON.stringify({ subject, message }));
  } catch {
    // The storage is full. The inquiry can be sent all the same.
  }
}

export function clearContactDraft(userId: string | null): void {
  if (userId !== null) localStorage.removeItem(storageNameOf(userId));
}

function storageNameOf(userId: string): string {
  return `selvio.contactDraft.v1.${userId}`;
}

function isBlank({ subject, message }: ContactDraft): boolean {
  return subject.trim() === '' && message.trim() === '';
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
