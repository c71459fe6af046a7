import {
  type StockChange,
  StockChangeMethod,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import {
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import { type FormReading, readForm, refusedForm } from './bulkOperationOrder.ts';

export type StockForm = {
  readonly method: StockChangeMethod;
  readonly quantityText: string;
};

export const INITIAL_STOCK_FORM: StockForm = {
  method: StockChangeMethod.SET_TO,
  quantityText: '',
};

export function readStockForm({ method, quantityText }: StockForm): FormReading<StockChange> {
  const reading = readWholeNumberText(quantityText);
  if (reading.kind !== WholeNumberReadingKind.WHOLE_NUMBER) {
    return refusedForm(BulkOperationScreenErrorNumber.BULK_STOCK_NOT_WHOLE_NUMBER, quantityText);
  }
  const quantity = reading.wholeNumber;
  return method !== StockChangeMethod.SET_TO && quantity < 1
    ? refusedForm(BulkOperationScreenErrorNumber.BULK_STOCK_STEP_NOT_POSITIVE)
    : readForm({ method, quantity });
}

/** Null where no stock comes back. */
export function stockRestorationHintOf(form: StockForm): string | null {
  const reading = readStockForm(form);
  const comesBack =
    reading.isReadable &&
    reading.value.method !== StockChangeMethod.DECREASE_BY &&
    reading.value.quantity >= 1;
  return comesBack
    ? '在庫を戻しても自動では出品されません。出品は「すべて」のタブから行ってください。'
    : null;
}

/** A listing ends once its stock is gone. */
export function mayEndListings(form: StockForm): boolean {
  const reading = readStockForm(form);
  if (!reading.isReadable) return false;
  const { method, quantity } = reading.value;
  return method === StockChangeMethod.DECREASE_BY || quantity === 0;
}
