import { useCallback, useEffect, useRef, useState } from 'react';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import type { PlatformInboxPageReading } from './executorPort/executorAnswerReadings.ts';
import {
  inboxesWithNextPagesOf,
  inboxNextPageRequestsOf,
  type NextPagesOutcome,
  NO_NEXT_PAGES_OUTCOME,
  newShownLineCountOf,
  ReadMoreNextStep,
  readMoreNextStepOf,
  readMoreResultTextOf,
} from './lines/inboxReadMore.ts';
import {
  NO_SHOWN_INBOXES,
  type ShownInboxes,
  shownInboxesAfterReading,
} from './lines/shownInboxes.ts';
import type { PlatformMessagesScreenPorts } from './platformMessagesScreenPorts.ts';

type LinesOfInboxes = (
  inboxes: readonly RelayedInbox[],
) => readonly { readonly lineIdentity: string }[];

export type InboxReadingState = {
  readonly shown: ShownInboxes;
  readonly reread: () => Promise<void>;
  readonly nextPagesOutcome: NextPagesOutcome;
  readonly isReadingMore: boolean;
  /** `linesOf` makes the lines in which the seller looks for something new. */
  readonly readMore: (linesOf: LinesOfInboxes) => Promise<void>;
};

export function useInboxReading({
  inboxReading,
  messagesPort,
}: Pick<PlatformMessagesScreenPorts, 'inboxReading' | 'messagesPort'>): InboxReadingState {
  const askedReadingNumber = useRef(0);
  const [shown, setShown] = useState(() =>
    shownInboxesAfterReading(NO_SHOWN_INBOXES, inboxReading.latest(), 0),
  );
  const [nextPagesOutcome, setNextPagesOutcome] = useState(NO_NEXT_PAGES_OUTCOME);
  const [isReadingMore, setIsReadingMore] = useState(false);

  useEffect(() => {
    const takeReading = () =>
      setShown((current) =>
        shownInboxesAfterReading(current, inboxReading.latest(), askedReadingNumber.current),
      );
    const stopListening = inboxReading.listenForChange(takeReading);
    void inboxReading.reread();
    return stopListening;
  }, [inboxReading]);

  const reread = useCallback(async () => {
    askedReadingNumber.current = nextReadingNumber();
    setNextPagesOutcome(NO_NEXT_PAGES_OUTCOME);
    await inboxReading.reread();
  }, [inboxReading]);

  const readMore = async (linesOf: LinesOfInboxes): Promise<void> => {
    if (isReadingMore) return;
    setIsReadingMore(true);
    const readingNumber = askedReadingNumber.current;
    const linesBefore = linesOf(shown.inboxes);
    let { inboxes } = shown;
    for (let readPageCount = 1; ; readPageCount += 1) {
      const readings = await Promise.all(
        inboxNextPageRequestsOf(inboxes).map(({ platformAccountId, nextPagePosition }) =>
          messagesPort.readPlatformInboxPage(platformAccountId, nextPagePosition),
        ),
      );
      if (askedReadingNumber.current !== readingNumber) break;
      const { inboxPages, notAnsweredNotice, isEveryPageRead, isAnyPageRead } = passOf(readings);
      inboxes = inboxesWithNextPagesOf(inboxes, inboxPages);
      const progress = {
        readPageCount,
        isEveryPageRead,
        newShownLineCount: newShownLineCountOf(linesBefore, linesOf(inboxes)),
        hasNextPages: inboxNextPageRequestsOf(inboxes).length > 0,
      };
      if (readMoreNextStepOf(progress) === ReadMoreNextStep.READ_NEXT_PAGES) continue;
      const resultText = isAnyPageRead || readPageCount > 1 ? readMoreResultTextOf(progress) : null;
      const inboxesReadFurther = inboxes;
      setNextPagesOutcome({ inboxPages, notAnsweredNotice, resultText });
      // The newest pages may have been read again meanwhile.
      setShown((current) => ({
        ...current,
        inboxes: inboxesWithNextPagesOf(current.inboxes, inboxesReadFurther),
        isReadFurther: true,
      }));
      break;
    }
    setIsReadingMore(false);
  };

  return { shown, reread, nextPagesOutcome, isReadingMore, readMore };
}

function passOf(readings: readonly PlatformInboxPageReading[]) {
  const inboxPages = readings.flatMap((reading) => (reading.isRead ? [reading.inboxPage] : []));
  const readPages = inboxPages.filter((page) => page.inboxViewReading.isRead);
  const notAnswered = readings.find((reading) => !reading.isRead);
  return {
    inboxPages,
    notAnsweredNotice: notAnswered?.failureNotice ?? null,
    isEveryPageRead: readPages.length === readings.length,
    isAnyPageRead: readPages.length > 0,
  };
}
