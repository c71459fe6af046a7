import { useState } from 'react';
import type { RestockInput } from '#screens/server/imports/zeroStockQuestions.ts';
import type { LinkReading } from './linkReadiness.ts';

/** What the seller has entered in a step, without having answered yet. */
type BegunAnswer = {
  /** Null as long as no pair was ticked or unticked. */
  readonly selectedLeftTexts: ReadonlySet<string> | null;
  readonly linkReading: LinkReading | null;
  readonly restockInputs: ReadonlyMap<number, RestockInput>;
};

export type BegunAnswerHolding = BegunAnswer & {
  readonly change: (changes: Partial<BegunAnswer>) => void;
};

const NOTHING_BEGUN: BegunAnswer = {
  selectedLeftTexts: null,
  linkReading: null,
  restockInputs: new Map(),
};

/** Called around the step, which another window width draws anew in another place: what was entered stays. */
export function useBegunAnswer(stepName: string): BegunAnswerHolding {
  const [held, setHeld] = useState({ stepName, answer: NOTHING_BEGUN });
  const isOfStep = held.stepName === stepName;
  if (!isOfStep) setHeld({ stepName, answer: NOTHING_BEGUN });
  return {
    ...(isOfStep ? held.answer : NOTHING_BEGUN),
    change: (changes) =>
      setHeld((before) =>
        before.stepName === stepName
          ? { stepName, answer: { ...before.answer, ...changes } }
          : before,
      ),
  };
}
