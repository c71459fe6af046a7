import { expect, test } from 'vitest';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  ListingFieldOptionsField,
  listingFieldOptionsDisplayOf,
  shownShippingMethodsOf,
} from './listingFieldOptionsDisplay.ts';

const { CATEGORY, SHIPPING_METHOD } = ListingFieldOptionsField;

test.each([
  [CATEGORY, null, { kind: 'READING' }],
  [CATEGORY, doneOf([]), { kind: 'NOT_CHOOSABLE', notice: { errorNumber: 'E-SCREEN-791' } }],
  [SHIPPING_METHOD, doneOf([]), { kind: 'NOT_CHOOSABLE', notice: { errorNumber: 'E-SCREEN-792' } }],
  [CATEGORY, doneOf(['a']), { kind: 'CHOOSABLE', options: ['a'] }],
  [CATEGORY, { kind: ServerAnswerKind.NOT_REACHED } as const, { kind: 'NOT_READ' }],
])('%s options (%#)', (field, answer, display) => {
  expect(listingFieldOptionsDisplayOf(field, answer, 'ラクマ')).toMatchObject(display);
});

test('a shipping method names who may pay', () => {
  const method = {
    shippingMethod: 'yu_pack',
    shippingMethodName: 'ゆうパック',
    shippingPayers: ['SELLER', 'BUYER', 'toString'] as never, // the last one is never read
  };
  expect(shownShippingMethodsOf([method])).toEqual([
    {
      shippingMethod: 'yu_pack',
      label:
        'ゆうパック：送料込み（出品者負担）・着払い（購入者負担）・このバージョンでは表示できない値',
    },
  ]);
});

function doneOf(doneBody: readonly string[]) {
  return { kind: ServerAnswerKind.DONE, doneBody } as const;
}
