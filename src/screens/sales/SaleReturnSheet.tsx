import { useRef, useState } from 'react';
import type { NotificationAnswerPorts } from '#screens/attentions/notificationScreenPorts.ts';
import { StockReturnFollowUp } from '#screens/attentions/StockReturnFollowUp.tsx';
import {
  outcomeOfSaleCancellationRegistration,
  RecordedCancellationKind,
  recordedTextOf,
  type StockReturnFollowUpOpening,
  stockReturnFollowUpOpeningOf,
} from '#screens/attentions/saleCancellationRegistration.ts';
import {
  AnswerSheetOperationTone,
  answerSheetStepTextOf,
} from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import type { ScreenOutcome } from '#screens/catalogue/notifications/screenOutcome.ts';
import type { SoldSale, SoldSales } from '#screens/catalogue/sales/saleRecords.ts';
import { LostAnswers, SettledBy } from '#screens/catalogue/serverAnswers/lostAnswers.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  japanDateTimeTextOf,
  SALE_RETURN_CONFIRMATION,
  StockReturnState,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  AnswerSheet,
  AnswerSheetDoneTexts,
} from '#screens/kit/answers/AnswerSheet.tsx';
import {
  AnswerSheetActions,
  AnswerSheetCloseActions,
} from '#screens/kit/answers/AnswerSheetActions.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { SalesReading } from './salesReading.ts';
import type { SalesServerPort } from './salesScreenPorts.ts';

const { RETURN } = RecordedCancellationKind;

/** Records that the buyer sent the item back, and goes on to ask about its stock. Open while it is drawn. */
export function SaleReturnSheet({
  sale,
  serverPort,
  salesReading,
  followUpPorts,
  onClose,
}: {
  readonly sale: SoldSale;
  readonly serverPort: Pick<SalesServerPort, 'registerSaleReturn'>;
  readonly salesReading: SalesReading<SoldSales>;
  readonly followUpPorts: NotificationAnswerPorts | undefined;
  readonly onClose: () => void;
}) {
  const { platformName, productName, variationName } = sale;
  const { isSending, outcome, followUpOpening, register } = useReturnRegistration(
    sale,
    serverPort,
    salesReading,
    followUpPorts !== undefined,
  );
  const isRecorded = outcome?.isDone === true;
  return (
    <AnswerSheet
      isOpen
      onClose={onClose}
      title={isRecorded ? '返品された取引の対応' : SALE_RETURN_CONFIRMATION.title}
      stepText={
        followUpPorts && answerSheetStepTextOf({ ordinal: isRecorded ? 2 : 1, totalCount: 2 })
      }
      subject={{
        name: variationName ? `${productName}（${variationName}）` : productName,
        detail: `${platformName}・${japanDateTimeTextOf(sale.soldAt)} に売れました`,
      }}
      subjectPlatform={sale}
    >
      {!isRecorded && (
        <>
          {outcome && <ScreenNoticeLine notice={outcome.notice} />}
          <p className={ANSWER_SHEET_LEAD_CLASS}>
            {followUpPorts
              ? SALE_RETURN_CONFIRMATION.description
              : SALE_RETURN_CONFIRMATION.descriptionWithoutFollowUp}
          </p>
          <AnswerSheetActions
            decidingOperation={{
              label: isSending ? '送っています…' : SALE_RETURN_CONFIRMATION.confirmLabel,
              onPress: () => void register(),
              tone: AnswerSheetOperationTone.DANGER,
              isSending,
            }}
            onDismiss={onClose}
          />
        </>
      )}
      {isRecorded &&
        (followUpOpening && followUpPorts ? (
          <StockReturnFollowUp
            opening={followUpOpening}
            fallbackText={outcome.text}
            ports={followUpPorts}
            onClose={onClose}
          />
        ) : (
          <>
            <AnswerSheetDoneTexts texts={[outcome.text]} />
            <AnswerSheetCloseActions onClose={onClose} />
          </>
        ))}
    </AnswerSheet>
  );
}

function useReturnRegistration(
  { productId, saleId }: SoldSale,
  serverPort: Pick<SalesServerPort, 'registerSaleReturn'>,
  salesReading: SalesReading<SoldSales>,
  canFollowUp: boolean,
) {
  const [isSending, setIsSending] = useState(false);
  const [outcome, setOutcome] = useState<ScreenOutcome | null>(null);
  const [followUpOpening, setFollowUpOpening] = useState<StockReturnFollowUpOpening | null>(null);
  const isUnderWay = useRef(false);
  const [lostAnswers] = useState(() => new LostAnswers());

  const register = async () => {
    if (isUnderWay.current) return;
    isUnderWay.current = true;
    setIsSending(true);
    const answer = await serverPort.registerSaleReturn(saleId);
    const cancellationIn = ({ sales }: SoldSales) =>
      sales.find((one) => one.saleId === saleId)?.cancellation ?? null;
    const settledBy = await lostAnswers.rereadAfter(
      'return',
      answer,
      salesReading,
      ({ content }) => cancellationIn(content) !== null,
    );
    isUnderWay.current = false;
    setIsSending(false);
    if (answer.kind === ServerAnswerKind.DONE) {
      setFollowUpOpening(
        stockReturnFollowUpOpeningOf(answer.doneBody, productId, canFollowUp, RETURN),
      );
    }
    const { record } = salesReading.latest();
    // The server's answer got lost, or another window has recorded the return.
    const isRecordedAllTheSame =
      answer.kind !== ServerAnswerKind.DONE && settledBy !== SettledBy.NOBODY;
    const isStockReturnAwaited =
      record !== null &&
      cancellationIn(record.content)?.stockReturnState === StockReturnState.PENDING;
    setOutcome(
      isRecordedAllTheSame
        ? { isDone: true, text: recordedTextOf(RETURN, isStockReturnAwaited), shouldReread: true }
        : outcomeOfSaleCancellationRegistration(answer, RETURN),
    );
  };

  return { isSending, outcome, followUpOpening, register };
}
