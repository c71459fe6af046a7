import { expect, test } from 'vitest';
import { mercariOutcomeOf } from './mercariCall.ts';
import { MercariEndpoint, mercariProfileRequest } from './mercariRequests.ts';
import { fieldOf } from './mercariResponseBody.ts';

const {
  BUNDLE_ACCEPT,
  COMMENT_ADD,
  ITEM_DETAIL,
  ITEM_STATUS_UPDATE,
  LISTING_CREATION,
  LISTING_EDIT,
  PHOTO_UPLOAD,
  USER_PROFILE,
} = MercariEndpoint;

const refused = (code: string, message = '') => ({ result: 'error', errors: [{ code, message }] });
const gone = (sub_error_code: unknown) => ({
  ...refused('InvisibleItemException'),
  meta: { sub_error_code },
});

test.each([
  ['E-PLATFORM-004', PHOTO_UPLOAD, 401, { code: 16 }],
  ['E-PLATFORM-106', USER_PROFILE, 401, { code: 16 }],
  ['E-PLATFORM-001', USER_PROFILE, 401, { code: '16' }],
  ['E-PLATFORM-007', ITEM_STATUS_UPDATE, 400, refused('Bad Request', '既に購入されている商品')],
  ['E-PLATFORM-008', ITEM_DETAIL, 403, gone('404')],
  ['E-PLATFORM-001', ITEM_DETAIL, 403, gone(404)],
  ['E-PLATFORM-010', LISTING_EDIT, 400, refused('ValidationException', '商品名が長い')],
  ['E-PLATFORM-107', LISTING_EDIT, 400, refused('ValidationException', '姓・名は合わせて')],
  ['E-PLATFORM-064', COMMENT_ADD, 400, refused('ValidationException')],
  ['E-PLATFORM-012', LISTING_CREATION, 200, refused('ItemCreationWarningException')],
  ['E-PLATFORM-012', LISTING_CREATION, 400, refused('ItemCreationWarningException')],
  ['E-PLATFORM-105', LISTING_CREATION, 409, refused('ExhibitDuplicateException')],
  ['E-PLATFORM-105', BUNDLE_ACCEPT, 409, refused('ExhibitDuplicateException')],
  ['E-PLATFORM-140', ITEM_DETAIL, 200, { result: 'OK', data: { status: 'cancel' } }],
  ['E-PLATFORM-040', LISTING_CREATION, 429, refused('ValidationException')],
  ['E-ADAPTER-001', LISTING_CREATION, 200, { result: 'OK', data: [{ id: 'm1' }] }],
])('%s for %s %i', (errorNumber, endpoint, httpStatus, body) => {
  const request = { ...mercariProfileRequest(), endpoint };
  const response = { httpStatus, headers: {}, bodyText: JSON.stringify(body), finalUrl: '' };
  const readId = (answer: unknown) => fieldOf(answer, ['data', 'id']) ?? null;
  expect(mercariOutcomeOf(request, { isReceived: true, response }, readId)).toMatchObject({
    isSucceeded: false,
    triage: { errorNumber },
  });
});
