import {
  QuestionAfterCancellation,
  type SaleCancellationRegistered,
} from '#screens/catalogue/sales/saleRecords.ts';
import { StockReturnState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import type { BodyReader } from '../screenServerPort.ts';

export const readSaleCancellationRegistered: BodyReader<SaleCancellationRegistered> = (
  body,
  reading,
) => ({
  saleCancellationId: reading.integerOf(body, 'sale_cancellation_id'),
  stockReturnState: reading.choiceOf(body, 'stock_return_state', StockReturnState),
  returnedQuantity: reading.integerOf(body, 'returned_quantity'),
  questionToUser: reading.choiceOf(body, 'question_to_user', QuestionAfterCancellation),
});
