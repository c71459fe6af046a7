import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useId,
  useMemo,
  useState,
} from 'react';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import type { UnsavedWorkKind } from './leavingConfirmation.ts';

type ReportUnsavedWork = (reporter: string, kind: UnsavedWorkKind | null) => void;

/** Gives whether the seller confirms. */
export type AskBeforeLeaving = (confirmation: Confirmation) => Promise<boolean>;

// Apart from each other, so that a part that only reports is not drawn again for the reports of others.
const ReportedKinds = createContext<readonly UnsavedWorkKind[]>([]);
const Asking = createContext<AskBeforeLeaving>(async () => false);
const Reporting = createContext<ReportUnsavedWork>(() => {});

/** Keeps what the screens report as unsaved. Stands once around the logged-in layout. */
export function UnsavedWorkProvider({
  ask,
  children,
}: {
  readonly ask: AskBeforeLeaving;
  readonly children: ReactNode;
}) {
  const [kindByReporter, setKindByReporter] = useState<ReadonlyMap<string, UnsavedWorkKind>>(
    new Map(),
  );
  const report = useCallback<ReportUnsavedWork>((reporter, kind) => {
    setKindByReporter((reported) => {
      if ((reported.get(reporter) ?? null) === kind) return reported;
      const changed = new Map(reported);
      if (kind === null) changed.delete(reporter);
      else changed.set(reporter, kind);
      return changed;
    });
  }, []);
  const kinds = useMemo(() => [...kindByReporter.values()], [kindByReporter]);
  return (
    <Reporting value={report}>
      <Asking value={ask}>
        <ReportedKinds value={kinds}>{children}</ReportedKinds>
      </Asking>
    </Reporting>
  );
}

/** While the flag is true, the seller is asked before the screen is left. */
export function useReportUnsavedWork(kind: UnsavedWorkKind, hasUnsavedWork: boolean): void {
  const report = useContext(Reporting);
  const reporter = useId();
  useEffect(() => {
    report(reporter, hasUnsavedWork ? kind : null);
  }, [report, reporter, kind, hasUnsavedWork]);
  useEffect(() => () => report(reporter, null), [report, reporter]);
}

export function useUnsavedWorkKinds(): readonly UnsavedWorkKind[] {
  return useContext(ReportedKinds);
}

/** Outside the provider nobody is asked: no work is reported there. */
export function useAskBeforeLeaving(givenAsk?: AskBeforeLeaving): AskBeforeLeaving {
  const ask = useContext(Asking);
  return givenAsk ?? ask;
}
