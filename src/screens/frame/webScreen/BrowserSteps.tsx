import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from 'react';

type StepHolding = { receiveStep: (event: PopStateEvent) => void };

const Holding = createContext<StepHolding>({ receiveStep: () => {} });

/**
 * Stands directly in the router: only there it hears of the browser's steps back and forth before the
 * router does.
 */
export function BrowserSteps({ children }: { readonly children: ReactNode }) {
  const [holding] = useState<StepHolding>(() => ({ receiveStep: () => {} }));
  useLayoutEffect(() => {
    const receive = (event: PopStateEvent) => holding.receiveStep(event);
    addEventListener('popstate', receive);
    return () => removeEventListener('popstate', receive);
  }, [holding]);
  return <Holding value={holding}>{children}</Holding>;
}

/** Whoever stops the event keeps the step from the router. */
export function useStepHolding(receiveStep: (event: PopStateEvent) => void): void {
  const holding = useContext(Holding);
  useLayoutEffect(() => {
    holding.receiveStep = receiveStep;
    return () => {
      holding.receiveStep = () => {};
    };
  });
}
