import { expect, test } from 'vitest';
import { envelopeOf } from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import { callMercariShops } from './mercariShopsCall.ts';
import { MercariShopsEndpoint } from './mercariShopsEndpoint.ts';
import {
  idempotencySeedOfListingTask,
  idempotencySeedOfShopInquiryReply,
  imageAssetRequest,
  tokenRefreshRequest,
} from './mercariShopsRequestFrame.ts';
import { ownShopsRequest } from './mercariShopsRequests.ts';

const {
  BRANDS,
  CREATE_IMAGE_ASSET,
  CREATE_PRODUCT,
  CREATE_PRODUCT_DRAFT,
  EDIT_PRODUCT_PAGE,
  ENCODED_SALES_REPORT,
  OWN_SHOPS,
  UPDATE_PRODUCT_V2,
} = MercariShopsEndpoint;

const error = (message: string, code = 'X', violation = '') => ({
  errors: [{ message, extensions: { code, details: { violations: [{ type: violation }] } } }],
});
const loggedOut = error('anonymous PAT not allowed', 'UNAUTHENTICATED');
const refusedValue = error('FAILED_PRECONDITION: 0: x', 'X', 'INVALID_REQUEST_PARAMETER');
const refusedCategory = error('FAILED_PRECONDITION: 0: x', 'X', 'INVALID_PRODUCT_CATEGORY_MASTER');
const otherVersion = 'FAILED_PRECONDITION: 0: snapshot id does not match';

const answering = (httpStatus: number, bodyText: string) => ({
  sendRequest: async () => ({
    isReceived: true as const,
    response: { httpStatus, headers: {}, bodyText, finalUrl: '' },
  }),
});

test.each([
  ['E-PLATFORM-013', OWN_SHOPS, 200, loggedOut],
  ['E-PLATFORM-013', BRANDS, 200, loggedOut],
  ['E-PLATFORM-001', BRANDS, 200, { ...error('new'), data: { complete: true } }],
  [
    'E-PLATFORM-015',
    EDIT_PRODUCT_PAGE,
    200,
    { errors: [{ message: 'x' }, { message: 'NOT_FOUND: product not found' }] },
  ],
  ['E-PLATFORM-018', CREATE_PRODUCT_DRAFT, 200, refusedValue],
  ['E-PLATFORM-019', CREATE_PRODUCT, 200, refusedCategory],
  ['E-PLATFORM-001', CREATE_PRODUCT_DRAFT, 200, refusedCategory],
  ['E-PLATFORM-022', UPDATE_PRODUCT_V2, 200, error(otherVersion, 'X', 'PRODUCT_DIFFERENCE_FOUND')],
  ['E-PLATFORM-001', UPDATE_PRODUCT_V2, 200, error(otherVersion)],
  [
    'E-PLATFORM-250',
    ENCODED_SALES_REPORT,
    200,
    error('FAILED_PRECONDITION: GetSalesReportUrl failed to detect encoding'),
  ],
  ['E-PLATFORM-020', CREATE_IMAGE_ASSET, 403, 'no JSON'],
  ['E-PLATFORM-040', OWN_SHOPS, 429, loggedOut],
  ['E-PLATFORM-001', OWN_SHOPS, 302, {}],
  ['E-ADAPTER-001', OWN_SHOPS, 200, { errors: [], data: null }],
])('%s for %s %i', async (errorNumber, endpoint, httpStatus, body) => {
  const session = answering(httpStatus, JSON.stringify(body));
  const outcome = await callMercariShops(session, { ...ownShopsRequest(), endpoint }, () => null);
  expect(outcome).toMatchObject({ isSucceeded: false, triage: { errorNumber } });
});

test('an answer with an empty list of errors is read', async () => {
  const session = answering(200, '{"errors":[]}');
  const outcome = await callMercariShops(session, ownShopsRequest(), (bodyText) => bodyText);
  expect(outcome).toEqual({ isSucceeded: true, succeededValue: '{"errors":[]}' });
});

test('requests have the form that the marketplace takes', () => {
  expect(Object.keys(envelopeOf(ownShopsRequest()))).toEqual([
    'operationName',
    'variables',
    'query',
  ]);
  const image = { contentType: 'image/jpeg', fileBytes: new Uint8Array([1]) };
  expect(imageAssetRequest(image)).toMatchObject({
    headers: { 'apollo-require-preflight': 'true' },
    body: {
      formFields: [
        { fieldName: 'operations' },
        { fieldName: 'map', fieldText: '{"1":["variables.input.file"]}' },
      ],
      files: [{ fieldName: '1', fileName: 'blob', ...image }],
    },
  });
  expect(tokenRefreshRequest().body).toEqual({ kind: 'NONE' });
});

test('a task keeps its seed, and no other has it', () => {
  const seed = idempotencySeedOfListingTask('57');
  expect(seed).toBe(idempotencySeedOfListingTask('57'));
  expect(Number.isSafeInteger(seed)).toBe(true);
  expect(
    new Set([seed, idempotencySeedOfListingTask('58'), idempotencySeedOfShopInquiryReply('57')])
      .size,
  ).toBe(3);
});
