import { useMemo } from 'react';
import type { DeclaredPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { listingOfLine, NOT_READ_LISTING } from '#screens/catalogue/trades/listingAnswers.ts';
import type { ListedMessageThread, OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import type { TradeFromSale } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import type { TradeNameTagSource } from '#screens/catalogue/trades/tradeNameTag.ts';
import type { PlatformMessagesScreenPorts } from '../platformMessagesScreenPorts.ts';
import {
  partnerNameOf,
  platformPhotoOf,
  type ThreadFacts,
  threadWithReadProductFactsOf,
} from './threadFacts.ts';
import {
  listingOfLineWithTradeFromSale,
  listingOfTradeFromSale,
  openedThreadOfTradeFromSale,
} from './tradeOpenedFromSale.ts';
import {
  type ObserveLine,
  useLazyThreadReadings,
  useShownLineIdentities,
} from './useLazyThreadReadings.ts';
import { useListingAnswers } from './useListingAnswers.ts';

export type NameTagsOfScreen = {
  readonly sourceByLine: ReadonlyMap<string, TradeNameTagSource>;
  /** Tells of the trade with which the screen was opened. */
  readonly fromSaleSource: TradeNameTagSource | null;
  readonly now: Date;
  readonly observeLine: ObserveLine;
  readonly onThreadFactsRead: (lineIdentity: string, facts: ThreadFacts) => void;
};

/** What is known of the threads on the screen: from the inboxes, from the server, from the threads. */
export function useNameTagsOfScreen(
  ports: PlatformMessagesScreenPorts,
  platforms: readonly DeclaredPlatform[],
  screen: {
    readonly inboxesGeneration: number;
    readonly listedTrades: readonly ListedMessageThread[];
    readonly tradeFromSale: TradeFromSale | null;
    readonly openedLineIdentity: string | null;
  },
): NameTagsOfScreen {
  const { inboxesGeneration, listedTrades, tradeFromSale, openedLineIdentity } = screen;
  const isPortPresent = ports.listingPageProductsPort !== undefined;
  const fromSaleThread = useMemo(
    () => tradeFromSale && openedThreadOfTradeFromSale(tradeFromSale, platforms),
    [tradeFromSale, platforms],
  );
  const answers = useListingAnswers(
    ports,
    inboxesGeneration,
    useAskedThreads(fromSaleThread, listedTrades),
  );
  const lines = useMemo(
    () =>
      listedTrades.map((line) => ({
        ...line,
        listing: listingOfLineWithTradeFromSale(
          listingOfLine(answers, line, isPortPresent),
          line.lineIdentity,
          tradeFromSale,
        ),
      })),
    [listedTrades, answers, isPortPresent, tradeFromSale],
  );
  const { shownLineIdentities, observeLine } = useShownLineIdentities();
  const { factsOfThreads, recordThreadFacts } = useLazyThreadReadings(
    ports,
    lines,
    shownLineIdentities,
    openedLineIdentity,
  );
  const sourceByLine = useMemo(
    () =>
      new Map(
        lines.map((line): [string, TradeNameTagSource] => [
          line.lineIdentity,
          {
            thread: threadWithReadProductFactsOf(
              { ...line, partnerName: partnerNameOf(line, factsOfThreads) },
              factsOfThreads.get(line.lineIdentity),
            ),
            listing: line.listing,
            platformPhoto: platformPhotoOf(line, factsOfThreads),
          },
        ]),
      ),
    [lines, factsOfThreads],
  );
  return {
    sourceByLine,
    fromSaleSource: fromSaleThread &&
      tradeFromSale && {
        thread: { ...fromSaleThread, partnerName: partnerNameOf(fromSaleThread, factsOfThreads) },
        listing: listingOfTradeFromSale(
          listingOfLine(answers, fromSaleThread, isPortPresent),
          tradeFromSale,
        ),
        platformPhoto: { photoUrl: null, isWaiting: false },
      },
    now: ports.clock.now(),
    observeLine,
    onThreadFactsRead: recordThreadFacts,
  };
}

export function useAskedThreads(
  fromSaleThread: OpenedThread | null,
  listedTrades: readonly ListedMessageThread[],
): readonly OpenedThread[] {
  return useMemo(
    () =>
      fromSaleThread
        ? [
            fromSaleThread,
            ...listedTrades.filter(
              ({ lineIdentity }) => lineIdentity !== fromSaleThread.lineIdentity,
            ),
          ]
        : listedTrades,
    [fromSaleThread, listedTrades],
  );
}

/** For a thread that is no longer listed. */
export function nameTagSourceOfThread(thread: OpenedThread): TradeNameTagSource {
  return {
    thread,
    listing: NOT_READ_LISTING,
    platformPhoto: { photoUrl: null, isWaiting: false },
  };
}
