import { ReceiptJapaneseYenIcon } from 'lucide-react';
import { useEffect, useId, useRef } from 'react';
import type { ListedMessageThread } from '#screens/catalogue/trades/messageLines.ts';
import {
  TRADE_NAME_TAG_WORDS,
  type TradeNameTagSource,
} from '#screens/catalogue/trades/tradeNameTag.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { TradeNameTagLine } from '#screens/kit/tradesAndListings/TradeNameTagLine.tsx';
import { messageLineClassOf, UnreadDot } from '../messageLineLooks.tsx';
import type { ObserveLine } from './useLazyThreadReadings.ts';
import { useNameTagOf } from './useNameTagOf.ts';

type LineInputs = {
  readonly source: TradeNameTagSource;
  readonly now: Date;
  readonly isOpened: boolean;
  readonly onOpen: () => void;
};

export function TradeMessageLine({
  listedOne: { isUnread, lastText, lineIdentity, timeText },
  source,
  now,
  isOpened,
  onOpen,
  observeLine,
}: LineInputs & {
  readonly listedOne: ListedMessageThread;
  readonly observeLine: ObserveLine;
}) {
  const line = useRef<HTMLLIElement>(null);
  const [nameTag, markPhotoUnreadable] = useNameTagOf(source, now);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the watch reads the identity off the element
  useEffect(
    () => (line.current ? observeLine(line.current) : undefined),
    [observeLine, lineIdentity],
  );
  return (
    <li ref={line} data-line-identity={lineIdentity}>
      <button
        type="button"
        aria-current={isOpened}
        data-unread={isUnread}
        onClick={onOpen}
        className={messageLineClassOf(isOpened)}
      >
        {isUnread && <UnreadDot />}
        <TradeNameTagLine
          nameTag={nameTag}
          isUnread={isUnread}
          metaEnd={
            <span
              className={cn(
                'text-xs tabular-nums',
                isUnread ? 'font-semibold text-ink' : 'text-ink-faint',
              )}
            >
              {timeText}
            </span>
          }
          thirdLine={<span className="truncate text-xs text-ink-soft">{lastText}</span>}
          onPhotoUnreadable={markPhotoUnreadable}
        />
      </button>
    </li>
  );
}

/** The trade with which the screen was opened stands above the list, whether or not the list has it. */
export function FromSaleFrame({ source, now, isOpened, onOpen }: LineInputs) {
  const headingId = useId();
  const [nameTag, markPhotoUnreadable] = useNameTagOf(source, now);
  const { soldDateText, tradeBadge } = nameTag;
  return (
    <section aria-labelledby={headingId} className="border-b border-line">
      <h2
        id={headingId}
        className="flex items-center gap-1.5 px-4 pt-3 text-xs font-semibold text-ink-soft"
      >
        <ReceiptJapaneseYenIcon aria-hidden="true" className="size-4 text-mark" />
        {TRADE_NAME_TAG_WORDS.fromSaleFrameTitle}
      </h2>
      <button
        type="button"
        aria-current={isOpened}
        onClick={onOpen}
        className={messageLineClassOf(isOpened)}
      >
        <TradeNameTagLine
          nameTag={nameTag}
          isUnread={false}
          metaEnd={null}
          thirdLine={
            soldDateText !== null && (
              <span className="truncate text-xs text-ink-soft">
                {[soldDateText, ...(tradeBadge ? [tradeBadge.label] : [])].join('・')}
              </span>
            )
          }
          onPhotoUnreadable={markPhotoUnreadable}
        />
      </button>
    </section>
  );
}
