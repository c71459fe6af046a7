import { toast } from 'sonner';

/** What is only ordered is never told as done. */
export type PressAnswer = { readonly doneText: string } | { readonly orderedText: string };

/**
 * For a press that the seller sees no effect of where she made it. The line goes by itself, and the next
 * one takes its place.
 */
export function answerPress(answer: PressAnswer): void {
  const settings = { id: 'press-answer', duration: SHOWN_MILLISECONDS };
  if ('doneText' in answer) toast.success(answer.doneText, settings);
  else toast.info(answer.orderedText, settings);
}

const SHOWN_MILLISECONDS = 3000;
