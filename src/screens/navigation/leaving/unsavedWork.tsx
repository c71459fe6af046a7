import { createContext, type ReactNode, useContext, useEffect, useId, useState } from 'react';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import type { UnsavedWorkKind } from './leavingConfirmation.ts';

type UnsavedWork = {
  readonly report: (reporter: string, kind: UnsavedWorkKind | null) => void;
  readonly kinds: () => readonly UnsavedWorkKind[];
};

/** Gives whether the seller confirms. */
export type AskBeforeLeaving = (confirmation: Confirmation) => Promise<boolean>;

const Asking = createContext<AskBeforeLeaving>(async () => false);
const HandedDownWork = createContext<UnsavedWork>({ report: () => {}, kinds: () => [] });

/** Keeps what the screens report as unsaved. Stands once around the logged-in layout. */
export function UnsavedWorkProvider({
  ask,
  children,
}: {
  readonly ask: AskBeforeLeaving;
  readonly children: ReactNode;
}) {
  const [unsavedWork] = useState(newUnsavedWork);
  return (
    <HandedDownWork value={unsavedWork}>
      <Asking value={ask}>{children}</Asking>
    </HandedDownWork>
  );
}

function newUnsavedWork(): UnsavedWork {
  const kindByReporter = new Map<string, UnsavedWorkKind>();
  return {
    report: (reporter, kind) => {
      if (kind === null) kindByReporter.delete(reporter);
      else kindByReporter.set(reporter, kind);
    },
    kinds: () => [...kindByReporter.values()],
  };
}

/** While the flag is true, the seller is asked before the screen is left. */
export function useReportUnsavedWork(kind: UnsavedWorkKind, hasUnsavedWork: boolean): void {
  const { report } = useContext(HandedDownWork);
  const reporter = useId();
  useEffect(() => {
    report(reporter, hasUnsavedWork ? kind : null);
  }, [report, reporter, kind, hasUnsavedWork]);
  useEffect(() => () => report(reporter, null), [report, reporter]);
}

/**
 * Gives a function that tells, at the moment of leaving, what is unsaved. If the kinds were given themselves,
 * every link on the screen would be drawn anew with the first key in a field.
 */
export function useUnsavedWorkKinds(): UnsavedWork['kinds'] {
  return useContext(HandedDownWork).kinds;
}

/** Outside the provider nobody is asked: no work is reported there. */
export function useAskBeforeLeaving(givenAsk?: AskBeforeLeaving): AskBeforeLeaving {
  const ask = useContext(Asking);
  return givenAsk ?? ask;
}
