import type { ReactNode } from 'react';
import { type ExchangeLine, ExchangeLineKind } from '#screens/catalogue/trades/exchangeLines.ts';
import { cn } from '#screens/kit/basics/cn.ts';

export enum ExchangeBoxTone {
  PARTNER = 'PARTNER',
  SELLER = 'SELLER',
  /** A deleted public comment. */
  QUIET = 'QUIET',
}

type ExchangeBubbleInputs = {
  readonly isSentBySeller: boolean;
  readonly senderName: string | null;
  readonly body: string;
  readonly timeText: string;
  readonly tone: ExchangeBoxTone;
  /** Such as a button that deletes the message. */
  readonly besideBox?: ReactNode;
};

/** A trade's messages as a dated conversation. */
export function MessageExchange({
  lines,
  exchangeLabel,
}: {
  readonly lines: readonly ExchangeLine[];
  readonly exchangeLabel: string;
}) {
  return (
    <ol aria-label={exchangeLabel} className="flex flex-col gap-3">
      {lines.map((line) =>
        line.kind === ExchangeLineKind.DAY_HEADING ? (
          <li key={line.lineIdentity} className="pt-2 text-center text-xs text-ink-faint">
            {line.dayText}
          </li>
        ) : (
          <ExchangeBubble
            key={line.lineIdentity}
            isSentBySeller={line.isSentBySeller}
            senderName={line.isSentBySeller ? null : line.senderName}
            body={line.body}
            timeText={line.timeText}
            tone={line.isSentBySeller ? ExchangeBoxTone.SELLER : ExchangeBoxTone.PARTNER}
          />
        ),
      )}
    </ol>
  );
}

/** One message. Stands in a list. */
export function ExchangeBubble({
  isSentBySeller,
  senderName,
  body,
  timeText,
  tone,
  besideBox,
}: ExchangeBubbleInputs) {
  return (
    <li
      data-exchange-side={isSentBySeller ? 'seller' : 'partner'}
      className={cn('flex flex-col gap-1', isSentBySeller ? 'items-end' : 'items-start')}
    >
      {senderName !== null && <span className="text-xs text-ink-faint">{senderName}</span>}
      <div
        className={cn('flex max-w-4/5 items-center gap-1', isSentBySeller && 'flex-row-reverse')}
      >
        <p
          className={cn(
            'min-w-0 rounded-xl border px-3 py-2 text-sm leading-[1.375rem] wrap-anywhere whitespace-pre-wrap',
            CLASS_OF_TONE[tone],
          )}
        >
          {body}
        </p>
        {besideBox}
      </div>
      <span className="text-2xs text-ink-faint tabular-nums">{timeText}</span>
    </li>
  );
}

const CLASS_OF_TONE: Readonly<Record<ExchangeBoxTone, string>> = {
  [ExchangeBoxTone.PARTNER]: 'border-line bg-white',
  [ExchangeBoxTone.SELLER]: 'border-fill bg-fill',
  [ExchangeBoxTone.QUIET]: 'border-hover bg-hover text-ink-faint',
};
