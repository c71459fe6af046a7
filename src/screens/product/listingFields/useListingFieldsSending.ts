import { useState } from 'react';
import { type SaveAnswer, SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { saveEndOfAnswer } from '#screens/catalogue/saving/saveEndOfAnswer.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
  withoutNotice,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';

export type ListingFieldsSending = {
  readonly isSending: boolean;
  /** Why the last sending failed. */
  readonly notice: CustomerNotice | null;
  readonly clearNotice: () => void;
  readonly send: (edit: () => Promise<ServerAnswer>, isChosen: boolean) => Promise<SaveAnswer>;
};

/** Sends values of one marketplace's listing fields. */
export function useListingFieldsSending(platformName: string): ListingFieldsSending {
  const [isSending, setIsSending] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const isShown = useIsShown();

  const send: ListingFieldsSending['send'] = async (edit, isChosen) => {
    setNotice(null);
    setIsSending(true);
    const answer = await edit();
    setIsSending(false);
    if (answer.kind === ServerAnswerKind.DONE) return SaveEnd.SAVED;
    const failureNotice = noticeOfFailedAnswer(answer, { platformName });
    setNotice(failureNotice);
    const end = saveEndOfAnswer(answer);
    // A refused choice goes back while the seller sees the notice. Out of view it stays, to be told as unsaved.
    const isTakenBack = end === SaveEnd.REFUSED && isChosen && isShown.current;
    return {
      end: isTakenBack ? SaveEnd.DECLINED : end,
      notice: failureNotice,
      onFoundSaved: () => setNotice(withoutNotice(failureNotice)),
    };
  };
  return { isSending, notice, clearNotice: () => setNotice(null), send };
}
