import { expect, test } from 'vitest';
import { QuestionAfterCancellation } from '#screens/catalogue/sales/saleRecords.ts';
import { StockReturnState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { doneOf } from '#screens/notifications/sampleNotifications.ts';
import {
  outcomeOfSaleCancellationRegistration,
  stockReturnFollowUpOpeningOf,
} from './saleCancellationRegistration.ts';

const { KEPT, PENDING } = StockReturnState;

test.each<[keyof typeof QuestionAfterCancellation, StockReturnState, RegExp, string | undefined]>([
  [
    'ASK_WHETHER_TO_RETURN_STOCK',
    PENDING,
    /^キャンセルを記録しました。在庫を戻すかは、通知の/,
    'キャンセルを記録しました。',
  ],
  [
    'ASK_WHETHER_TO_RELIST',
    PENDING,
    /在庫を 2 戻しました。出品するかは、通知の/,
    'キャンセルを記録しました。二重売れに関わる取引だったので、在庫を 2 戻しました。',
  ],
  ['NONE', KEPT, /在庫は増えません。$/, undefined],
  ['NONE', PENDING, /売れた商品は削除されています。/, undefined],
])(
  'after %s (%s) the seller is asked here, or sent to the notification',
  (question, stockReturnState, text, recordedText) => {
    const registered = {
      saleCancellationId: 3,
      stockReturnState,
      returnedQuantity: 2,
      questionToUser: QuestionAfterCancellation[question],
    };
    expect(outcomeOfSaleCancellationRegistration(doneOf(registered))).toMatchObject({
      text: expect.stringMatching(text),
    });
    expect(stockReturnFollowUpOpeningOf(registered, 7, true)?.recordedText).toBe(recordedText);
    expect(stockReturnFollowUpOpeningOf(registered, 7, false)).toBeNull();
  },
);
