import { executorTimeText, fits } from '#shared/relayedValues.ts';
import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';

export enum MessagesTab {
  TRADE_MESSAGES = 'TRADE_MESSAGES',
  PLATFORM_NOTICES = 'PLATFORM_NOTICES',
}

/** What the seller has read on this PC. The marketplaces' own marks stay as they are. */
export type MessagesReadMarks = {
  /** Up to when everything in a tab is read: UTC with milliseconds, as the arrivals have it. */
  readonly allReadAtByTab: Readonly<Partial<Record<MessagesTab, string>>>;
  /** Messages and notices; the one opened last stands at the end. */
  readonly openedArrivalIds: readonly string[];
  /**
   * When the seller wrote the last message of a thread, by its line; the one answered last stands at the
   * end. A marketplace may list the seller's own message as something new.
   */
  readonly answeredAtByLine: Readonly<Record<string, string>>;
};

export const EMPTY_READ_MARKS: MessagesReadMarks = {
  allReadAtByTab: {},
  openedArrivalIds: [],
  answeredAtByLine: {},
};

/** Takes what was stored; whatever can't be read in it is left out. */
export function readMarksOf(storedValue: unknown): MessagesReadMarks {
  if (!isBodyObject(storedValue)) return EMPTY_READ_MARKS;
  const { allReadAtByTab, answeredAtByLine, openedArrivalIds } = storedValue;
  return {
    allReadAtByTab: isBodyObject(allReadAtByTab)
      ? Object.fromEntries(
          Object.values(MessagesTab)
            .map((tab) => [tab, allReadAtByTab[tab]])
            .filter(([, allReadAt]) => fits(executorTimeText, allReadAt)),
        )
      : {},
    openedArrivalIds: Array.isArray(openedArrivalIds)
      ? openedArrivalIds.filter((arrivalId) => typeof arrivalId === 'string')
      : [],
    answeredAtByLine: isBodyObject(answeredAtByLine)
      ? Object.fromEntries(
          Object.entries(answeredAtByLine).filter((entry): entry is [string, string] =>
            fits(executorTimeText, entry[1]),
          ),
        )
      : {},
  };
}

export function markOpened(
  readMarks: MessagesReadMarks,
  arrivalIds: readonly string[],
): MessagesReadMarks {
  const otherIds = readMarks.openedArrivalIds.filter((openedId) => !arrivalIds.includes(openedId));
  return {
    ...readMarks,
    openedArrivalIds: [...otherIds, ...arrivalIds].slice(-OPENED_ARRIVAL_ID_LIMIT),
  };
}

export function markAnswered(
  readMarks: MessagesReadMarks,
  lineIdentity: string,
  answeredAt: string,
): MessagesReadMarks {
  const { [lineIdentity]: markedAt = '', ...others } = readMarks.answeredAtByLine;
  if (markedAt >= answeredAt) return readMarks;
  return {
    ...readMarks,
    answeredAtByLine: Object.fromEntries(
      [...Object.entries(others), [lineIdentity, answeredAt]].slice(-ANSWERED_LINE_LIMIT),
    ),
  };
}

export function markAllRead(
  readMarks: MessagesReadMarks,
  tab: MessagesTab,
  until: Date,
): MessagesReadMarks {
  return {
    ...readMarks,
    allReadAtByTab: { ...readMarks.allReadAtByTab, [tab]: until.toISOString() },
  };
}

/** Nothing is news that came before the seller's own last message. */
export function isUnreadInThread(
  readMarks: MessagesReadMarks,
  lineIdentity: string,
  arrival: MarkedArrival,
): boolean {
  const answeredAt = readMarks.answeredAtByLine[lineIdentity];
  return (
    isUnreadInTab(readMarks, MessagesTab.TRADE_MESSAGES, arrival) && isAfter(arrival, answeredAt)
  );
}

export function isUnreadInTab(
  { allReadAtByTab, openedArrivalIds }: MessagesReadMarks,
  tab: MessagesTab,
  arrival: MarkedArrival,
): boolean {
  return !openedArrivalIds.includes(arrival.arrivalId) && isAfter(arrival, allReadAtByTab[tab]);
}

type MarkedArrival = {
  readonly arrivalId: string;
  readonly arrivedAt: string;
  readonly isTimedBySale?: true | undefined;
};

function isAfter(
  { arrivedAt, isTimedBySale }: MarkedArrival,
  markedAt: string | undefined,
): boolean {
  return isTimedBySale || markedAt === undefined || Date.parse(arrivedAt) > Date.parse(markedAt);
}

const OPENED_ARRIVAL_ID_LIMIT = 500;
const ANSWERED_LINE_LIMIT = 500;
