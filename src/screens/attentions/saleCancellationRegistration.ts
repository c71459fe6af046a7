import {
  outcomeOfFailedAnswer,
  type ScreenOutcome,
} from '#screens/catalogue/notifications/screenOutcome.ts';
import {
  QuestionAfterCancellation,
  type SaleCancellationRegistered,
} from '#screens/catalogue/sales/saleRecords.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { StockReturnState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { STOCK_GONE_TO_SHORT_TRADE_TEXT } from './attentionAnswerSheetTexts.ts';

export enum RecordedCancellationKind {
  TRADE_CANCELLATION = 'TRADE_CANCELLATION',
  /** After the trade had ended. */
  RETURN = 'RETURN',
}

/** Leads from a recorded cancellation to the question about its stock. */
export type StockReturnFollowUpOpening = {
  readonly productId: number;
  readonly saleCancellationId: number;
  readonly recordedText: string;
};

function recordedHeadOf(kind: RecordedCancellationKind): string {
  return kind === RecordedCancellationKind.RETURN
    ? '返品を記録しました。'
    : 'キャンセルを記録しました。';
}

/** For a cancellation that a reading shows as recorded, although no answer has said so. */
export function recordedTextOf(
  kind: RecordedCancellationKind,
  isStockReturnAwaited: boolean,
): string {
  return `${recordedHeadOf(kind)}${isStockReturnAwaited ? STOCK_RETURN_GUIDE : ''}`;
}

export function outcomeOfSaleCancellationRegistration(
  answer: ServerAnswer<SaleCancellationRegistered>,
  kind = RecordedCancellationKind.TRADE_CANCELLATION,
): ScreenOutcome {
  if (answer.kind === ServerAnswerKind.DONE) {
    const text = `${recordedHeadOf(kind)}${outcomeTailOf(answer.doneBody)}`;
    return { isDone: true, text, shouldReread: true };
  }
  return outcomeOfFailedAnswer(answer);
}

/** Null when the seller is asked nothing more here. */
export function stockReturnFollowUpOpeningOf(
  registered: SaleCancellationRegistered,
  productId: number,
  canAskHere: boolean,
  kind = RecordedCancellationKind.TRADE_CANCELLATION,
): StockReturnFollowUpOpening | null {
  const { questionToUser, saleCancellationId } = registered;
  if (!canAskHere || questionToUser === QuestionAfterCancellation.NONE) return null;
  return {
    productId,
    saleCancellationId,
    recordedText: `${recordedHeadOf(kind)}${FACT_TEXTS[questionToUser](registered)}`,
  };
}

/** Without a question here, the seller is sent to the one that the notification asks. */
function outcomeTailOf(registered: SaleCancellationRegistered): string {
  const { questionToUser } = registered;
  switch (questionToUser) {
    case QuestionAfterCancellation.ASK_WHETHER_TO_RETURN_STOCK:
      return STOCK_RETURN_GUIDE;
    case QuestionAfterCancellation.ASK_WHETHER_TO_RELIST:
      return `${FACT_TEXTS[questionToUser](registered)}出品するかは、通知の「対応する」で選んでください。`;
    case QuestionAfterCancellation.ASK_WHERE_TO_RETURN_STOCK:
      return '売れた種類は削除されているので、在庫を戻す先は、通知の「対応する」で選んでください。';
    case QuestionAfterCancellation.NONE:
      // Nobody is asked about a product that is there no more.
      return registered.stockReturnState === StockReturnState.PENDING
        ? '売れた商品は削除されています。もう一度売るときは、新しく出品してください。'
        : STOCK_GONE_TO_SHORT_TRADE_TEXT;
  }
}

const STOCK_RETURN_GUIDE = '在庫を戻すかは、通知の「対応する」で選んでください。';

const FACT_TEXTS = {
  [QuestionAfterCancellation.ASK_WHETHER_TO_RETURN_STOCK]: () => '',
  [QuestionAfterCancellation.ASK_WHETHER_TO_RELIST]: ({
    returnedQuantity,
  }: SaleCancellationRegistered) =>
    `二重売れに関わる取引だったので、在庫を ${returnedQuantity} 戻しました。`,
  [QuestionAfterCancellation.ASK_WHERE_TO_RETURN_STOCK]: () => '売れた種類は削除されています。',
};
