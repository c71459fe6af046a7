import { expect, test, vi } from 'vitest';
import {
  MobileLoginQrPurpose,
  mobileLoginUrlOpeningSelvio,
  takeMobileLoginMark,
  webScreenPathAfterMobileLogin,
} from './mobileLogin.ts';

const { OPEN_SELVIO, PHOTO_UPLOAD } = MobileLoginQrPurpose;

test.each([
  ['/web/mobile-login#abc', PHOTO_UPLOAD],
  ['/web/mobile-login?purpose=open-selvio#abc', OPEN_SELVIO],
  ['/web/mobile-login?purpose=other#abc', PHOTO_UPLOAD],
  ['/web/mobile-login#', null],
  ['/web/screens/products#abc', null],
])('%s is opened for %s, and keeps no mark', (path, qrPurpose) => {
  const { pathname, hash, search } = new URL(path, 'https://selvio.example');
  const replaceAddress = vi.fn();
  const taken = takeMobileLoginMark({ pathname, hash, search, replaceAddress });
  expect(taken).toEqual(qrPurpose && { mark: 'abc', qrPurpose });
  expect(replaceAddress.mock.calls).toEqual(qrPurpose ? [['/web/mobile-login']] : []);
});

test.each([
  ['https://selvio.example/l', 'https://selvio.example/l?purpose=open-selvio'],
  ['https://selvio.example/l#a?b', 'https://selvio.example/l?purpose=open-selvio#a?b'],
  ['https://selvio.example/l?a=1#b', 'https://selvio.example/l?a=1&purpose=open-selvio#b'],
])('%s becomes %s', (mobileLoginUrl, url) => {
  expect(mobileLoginUrlOpeningSelvio(mobileLoginUrl)).toBe(url);
});

test('the phone opens the product, else what the code was for', () => {
  expect(webScreenPathAfterMobileLogin(5, OPEN_SELVIO)).toBe('/web/screens/listing/5');
  expect(webScreenPathAfterMobileLogin(null, OPEN_SELVIO)).toBe('/web/screens/products');
  expect(webScreenPathAfterMobileLogin(null, PHOTO_UPLOAD)).toBe('/web/screens/photo-upload');
});
