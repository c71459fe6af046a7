import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import { type ReadingAnswer, RecordReading } from './recordReading.ts';

export type ReadPage<Content> = {
  readonly place: PagePlace;
  readonly content: Content;
  /** Texts that tell how long ago something happened count from this moment. */
  readonly readAt: Date;
};

/** A new record each time that the seller goes to a page, even to the same one. */
type PagePlace = { readonly offset: number };

/** A list of the server, one page at a time. */
export type PagedReading<Content> = {
  readonly reading: RecordReading<ReadPage<Content>>;
  /** What is shown stays until the other page is read. */
  readonly stepTo: (offset: number) => Promise<void>;
};

export function newPagedReading<Content>({
  clock = SYSTEM_CLOCK,
  pageSize,
  read,
  totalCountOf,
}: {
  readonly clock?: { readonly now: () => Date };
  readonly pageSize: number;
  /** Gets what the seller sees of the page already. */
  readonly read: (offset: number, shown: Content | null) => Promise<ServerAnswer<Content>>;
  readonly totalCountOf: (content: Content) => number;
}): PagedReading<Content> {
  let wantedPlace: PagePlace = { offset: 0 };
  const readPage = async (): Promise<ReadingAnswer<ReadPage<Content>>> => {
    const place = wantedPlace;
    const shown = reading.latest().record;
    const answer = await read(place.offset, shown?.place === place ? shown.content : null);
    const isStillWanted = place === wantedPlace;
    if (answer.kind !== ServerAnswerKind.DONE) {
      if (shown && isStillWanted) wantedPlace = shown.place;
      return { isRead: false, notice: noticeOfFailedAnswer(answer) };
    }
    const content = answer.doneBody;
    const totalCount = totalCountOf(content);
    if (place.offset === 0 || place.offset < totalCount) {
      return { isRead: true, record: { place, content, readAt: clock.now() } };
    }
    // The list became shorter, and the page has gone.
    if (isStillWanted) wantedPlace = { offset: Math.max(0, totalCount - pageSize) };
    return readPage();
  };
  const reading = new RecordReading(readPage);
  const stepTo = (offset: number) => {
    wantedPlace = { offset };
    return reading.reread();
  };
  return { reading, stepTo };
}
