import { useCallback, useRef } from 'react';

/** Runs calls of one kind. Only the one that began last is answered; an earlier one is overtaken. */
export function useLatestAnswer(): <Answer>(
  call: () => Promise<Answer>,
  onAnswer: (answer: Answer) => void,
) => Promise<void> {
  const begunCount = useRef(0);
  return useCallback(async (call, onAnswer) => {
    begunCount.current += 1;
    const callNumber = begunCount.current;
    const answer = await call();
    if (callNumber === begunCount.current) onAnswer(answer);
  }, []);
}
