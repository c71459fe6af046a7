import { expect, test, vi } from 'vitest';
import {
  type PlatformResponse,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { triageUnreadSuccessfulResponse } from './changedResponseTriage.ts';
import { platformMessageWithExchangeClueOf } from './exchangeClue.ts';
import { triagePlatformExchange, triageResponseNotReceived } from './platformExchangeTriage.ts';
import {
  isTriageOfUnsentRequest,
  PlatformResponseMeaning,
  type PlatformTriage,
} from './platformTriage.ts';
import {
  type KnownErrorResponse,
  type PlatformTriageTable,
  type ResponseBodyCondition,
  ResponseBodyConditionKind,
} from './platformTriageTable.ts';

const IS_CODE_16: ResponseBodyCondition = {
  kind: ResponseBodyConditionKind.FIELD_EQUALS,
  fieldPath: ['errors', 'code'],
  matchingValue: 16,
};

const ROW: KnownErrorResponse = {
  errorNumber: 'E-PLATFORM-900',
  meaning: PlatformResponseMeaning.CONTENT_REJECTED,
  endpoints: ['items'],
  httpStatuses: [200, 400],
  bodyConditions: [IS_CODE_16],
  captureSection: 'sample',
};

const TABLE: PlatformTriageTable = {
  platformCode: 'RAKUMA',
  endpoints: ['items', 'lists', 'mypage'],
  bodyReadings: [
    {
      errorListPath: ['errors'],
      errorCodePaths: [['extensions', 'code'], ['code']],
      platformMessagePaths: [['localizedMessage'], ['message']],
      detailMessagePaths: [['message']],
    },
    { errorListPath: ['error'], errorCodePaths: [], platformMessagePaths: [[]] },
  ],
  platformMessageReadingOfPage: (bodyText) => /<b>(.*?)<\/b>/.exec(bodyText)?.[1] ?? null,
  knownErrorResponses: [
    ROW,
    {
      ...ROW,
      errorNumber: 'E-PLATFORM-901',
      meaning: PlatformResponseMeaning.ALREADY_SOLD,
      bodyConditions: [
        {
          kind: ResponseBodyConditionKind.FIELD_INCLUDES,
          fieldPath: ['errors', 'message'],
          includedText: '売れた',
        },
        { kind: ResponseBodyConditionKind.BODY_TEXT_EXCLUDES, excludedText: '下書き' },
      ],
    },
    {
      ...ROW,
      errorNumber: 'E-PLATFORM-902',
      endpoints: ['lists'],
      bodyConditions: [{ kind: ResponseBodyConditionKind.BODY_TEXT_EQUALS, matchingText: '' }],
    },
    {
      ...ROW,
      errorNumber: 'E-PLATFORM-903',
      endpoints: ['lists'],
      bodyConditions: [
        {
          kind: ResponseBodyConditionKind.BODY_TEXT_INCLUDES,
          includedText: '半角で入力してください',
          isPlatformMessage: true,
        },
      ],
    },
    {
      ...ROW,
      errorNumber: 'E-PLATFORM-904',
      meaning: PlatformResponseMeaning.AUTHENTICATION,
      endpoints: ['mypage'],
      httpStatuses: [302],
      bodyConditions: [],
      redirectLocationIncludes: '/sign_in',
    },
  ],
  endedLogin: {
    errorNumber: 'E-PLATFORM-904',
    bodyConditions: [IS_CODE_16],
    isLoginPage: ({ pathname }) => pathname === '/sign_in',
  },
};

test.each<[string, string, Partial<PlatformResponse>, Partial<PlatformTriage>]>([
  [
    'a row by the error of a later element, the texts by the first',
    'items',
    { bodyText: '{"errors":[{"code":7,"message":"a@b.jp に送信"},{"code":16}]}' },
    { errorNumber: 'E-PLATFORM-900', platformErrorCode: '7', platformMessage: '[REDACTED] に送信' },
  ],
  [
    'a number is not its text',
    'items',
    { bodyText: '{"errors":[{"code":"16"}]}' },
    { errorNumber: 'E-PLATFORM-001', platformErrorCode: '16' },
  ],
  [
    'all conditions must hold',
    'items',
    { bodyText: '{"errors":[{"message":"売れた下書き"}]}' },
    { errorNumber: 'E-PLATFORM-001', platformMessage: '売れた下書き' },
  ],
  ['an empty body', 'lists', { bodyText: '' }, { errorNumber: 'E-PLATFORM-902' }],
  [
    'the message that a condition stands for, before that of the page',
    'lists',
    { bodyText: '<b>太字</b>半角で入力してください' },
    { errorNumber: 'E-PLATFORM-903', platformMessage: '半角で入力してください' },
  ],
  [
    'the message of the page',
    'lists',
    { bodyText: '<b>受け付けられません</b>' },
    { errorNumber: 'E-PLATFORM-001', platformMessage: '受け付けられません' },
  ],
  [
    'the error itself as message, out of a list at the top',
    'lists',
    { bodyText: '[{"error":["期限切れ","その他"]}]' },
    { errorNumber: 'E-PLATFORM-001', platformMessage: '期限切れ' },
  ],
  [
    'a redirect',
    'mypage',
    { httpStatus: 302, headers: { location: 'https://fril.jp/users/sign_in?from=x' } },
    { errorNumber: 'E-PLATFORM-904', meaning: PlatformResponseMeaning.AUTHENTICATION },
  ],
  [
    'an ended login, whatever was asked',
    'lists',
    { httpStatus: 401, bodyText: '{"errors":[{"code":16}]}' },
    { errorNumber: 'E-PLATFORM-904', meaning: PlatformResponseMeaning.AUTHENTICATION },
  ],
  [
    'the login page in place of another one',
    'lists',
    { bodyText: '<form>', finalUrl: 'https://fril.jp/sign_in?from=x' },
    { errorNumber: 'E-PLATFORM-904', meaning: PlatformResponseMeaning.AUTHENTICATION },
  ],
  [
    'too many requests, whatever the body says',
    'items',
    { httpStatus: 429, bodyText: '{"errors":[{"code":16}]}' },
    { errorNumber: 'E-PLATFORM-040', meaning: PlatformResponseMeaning.RATE_LIMITED },
  ],
  [
    'bytes that are no text',
    'items',
    { httpStatus: 500, bodyText: new TextDecoder().decode(new Uint8Array([0x83, 0x65, 0, 0xff])) },
    { errorNumber: 'E-PLATFORM-001', platformErrorCode: null, platformMessage: null },
  ],
])('triages %s', (_, endpoint, response, triage) => {
  expect(triageOf(endpoint, response)).toMatchObject(triage);
});

test('an answer that fits two rows gives the first one and is logged', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const bodyText = '{"errors":[{"code":16,"message":"売れた"}]}';
  expect(triageOf('items', { bodyText }).errorNumber).toBe('E-PLATFORM-900');
  expect(warn.mock.calls.join()).toMatch(/E-PLATFORM-900.*E-PLATFORM-901/);
  warn.mockRestore();
});

