import { useCallback, useEffect, useRef, useState } from 'react';

type OpenQuestion<Question, Answer> = {
  readonly question: Question;
  readonly answer: (answer: Answer | null) => void;
};

/**
 * Holds the one question that a part of the page has open. Everybody who asks gets an answer: null when the
 * seller gives up, when another question takes the place, and when the page goes.
 */
export function useOpenQuestion<Question, Answer>(): {
  readonly question: Question | null;
  readonly ask: (question: Question) => Promise<Answer | null>;
  readonly settle: (answer: Answer | null) => void;
} {
  const latest = useRef<OpenQuestion<Question, Answer> | null>(null);
  const [shown, setShown] = useState(latest.current);

  const replaceBy = useCallback(
    (next: OpenQuestion<Question, Answer> | null, answer: Answer | null) => {
      const settled = latest.current;
      latest.current = next;
      setShown(next);
      settled?.answer(answer);
    },
    [],
  );
  useEffect(() => () => replaceBy(null, null), [replaceBy]);

  return {
    question: shown?.question ?? null,
    ask: useCallback(
      (question) => {
        const { promise, resolve } = Promise.withResolvers<Answer | null>();
        replaceBy({ question, answer: resolve }, null);
        return promise;
      },
      [replaceBy],
    ),
    settle: useCallback((answer) => replaceBy(null, answer), [replaceBy]),
  };
}
