import { toast } from 'sonner';

/** What is only ordered is never told as done. */
export type PressAnswer = { readonly doneText: string } | { readonly orderedText: string };

/**
 * For a press that the seller sees no effect of where she made it. The line goes by itself, and the next
 * one takes its place.
 */
export function answerPress(answer: PressAnswer): void {
  // A line that is just leaving would take the next one along, had both the same id.
  if (latestId !== null) toast.dismiss(latestId);
  const settings = { duration: SHOWN_MILLISECONDS };
  latestId =
    'doneText' in answer
      ? toast.success(answer.doneText, settings)
      : toast.info(answer.orderedText, settings);
}

let latestId: ReturnType<typeof toast> | null = null;

const SHOWN_MILLISECONDS = 3000;
