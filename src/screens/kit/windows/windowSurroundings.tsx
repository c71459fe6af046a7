import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react';
import { WindowForm } from './windowLooks.ts';

type Surroundings = {
  readonly form: WindowForm;
  readonly isClosingHeld: boolean;
  /** Gives a function that releases the hold. */
  readonly holdClosing: () => () => void;
};

const EnclosingWindow = createContext<Surroundings>({
  form: WindowForm.CENTER,
  isClosingHeld: false,
  holdClosing: () => () => {},
});

/** Tells everything inside one window what the window is like, and counts what holds it open. */
export function WindowSurroundings({
  form,
  children,
}: {
  readonly form: WindowForm;
  readonly children: ReactNode;
}) {
  const [holds, setHolds] = useState<readonly symbol[]>([]);
  const isClosingHeld = holds.length > 0;
  const holdClosing = useCallback(() => {
    const hold = Symbol();
    setHolds((others) => [...others, hold]);
    return () => setHolds((all) => all.filter((one) => one !== hold));
  }, []);
  const surroundings = useMemo(
    () => ({ form, isClosingHeld, holdClosing }),
    [form, isClosingHeld, holdClosing],
  );
  return <EnclosingWindow value={surroundings}>{children}</EnclosingWindow>;
}

/** The form of the enclosing window; `CENTER` outside every window. */
export function useWindowForm(): WindowForm {
  return useContext(EnclosingWindow).form;
}

export function useIsWindowClosingHeld(): boolean {
  return useContext(EnclosingWindow).isClosingHeld;
}

/** Keeps the enclosing window open while the flag is true, as while a request is on its way. */
export function useWindowClosingHold(isHolding: boolean): void {
  const { holdClosing } = useContext(EnclosingWindow);
  useLayoutEffect(() => (isHolding ? holdClosing() : undefined), [isHolding, holdClosing]);
}

export function WindowClosingHold({ isSending }: { readonly isSending: boolean }) {
  useWindowClosingHold(isSending);
  return null;
}
