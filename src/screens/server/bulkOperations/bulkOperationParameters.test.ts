import { expect, test } from 'vitest';
import {
  type BulkOperationParameters,
  MemoChangeMethod,
  ShippingMethodChoice,
  StockChangeMethod,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { StartableBulkOperationKind } from '#screens/catalogue/productList/productListEnums.ts';
import { BasePriceChangeKind } from '#shared/priceChange/bulkPriceChangeParameters.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import { bulkOperationParametersBodyOf } from './bulkOperationParameters.ts';

const kinds = StartableBulkOperationKind;
const { DECREASE_BY, INCREASE_BY, SET_TO } = StockChangeMethod;
const firstScheduledAt = new Date('2026-04-01T00:00:00Z');

function stockChange(method: StockChangeMethod, quantity: number): BulkOperationParameters {
  return { kind: kinds.SET_STOCK, stockChange: { method, quantity }, pageEndingConfirmed: true };
}

function tagChange(tagNamesToAdd: string[], tagNamesToRemove: string[]): BulkOperationParameters {
  return { kind: kinds.SET_TAGS_AND_MEMO, tagNamesToAdd, tagNamesToRemove, memoChange: null };
}

function shippingMethod(method: string): BulkOperationParameters {
  const choice = ShippingMethodChoice.SPECIFIED_METHOD;
  return {
    kind: kinds.SET_SHIPPING_METHOD,
    platformCode: 'RAKUMA',
    shippingMethod: { choice, method },
  };
}

test.each<[BulkOperationParameters, object]>([
  [
    { kind: kinds.START_LISTING, platformCodes: ['RAKUMA'], schedule: null },
    {
      platform_codes: ['RAKUMA'],
      first_scheduled_at: null,
      products_per_scheduled_time: null,
      scheduling_interval_minutes: null,
    },
  ],
  [
    {
      kind: kinds.START_LISTING,
      platformCodes: [],
      schedule: {
        firstScheduledAt,
        spreading: { productsPerScheduledTime: 2, schedulingIntervalMinutes: 30 },
      },
    },
    {
      platform_codes: [],
      first_scheduled_at: '2026-04-01T00:00:00.000Z',
      products_per_scheduled_time: 2,
      scheduling_interval_minutes: 30,
    },
  ],
  [
    stockChange(SET_TO, 0),
    { stock_change_method: 'SET_TO', stock_quantity: 0, page_ending_confirmed: true },
  ],
  [
    {
      kind: kinds.SET_TAGS_AND_MEMO,
      tagNamesToAdd: [],
      tagNamesToRemove: [],
      memoChange: { method: MemoChangeMethod.APPEND, text: '棚 3' },
    },
    {
      tag_names_to_add: [],
      tag_names_to_remove: [],
      memo_change_method: 'APPEND',
      memo_text: '棚 3',
    },
  ],
  [
    shippingMethod('1'),
    { platform_code: 'RAKUMA', shipping_method_choice: 'VALUE', shipping_method: '1' },
  ],
  [
    { kind: kinds.SET_SHIPPING, shippingSettings: { shippingPayer: 'BUYER' } },
    { shipping_settings: { shipping_payer: 'BUYER' } },
  ],
  [
    {
      kind: kinds.SET_PRICE,
      basePriceChange: {
        kind: BasePriceChangeKind.ADJUST,
        amount: null,
        adjustment: { kind: PriceAdjustmentKind.PERCENT, adjustmentValue: '-10' },
      },
      platformPriceChanges: {},
    },
    {
      base_price_change: {
        kind: 'ADJUST',
        amount: null,
        adjustment: { kind: 'PERCENT', adjustment_value: '-10' },
      },
      platform_price_changes: {},
    },
  ],
])('the server gets the choices of %j', (parameters, body) => {
  expect(bulkOperationParametersBodyOf(parameters)).toStrictEqual(body);
});

test.each<[BulkOperationParameters, string, object]>([
  [
    { kind: kinds.RESCHEDULE, platformCodes: [], scheduledAt: new Date('never') },
    'E-SERVERPORT-201',
    {},
  ],
  [
    // A caller without types may leave out what the seller has to confirm.
    { kind: kinds.TRASH } as BulkOperationParameters,
    'E-SERVERPORT-831',
    { operationKindText: 'TRASH' },
  ],
  [stockChange(INCREASE_BY, 0), 'E-SERVERPORT-832', { quantity: 0, method: 'INCREASE_BY' }],
  [stockChange(DECREASE_BY, 0), 'E-SERVERPORT-832', {}],
  [stockChange(SET_TO, 1.5), 'E-SERVERPORT-832', {}],
  [stockChange(SET_TO, -1), 'E-SERVERPORT-832', {}],
  [shippingMethod(' '), 'E-SERVERPORT-833', {}],
  [{ kind: kinds.SET_SHIPPING, shippingSettings: {} }, 'E-SERVERPORT-834', {}],
  [tagChange(['夏', '冬'], ['冬']), 'E-SERVERPORT-835', { tagName: '冬' }],
  [tagChange([], []), 'E-SERVERPORT-836', {}],
])('nothing is sent for %j', (parameters, errorNumber, messageValues) => {
  expect(() => bulkOperationParametersBodyOf(parameters)).toThrow(
    expect.objectContaining({
      errorNumber,
      messageValues: expect.objectContaining(messageValues),
    }),
  );
});
