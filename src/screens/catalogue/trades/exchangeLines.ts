import { japanCalendarMomentOf, japanDateTextOf } from '#screens/catalogue/fields/japanCalendar.ts';

export enum ExchangeLineKind {
  DAY_HEADING = 'DAY_HEADING',
  BOX = 'BOX',
}

/** A line of a thread's messages: one message, or the day above the first message of that day. */
export type ExchangeLine =
  | {
      readonly kind: ExchangeLineKind.DAY_HEADING;
      readonly lineIdentity: string;
      readonly dayText: string;
    }
  | {
      readonly kind: ExchangeLineKind.BOX;
      readonly lineIdentity: string;
      readonly body: string;
      readonly timeText: string;
      readonly isSentBySeller: boolean;
      readonly senderName: string | null;
    };

export function exchangeLinesOf(
  messages: readonly {
    readonly externalMessageId: string;
    readonly body: string;
    readonly sentAt: string;
    readonly isSentBySeller: boolean;
    readonly senderName: string | null;
  }[],
): readonly ExchangeLine[] {
  let dateAbove: string | null = null;
  return messages.flatMap((message, position): readonly ExchangeLine[] => {
    const sentAt = new Date(message.sentAt);
    const { month, day, hour, minute } = japanCalendarMomentOf(sentAt);
    const date = japanDateTextOf(sentAt, '-');
    const box: ExchangeLine = {
      kind: ExchangeLineKind.BOX,
      lineIdentity: `box:${position}:${message.externalMessageId}`,
      body: message.body,
      timeText: `${hour}:${String(minute).padStart(2, '0')}`,
      isSentBySeller: message.isSentBySeller,
      senderName: message.senderName,
    };
    if (date === dateAbove) return [box];
    dateAbove = date;
    const dayText = `${month}月${day}日`;
    return [{ kind: ExchangeLineKind.DAY_HEADING, lineIdentity: `day:${date}`, dayText }, box];
  });
}
