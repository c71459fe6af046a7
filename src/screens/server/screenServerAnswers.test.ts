import { expect, test } from 'vitest';
import * as z from 'zod/mini';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import {
  contractMismatchAnswerOf,
  PriceRangeTarget,
  screenAnswerOfExchange,
} from './screenServerAnswers.ts';
import { bodyAs } from './screenServerPort.ts';

const operation = { operationId: 'edit_product', screenOperation: 'メモを保存する' } as const;
const mismatchAnswer = { kind: 'SERVER_MISTAKE', errorNumber: 'E-SERVERPORT-101' };
const refusal = { answer: 'REFUSED', refusal_reason: 'PAGE_ENDS', error_number: 'E-PRODUCT-1' };
const refusedAnswer = {
  kind: 'REFUSED',
  refusalReason: 'PAGE_ENDS',
  errorNumber: 'E-PRODUCT-1',
  ...operation,
};

const page = { listing_page_id: 1, listing_switch_id: 2, platform_code: 'RAKUMA' };
const readPage = { listingPageId: 1, listingSwitchId: 2, platformCode: 'RAKUMA' };
const endingPage = { ...page, handling: 'END' };
const clearingPage = { ...page, variation_id: 3, content_item: 'SKU_CODE', cleared_code: 'A-1' };
const price = { platform_code: 'RAKUMA', final_price: 200, shortage_yen: 100, excess_yen: 0 };
const readPrice = { platformCode: 'RAKUMA', finalPrice: 200, shortageYen: 100, excessYen: 0 };

test.each([
  [200, {}, { kind: 'DONE', doneBody: null }],
  [200, null, mismatchAnswer],
  [200, [], mismatchAnswer],
  [409, { answer: 'SKIPPED' }, mismatchAnswer],
  [413, null, { kind: 'REQUEST_TOO_LARGE' }],
  [429, null, { kind: 'TOO_MANY_REQUESTS' }],
  [429, refusal, refusedAnswer],
  [404, {}, { kind: 'NOT_REACHED' }],
  [404, { error_number: 'E-1' }, { kind: 'ABSENT', errorNumber: 'E-1', ...operation }],
  [502, { error_number: 'E-1' }, { kind: 'SERVER_MISTAKE', errorNumber: 'E-1', ...operation }],
  [
    400,
    { error_number: 'E-1', malformed_parameters: ['price', 3] },
    { kind: 'MALFORMED', errorNumber: 'E-1', malformedParameters: ['price'], ...operation },
  ],
  [
    409,
    { ...refusal, ending_pages: [endingPage], code_clearing_pages: [clearingPage] },
    {
      ...refusedAnswer,
      requestedConfirmation: {
        kind: 'PAGE_ENDING',
        endingPages: [{ ...readPage, handling: 'END' }],
      },
    },
  ],
  [
    409,
    { ...refusal, ending_pages: [], code_clearing_pages: [clearingPage] },
    {
      ...refusedAnswer,
      requestedConfirmation: {
        kind: 'CODE_CLEARING',
        codeClearingPages: [
          { ...readPage, variationId: 3, contentItem: 'SKU_CODE', clearedCode: 'A-1' },
        ],
      },
    },
  ],
  [409, { ...refusal, ending_pages: [{ ...page, handling: 'DELETE' }] }, mismatchAnswer],
  [
    409,
    { ...refusal, final_prices_outside_platform_range: [{ ...price, listing_switch_id: 2 }] },
    { ...refusedAnswer, finalPricesOutsideRange: [{ ...readPrice, listingSwitchId: 2 }] },
  ],
])('%i %j', async (httpStatus, answerBody, expected) => {
  const logged: unknown[] = [];
  const answer = await screenAnswerOfExchange(
    Promise.resolve({ isReached: true, httpStatus, answerBody }),
    { ...operation, readDoneBody: readNothing },
    () => ({}),
    { logContractMismatch: (failure) => logged.push(failure.errorNumber) },
  );
  expect(answer).toEqual(expected);
  expect(logged).toEqual(expected === mismatchAnswer ? ['E-SERVERPORT-101'] : []);
});

test('a refusal carries what the port and its price target read', async () => {
  const body = {
    ...refusal,
    final_prices_outside_platform_range: [{ ...price, listing_setting_id: 7 }],
    page_count: 2,
  };
  const answer = await screenAnswerOfExchange(
    Promise.resolve({ isReached: true, httpStatus: 409, answerBody: body }),
    {
      ...operation,
      readDoneBody: readNothing,
      priceRangeTarget: PriceRangeTarget.LISTING_SETTING,
    },
    bodyAs(record({ pageCount: z.int() })),
    { logContractMismatch: () => undefined },
  );
  expect(answer).toEqual({
    ...refusedAnswer,
    addedVariationFinalPricesOutsideRange: [{ ...readPrice, listingSettingId: 7 }],
    pageCount: 2,
  });
});

test('a failure that is no mismatch is thrown on', () => {
  const failure = new TypeError('a fault of ours');
  expect(() => contractMismatchAnswerOf(failure, { logContractMismatch: () => undefined })).toThrow(
    failure,
  );
});
