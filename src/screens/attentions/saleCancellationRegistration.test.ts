import { expect, test } from 'vitest';
import { QuestionAfterCancellation } from '#screens/catalogue/sales/saleRecords.ts';
import { StockReturnState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { doneOf } from '#screens/notifications/sampleNotifications.ts';
import {
  outcomeOfSaleCancellationRegistration,
  stockReturnFollowUpOpeningOf,
} from './saleCancellationRegistration.ts';

test.each<[keyof typeof QuestionAfterCancellation, RegExp, string | undefined]>([
  [
    'ASK_WHETHER_TO_RETURN_STOCK',
    /^キャンセルを記録しました。在庫を戻すかは、通知の/,
    'キャンセルを記録しました。',
  ],
  [
    'ASK_WHETHER_TO_RELIST',
    /在庫を 2 戻しました。出品するかは、通知の/,
    'キャンセルを記録しました。二重売れに関わる取引だったので、在庫を 2 戻しました。',
  ],
  ['NONE', /在庫は増えません。$/, undefined],
])(
  'after %s the seller is asked here, or sent to the notification',
  (question, text, recordedText) => {
    const registered = {
      saleCancellationId: 3,
      stockReturnState: StockReturnState.PENDING,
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
