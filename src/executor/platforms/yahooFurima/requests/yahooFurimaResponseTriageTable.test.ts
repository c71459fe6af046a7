import { expect, test } from 'vitest';
import { triagePlatformExchange } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { loginCheckRequest, YahooFurimaEndpoint } from './yahooFurimaRequests.ts';
import { YAHOO_FURIMA_RESPONSE_TRIAGE_TABLE } from './yahooFurimaResponseTriageTable.ts';

const { IMAGE_UPLOAD, ITEM_DELETION, ITEM_DETAIL, LISTING_CREATION, LISTING_EDIT, USER_SELF } =
  YahooFurimaEndpoint;
const unauthorized = { error: { name: 'UnauthorizedError', code: '401' } };
const refused = (code: string, message = '') => ({ error: { code, message } });

test.each([
  ['E-PLATFORM-028', USER_SELF, 401, unauthorized],
  ['E-PLATFORM-028', ITEM_DETAIL, 401, unauthorized],
  ['E-PLATFORM-404', ITEM_DELETION, 401, unauthorized],
  ['E-PLATFORM-029', IMAGE_UPLOAD, 400, { Error: { Code: 'IMG_140001', Message: '' } }],
  ['E-PLATFORM-030', ITEM_DETAIL, 404, refused('spbfi-0212-03-1000')],
  ['E-PLATFORM-401', LISTING_CREATION, 400, refused('spbfi-0214-03-1140')],
  [
    'E-PLATFORM-402',
    LISTING_EDIT,
    400,
    refused('spbfi-0213-01-0001', '商品名の文字数が上限を超えています。'),
  ],
  [
    'E-PLATFORM-405',
    LISTING_EDIT,
    400,
    refused('spbfi-0213-01-0001', '商品説明の文字数が上限を超えています。'),
  ],
  ['E-PLATFORM-403', LISTING_CREATION, 400, refused('x', '出品の上限に達しています。')],
  ['E-PLATFORM-001', LISTING_CREATION, 400, refused('x', '知らない理由')],
  ['E-PLATFORM-040', LISTING_CREATION, 429, {}],
])('%s for %s %i', (errorNumber, endpoint, httpStatus, body) => {
  const request = { ...loginCheckRequest(), endpoint };
  const response = { httpStatus, headers: {}, bodyText: JSON.stringify(body), finalUrl: '' };
  expect(
    triagePlatformExchange(
      request,
      { isReceived: true, response },
      YAHOO_FURIMA_RESPONSE_TRIAGE_TABLE,
    ),
  ).toMatchObject({ errorNumber });
});
