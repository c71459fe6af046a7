import { expect, test } from 'vitest';
import { readExchange } from './yahooAuctionExchangeReading.ts';
import { myPageRequest, YahooAuctionEndpoint } from './yahooAuctionRequests.ts';

const {
  AUCTION_UPDATE_PREVIEW,
  CLOSE,
  CLOSE_PREVIEW,
  LISTING_PREVIEW,
  LISTING_SUBMIT,
  OWN_SOLD_LIST,
  PUBLIC_AUCTION_PAGE,
} = YahooAuctionEndpoint;
const SAME_TITLE = 'すでに同じタイトルのオークションが出品されています';
const boxOf = (text: string) => `<div class="decErrorBox">${text}</div>`;
const limitPage = '<title>出品：商品情報入力</title><p>一定数を超えたため、出品できません</p>';

const outcomeOf = <Value>(
  endpoint: string,
  httpStatus: number,
  bodyText: string,
  value: Value | null,
) => {
  const response = { httpStatus, headers: {}, bodyText, finalUrl: '' };
  const request = { ...myPageRequest(), endpoint };
  return readExchange(request, { isReceived: true, response }, () => value);
};

test.each([
  ['E-PLATFORM-034', 'AUTHENTICATION', OWN_SOLD_LIST, 401, '{"error":{"code":"G0001"}}', null],
  ['E-PLATFORM-001', 'UNKNOWN', OWN_SOLD_LIST, 401, '{}', null],
  ['E-PLATFORM-035', 'ALREADY_GONE', CLOSE, 400, '{"error":{"code":"S5106"}}', null],
  ['E-PLATFORM-036', 'ALREADY_GONE', CLOSE_PREVIEW, 404, '{"error":"Not Found"}', null],
  ['E-PLATFORM-037', 'ALREADY_GONE', PUBLIC_AUCTION_PAGE, 404, '', null],
  ['E-PLATFORM-038', 'CONTENT_REJECTED', LISTING_PREVIEW, 200, boxOf('理由'), '理由'],
  ['E-PLATFORM-503', 'CONTENT_REJECTED', LISTING_PREVIEW, 200, boxOf(SAME_TITLE), SAME_TITLE],
  ['E-PLATFORM-501', 'DUPLICATE_SUBMISSION_REFUSED', LISTING_SUBMIT, 200, SAME_TITLE, null],
  ['E-PLATFORM-504', 'CONTENT_REJECTED', LISTING_SUBMIT, 200, limitPage, null],
  [
    'E-PLATFORM-502',
    'CONTENT_REJECTED',
    AUCTION_UPDATE_PREVIEW,
    200,
    '<input class="is-error">半角数字で入力してください。',
    '半角数字で入力してください。',
  ],
])('%s (%s) for %s %i', (errorNumber, meaning, endpoint, status, bodyText, platformMessage) => {
  expect(outcomeOf(endpoint, status, bodyText, null)).toMatchObject({
    isSucceeded: false,
    triage: { errorNumber, meaning, platformMessage },
  });
});

test('a page in a new form is told with what it said', () => {
  const bodyText = `${limitPage}正しい手順で出品がなされませんでした`;
  const outcome = outcomeOf(LISTING_SUBMIT, 200, bodyText, null);
  expect(outcome).toMatchObject({ triage: { errorNumber: 'E-ADAPTER-001' } });
  for (const told of [outcome, outcomeOf(LISTING_SUBMIT, 200, limitPage, null)]) {
    expect(JSON.stringify(told)).toContain('注意の文「一定数を超えたため、出品できません」');
  }
});

test('false is an answer', () => {
  expect(outcomeOf(PUBLIC_AUCTION_PAGE, 200, '', false)).toEqual({
    isSucceeded: true,
    succeededValue: false,
  });
});
