import { useRef, useState } from 'react';
import {
  type CompetingSales,
  type CompetingTradeView,
  isTradeCancelled,
  outcomeOfDoubleSaleAcknowledgement,
} from '#screens/catalogue/notifications/doubleSaleAnswer.ts';
import type { ScreenOutcome } from '#screens/catalogue/notifications/screenOutcome.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  isEndOpen,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { confirmDialog } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { WindowDismissLook } from '#screens/kit/windows/windowLooks.ts';
import type { AnswerWindowPorts } from './notificationAnswerOpening.ts';
import type { DoubleSaleAnswerServerPort } from './notificationScreenPorts.ts';
import {
  outcomeOfSaleCancellationRegistration,
  RecordedCancellationKind,
  recordedHeadOf,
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
  /** What the server may have taken although its answer got lost. */
  const openEnds = useRef(new Set<string>());

  const takeOutcome = async (
    request: string,
    answer: ServerAnswer,
    answered: ScreenOutcome,
    doneText: string,
    isSettled: (latest: CompetingSales) => boolean,
  ) => {
    if (isEndOpen(answer)) openEnds.current.add(request);
    const mayBeDone = !answered.isDone && openEnds.current.has(request);
    if (answered.shouldReread || mayBeDone) await reading.reread();
    const latest = reading.latest().record;
    setOutcome(
      mayBeDone && latest && isSettled(latest)
        ? { isDone: true, text: doneText, shouldReread: true }
        : answered,
    );
  };

  const chooseCancelledTrade = async ({ confirmation, saleId }: CompetingTradeView) => {
    const isConfirmed = await confirmDialog({
      ...confirmation,
      tone: 'danger',
      dismissLook: WindowDismissLook.QUIET,
    });
    if (!isConfirmed || !sales) return;
    const answer = await serverPort.registerCancelledTradeChoice(notificationId, saleId);
    await takeOutcome(
      `cancellation:${saleId}`,
      answer,
      outcomeOfSaleCancellationRegistration(answer),
      recordedHeadOf(RecordedCancellationKind.TRADE_CANCELLATION),
      (latest) => isTradeCancelled(latest, saleId),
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
        '確認しました。',
        ({ isUnresolved }) => !isUnresolved,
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
