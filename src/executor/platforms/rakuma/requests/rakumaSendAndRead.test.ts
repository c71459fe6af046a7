import { expect, test } from 'vitest';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import { RakumaEndpoint } from './rakumaResponseTriageTable.ts';
import { sendAndRead } from './rakumaSendAndRead.ts';

const {
  IMAGE_UPLOAD,
  ITEM_DELETION,
  LISTING_CREATION,
  MYPAGE,
  PUBLIC_ITEM_PAGE_AFTER_ENDING,
  SELLING_LIST,
  TRADING_LIST,
} = RakumaEndpoint;

test.each<[RakumaEndpoint, number, string, string, Record<string, string>?]>([
  [MYPAGE, 302, '', 'E-PLATFORM-023', { location: 'https://rakuma.example/users/sign_in' }],
  [MYPAGE, 302, '', 'E-PLATFORM-001', { location: 'https://rakuma.example/maintenance' }],
  [TRADING_LIST, 401, '会員登録かログインが必要です', 'E-PLATFORM-024'],
  [TRADING_LIST, 401, '会員登録', 'E-PLATFORM-001'],
  [SELLING_LIST, 200, '', 'E-PLATFORM-025'],
  [SELLING_LIST, 200, ' ', 'E-ADAPTER-001'],
  [SELLING_LIST, 429, '', 'E-PLATFORM-040'],
  [LISTING_CREATION, 200, '{"isSuccessful":false}', 'E-PLATFORM-026'],
  [LISTING_CREATION, 200, '{"isSuccessful":false,"errorCode":"E20004"}', 'E-PLATFORM-303'],
  [IMAGE_UPLOAD, 200, '{"isSuccessful":false}', 'E-PLATFORM-302'],
  [IMAGE_UPLOAD, 200, '', 'E-PLATFORM-301'],
  [ITEM_DELETION, 404, '', 'E-PLATFORM-027'],
  [PUBLIC_ITEM_PAGE_AFTER_ENDING, 404, 'Not Found', 'E-PLATFORM-001'],
])('%s answered %i "%s" is %s', async (endpoint, httpStatus, bodyText, errorNumber, headers) => {
  const request = { ...SAMPLE_REQUEST, platformCode: 'RAKUMA', endpoint };
  const session = {
    sendRequest: async () => ({
      isReceived: true as const,
      response: { httpStatus, headers: headers ?? {}, bodyText, finalUrl: request.url },
    }),
  };
  const outcome = await sendAndRead(session, request, () => null);
  expect(outcome).toMatchObject({ isSucceeded: false, triage: { errorNumber } });
  const isSuccess = httpStatus === 200;
  expect((await sendAndRead(session, request, () => [])).isSucceeded).toBe(isSuccess);
});
