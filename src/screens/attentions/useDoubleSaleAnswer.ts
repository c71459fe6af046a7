import { useState } from 'react';
import {
  type CompetingSales,
  isTradeCancelled,
  outcomeOfDoubleSaleAcknowledgement,
  tradesChangedNoticeOf,
} from '#screens/catalogue/notifications/doubleSaleAnswer.ts';
import type { ScreenOutcome } from '#screens/catalogue/notifications/screenOutcome.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { LostAnswers, SettledBy } from '#screens/catalogue/serverAnswers/lostAnswers.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { AnswerWindowPorts } from './notificationAnswerOpening.ts';
import type { DoubleSaleAnswerServerPort } from './notificationScreenPorts.ts';
import {
  outcomeOfSaleCancellationRegistration,
  RecordedCancellationKind,
  recordedTextOf,
  type StockReturnFollowUpOpening,
  stockReturnFollowUpOpeningOf,
} from './saleCancellationRegistration.ts';

/** What the seller answers about trades that compete for the same stock. */
export function useDoubleSaleAnswer(
  notificationId: number,
  serverPort: DoubleSaleAnswerServerPort,
  acknowledgementPort: AnswerWindowPorts['doubleSaleAcknowledgementPort'],
  canFollowUp: boolean,
) {
  const [reading] = useState(() =>
    newServerReading(() => serverPort.readCompetingSales(notificationId)),
  );
  const { record: sales, notice: readingNotice } = useRecordReading(reading);
  const [outcome, setOutcome] = useState<ScreenOutcome | null>(null);
  const [followUpOpening, setFollowUpOpening] = useState<StockReturnFollowUpOpening | null>(null);
  const [lostAnswers] = useState(() => new LostAnswers());

  const takeOutcome = async (
    request: string,
    answer: ServerAnswer,
    answered: ScreenOutcome,
    isSettled: (latest: CompetingSales) => boolean,
    doneTextOf: (latest: CompetingSales) => string,
  ) => {
    const settledBy = await lostAnswers.rereadAfter(request, answer, reading, isSettled);
    const latest = reading.latest().record;
    setOutcome(
      latest && answer.kind !== ServerAnswerKind.DONE && settledBy !== SettledBy.NOBODY
        ? { isDone: true, text: doneTextOf(latest), shouldReread: true }
        : answered,
    );
  };

  const chooseCancelledTrade = async (saleId: number) => {
    if (!sales) return;
    // If another window has told of a cancelled trade since, the server would take this one for cancelled, too.
    const notice = await reading.noticeBeforeSending((latest) =>
      latest.unresolvedShortage === sales.unresolvedShortage || isTradeCancelled(latest, saleId)
        ? null
        : tradesChangedNoticeOf(latest),
    );
    if (notice) {
      setOutcome({ isDone: false, notice, shouldReread: true });
      return;
    }
    // Selvio may have read the cancellation on the marketplace before the seller tells it.
    const { record: latestSales } = reading.latest();
    if (latestSales && isTradeCancelled(latestSales, saleId)) {
      setOutcome({ isDone: true, text: cancelledTextOf(latestSales, saleId), shouldReread: true });
      return;
    }
    const answer = await serverPort.registerCancelledTradeChoice(notificationId, saleId);
    await takeOutcome(
      `cancellation:${saleId}`,
      answer,
      outcomeOfSaleCancellationRegistration(answer),
      (latest) => isTradeCancelled(latest, saleId),
      (latest) => cancelledTextOf(latest, saleId),
    );
    if (answer.kind === ServerAnswerKind.DONE) {
      setFollowUpOpening(
        stockReturnFollowUpOpeningOf(answer.doneBody, sales.productId, canFollowUp),
      );
    }
  };

  const acknowledge =
    acknowledgementPort &&
    (async () => {
      if (!sales) return;
      const answer = await acknowledgementPort.acknowledgeDoubleSale(
        notificationId,
        sales.unresolvedShortage,
      );
      await takeOutcome(
        'acknowledgement',
        answer,
        outcomeOfDoubleSaleAcknowledgement(answer),
        ({ isUnresolved }) => !isUnresolved,
        () => '確認しました。',
      );
    });

  return {
    sales,
    readingNotice,
    reread: reading.reread,
    outcome,
    followUpOpening,
    chooseCancelledTrade,
    acknowledge,
  };
}

function cancelledTextOf({ competingSales }: CompetingSales, saleId: number): string {
  const isStockReturnAwaited = competingSales.some((one) => one.saleId === saleId);
  return recordedTextOf(RecordedCancellationKind.TRADE_CANCELLATION, isStockReturnAwaited);
}
