import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import type { DeclaredPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { InboxPage } from '../executorPort/executorAnswerReadings.ts';
import { type InboxFailureNotice, inboxFailureNoticesOf } from './inboxFailureNotices.ts';

/** How many pages of each inbox one press may read while nothing new shows. */
export const READ_MORE_PAGE_LIMIT = 5;

export enum ReadMoreNextStep {
  READ_NEXT_PAGES = 'READ_NEXT_PAGES',
  STOP = 'STOP',
}

/** What the last reading of further pages left to tell. */
export type NextPagesOutcome = {
  readonly inboxPages: readonly InboxPage[];
  readonly notAnsweredNotice: CustomerNotice | null;
  readonly resultText: string | null;
};

export const NO_NEXT_PAGES_OUTCOME: NextPagesOutcome = {
  inboxPages: [],
  notAnsweredNotice: null,
  resultText: null,
};

export function inboxNextPageRequestsOf(inboxes: readonly RelayedInbox[]): readonly {
  readonly platformAccountId: number;
  readonly nextPagePosition: string;
}[] {
  return inboxes.flatMap(({ platformAccountId, inboxViewReading }) =>
    inboxViewReading.isRead && inboxViewReading.read.nextPagePosition !== null
      ? [{ platformAccountId, nextPagePosition: inboxViewReading.read.nextPagePosition }]
      : [],
  );
}

/** Each inbox with the page that continues it. A page that failed can be asked for again. */
export function inboxesWithNextPagesOf(
  inboxes: readonly RelayedInbox[],
  pages: readonly InboxPage[],
): readonly RelayedInbox[] {
  return inboxes.map((inbox) => {
    const page = pages.find(
      ({ platformAccountId }) => platformAccountId === inbox.platformAccountId,
    );
    if (!inbox.inboxViewReading.isRead || !page?.inboxViewReading.isRead) return inbox;
    const { tradeMessageArrivals, platformNotices } = inbox.inboxViewReading.read;
    const { read: continuation } = page.inboxViewReading;
    return {
      ...inbox,
      inboxViewReading: {
        isRead: true,
        read: {
          tradeMessageArrivals: continuedBy(
            tradeMessageArrivals,
            continuation.tradeMessageArrivals,
            (arrival) => arrival.externalArrivalId,
          ),
          platformNotices: continuedBy(
            platformNotices,
            continuation.platformNotices,
            (notice) => notice.externalNoticeId,
          ),
          nextPagePosition: continuation.nextPagePosition,
        },
      },
    };
  });
}

export function inboxPageFailureNoticesOf(
  inboxes: readonly RelayedInbox[],
  pages: readonly InboxPage[],
  platforms: readonly DeclaredPlatform[],
): readonly InboxFailureNotice[] {
  const inboxesWithPage = inboxes.flatMap((inbox) =>
    pages
      .filter(({ platformAccountId }) => platformAccountId === inbox.platformAccountId)
      .map(({ inboxViewReading }) => ({ ...inbox, inboxViewReading })),
  );
  return inboxFailureNoticesOf(inboxesWithPage, platforms);
}

/** Goes on while the pages only brought older messages of threads that were listed already. */
export function readMoreNextStepOf(progress: {
  readonly readPageCount: number;
  readonly isEveryPageRead: boolean;
  readonly newShownLineCount: number;
  readonly hasNextPages: boolean;
}): ReadMoreNextStep {
  return progress.newShownLineCount === 0 &&
    progress.hasNextPages &&
    progress.readPageCount < READ_MORE_PAGE_LIMIT &&
    progress.isEveryPageRead
    ? ReadMoreNextStep.READ_NEXT_PAGES
    : ReadMoreNextStep.STOP;
}

export function newShownLineCountOf(
  linesBefore: readonly { readonly lineIdentity: string }[],
  linesAfter: readonly { readonly lineIdentity: string }[],
): number {
  const identitiesBefore = new Set(linesBefore.map(({ lineIdentity }) => lineIdentity));
  return linesAfter.filter(({ lineIdentity }) => !identitiesBefore.has(lineIdentity)).length;
}

export function readMoreResultTextOf({
  newShownLineCount,
  hasNextPages,
}: {
  readonly newShownLineCount: number;
  readonly hasNextPages: boolean;
}): string {
  if (newShownLineCount > 0) return `${newShownLineCount} 件のメッセージを読み込みました。`;
  return hasNextPages
    ? '読み込んだ続きに、新しいメッセージはありませんでした。「さらに読み込む」で、もっと前を読み込めます。'
    : 'これより前のメッセージはありません。';
}

function continuedBy<Element>(
  elements: readonly Element[],
  continuation: readonly Element[],
  idOf: (element: Element) => string,
): readonly Element[] {
  const knownIds = new Set(elements.map(idOf));
  return [...elements, ...continuation.filter((element) => !knownIds.has(idOf(element)))];
}
