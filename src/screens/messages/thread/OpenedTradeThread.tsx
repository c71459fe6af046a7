import { useLayoutEffect, useRef } from 'react';
import { exchangeLinesOf } from '#screens/catalogue/trades/exchangeLines.ts';
import type { OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import type { TradeNameTagSource } from '#screens/catalogue/trades/tradeNameTag.ts';
import { MessageExchange } from '#screens/kit/answers/MessageExchange.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { ThreadReadingOnScreen } from '../executorPort/executorAnswerReadings.ts';
import {
  OpenedThreadBodyKind,
  type OpenedThreadView,
  openedThreadViewOf,
} from '../executorPort/openedThreadView.ts';
import type { PlatformMessagesScreenPorts } from '../platformMessagesScreenPorts.ts';
import { OpenedThreadLoading, OpenedTradeHead, QuietLine } from './openedThreadPieces.tsx';
import { TradeReplyArea } from './TradeReplyArea.tsx';
import { type ThreadReadingTiming, useThreadReading } from './useThreadReading.ts';

/** The messages of a trade or an inquiry, and the seller's reply. Drawn anew for each line. */
export function OpenedTradeThread({
  ports,
  listedOne,
  nameTagSource,
  timing,
  onBack,
}: {
  readonly ports: PlatformMessagesScreenPorts;
  readonly listedOne: OpenedThread;
  readonly nameTagSource: TradeNameTagSource;
  readonly timing: ThreadReadingTiming;
  readonly onBack: () => void;
}) {
  const { canRead, canReply, itemName, pageUrl, platform } = listedOne;
  const { record, notice } = useThreadReading(ports, listedOne, timing);
  const threadReading = record ?? (notice && { isRead: false as const, failureNotice: notice });
  const view = openedThreadViewOf(
    { platformName: platform.platformName, canRead, canReply },
    threadReading,
  );
  return (
    <section aria-label={itemName} className="flex min-h-full flex-col bg-white">
      <OpenedTradeHead
        source={nameTagSource}
        platformPageUrl={view.isOpenOnPlatformShown ? pageUrl : null}
        now={ports.clock.now()}
        onBack={onBack}
      />
      <div className="flex flex-1 flex-col px-4">
        <div className="flex-1 py-4">
          {timing.isHeld ? (
            <OpenedThreadLoading />
          ) : (
            <OpenedThreadBody threadReading={threadReading} openedView={view} />
          )}
        </div>
        {record && notice && <ScreenNoticeLine notice={notice} tone="warning" />}
        {!timing.isHeld && (
          <TradeReplyArea ports={ports} listedOne={listedOne} replyAreaKind={view.replyAreaKind} />
        )}
      </div>
      <NewestMessageInView messageCount={record?.messages.length ?? 0} />
    </section>
  );
}

export function OpenedThreadBody({
  threadReading,
  openedView: { bodyKind, quietText },
}: {
  readonly threadReading: ThreadReadingOnScreen | null;
  readonly openedView: OpenedThreadView;
}) {
  if (bodyKind === OpenedThreadBodyKind.LOADING) return <OpenedThreadLoading />;
  if (threadReading && !threadReading.isRead) {
    return (
      <ScreenNoticeLine notice={threadReading.failureNotice} tone="warning" textSize="reading" />
    );
  }
  return bodyKind === OpenedThreadBodyKind.MESSAGES && threadReading ? (
    <MessageExchange
      lines={exchangeLinesOf(threadReading.messages)}
      exchangeLabel="この取引のメッセージ"
    />
  ) : (
    <QuietLine>{quietText ?? ''}</QuietLine>
  );
}

/** The newest message stands last. */
function NewestMessageInView({ messageCount }: { readonly messageCount: number }) {
  const end = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (messageCount > 0) end.current?.scrollIntoView({ block: 'end' });
  }, [messageCount]);
  return <div ref={end} />;
}
