/** What the main window is told of a failure that does not mend itself. */
type PersistentJobFailureForScreen = { readonly errorNumber: string };

type ReceivedPersistentJobFailure =
  | {
      readonly isReceived: true;
      readonly persistentJobFailure: PersistentJobFailureForScreen | null;
    }
  | { readonly isReceived: false };

/** Reads what came over a channel. Null says that there is no such failure. */
export function receivedPersistentJobFailureOf(value: unknown): ReceivedPersistentJobFailure {
  if (value === null) return { isReceived: true, persistentJobFailure: null };
  const { errorNumber }: Readonly<Record<string, unknown>> = Object(value);
  return typeof errorNumber === 'string' && /^E-[A-Z]+-\d+$/.test(errorNumber)
    ? { isReceived: true, persistentJobFailure: { errorNumber } }
    : { isReceived: false };
}