test('what nobody foresaw carries a clue without queries and personal values', () => {
  const unknown = triageOf('items', {
    httpStatus: 303,
    headers: { location: '/login?token=secret' },
    bodyText: `{"errors":[{"message":"TEL 090-1234-5678 ${'長'.repeat(300)}"}]}`,
  });
  expect(platformMessageWithExchangeClueOf({ ...unknown, platformMessage: '' })).toBe(
    `〔手がかり〕items・HTTP 303・転送先 /login・本文 345 文字・JSON {errors}・TEL [REDACTED] ${'長'.repeat(185)}`,
  );
  const heldBack = triagePlatformExchange(
    { platformCode: 'RAKUMA', endpoint: 'items' },
    { isReceived: false, notReceivedReason: ResponseNotReceivedReason.HELD_FOR_RATE_LIMIT },
    TABLE,
  );
  expect(platformMessageWithExchangeClueOf(heldBack)).toBe(
    '〔手がかり〕items・HELD_FOR_RATE_LIMIT',
  );
  expect(platformMessageWithExchangeClueOf({ platformMessage: '' })).toBeNull();
});

test.each([
  ['HELD_FOR_RATE_LIMIT', 'E-PLATFORM-041', true],
  ['NO_LONGER_TO_SEND', 'E-PLATFORM-043', true],
  ['TIMED_OUT', 'E-PLATFORM-003', false],
] as const)('%s is %s, and surely unsent: %s', (reason, errorNumber, isUnsent) => {
  const triage = triageResponseNotReceived(ResponseNotReceivedReason[reason]);
  expect(triage.errorNumber).toBe(errorNumber);
  expect(isTriageOfUnsentRequest(triage)).toBe(isUnsent);
});

test('only a successful answer counts as changed', () => {
  const request = { endpoint: 'items' };
  expect(triageUnreadSuccessfulResponse(request, responseOf({}), '読めない')).toMatchObject({
    meaning: PlatformResponseMeaning.RESPONSE_CHANGED,
    errorNumber: 'E-ADAPTER-001',
    platformMessage: '読めない',
  });
  expect(() => triageUnreadSuccessfulResponse(request, responseOf({ httpStatus: 404 }))).toThrow(
    'E-ADAPTER-002',
  );
});

test.each<[string, Partial<KnownErrorResponse>]>([
  ['a number of another form', { errorNumber: 'E-PLATFORM-1' }],
  ['a general number', { errorNumber: 'E-PLATFORM-041' }],
  ['a number that stands twice', { errorNumber: 'E-PLATFORM-904' }],
  ['a meaning of the general triage', { meaning: PlatformResponseMeaning.UNKNOWN }],
  [
    'a login failure by the status alone',
    { meaning: PlatformResponseMeaning.AUTHENTICATION, bodyConditions: [] },
  ],
  [
    'an empty text to search',
    {
      bodyConditions: [{ kind: ResponseBodyConditionKind.BODY_TEXT_INCLUDES, includedText: '' }],
    },
  ],
  ['an empty redirect text', { redirectLocationIncludes: '' }],
  ['status 429', { httpStatuses: [200, 429] }],
  ['an endpoint that the table lacks', { endpoints: ['elsewhere'] }],
])('refuses a table with %s, each time', (_, fault) => {
  const table = {
    ...TABLE,
    knownErrorResponses: [{ ...ROW, ...fault }, ...TABLE.knownErrorResponses.slice(1)],
  };
  expect(() => triageOf('items', {}, table)).toThrow('E-SESSION-010');
  expect(() => triageOf('items', {}, table)).toThrow('E-SESSION-010');
});

test('refuses an answer that the table is not for', () => {
  expect(() => triageOf('elsewhere', {})).toThrow('E-SESSION-011');
  expect(() => triageOf('items', {}, { ...TABLE, platformCode: 'MERCARI' })).toThrow(
    'E-SESSION-011',
  );
});

function triageOf(
  endpoint: string,
  response: Partial<PlatformResponse>,
  table: PlatformTriageTable = TABLE,
): PlatformTriage {
  return triagePlatformExchange(
    { platformCode: 'RAKUMA', endpoint },
    { isReceived: true, response: responseOf(response) },
    table,
  );
}

function responseOf(response: Partial<PlatformResponse>): PlatformResponse {
  return { httpStatus: 200, headers: {}, bodyText: '', finalUrl: 'https://fril.jp/', ...response };
}
