import { expect, test } from 'vitest';
import { decideDesktopNoticeShowing } from './desktopNoticeShowingPolicy.ts';

const NOTICE = { title: '売れました', body: '', destination: { kind: 'PRODUCT', productId: 3 } };

test('long texts are cut, and only what is known of the destination goes on', () => {
  const notice = {
    title: '📦'.repeat(201),
    body: 'あ'.repeat(1001),
    destination: { ...NOTICE.destination, path: '/elsewhere' },
  };
  expect(decideDesktopNoticeShowing(notice, true)).toEqual({
    isShown: true,
    title: '📦'.repeat(200),
    body: 'あ'.repeat(1000),
    destination: NOTICE.destination,
  });
});

test.each([
  null,
  { ...NOTICE, title: '' },
  { ...NOTICE, body: undefined },
  { ...NOTICE, destination: { kind: 'PRODUCT', productId: 1.5 } },
])('%j is not shown', (notice) => {
  expect(decideDesktopNoticeShowing(notice, true)).toMatchObject({
    dropReason: 'MALFORMED_NOTICE',
  });
});

test('a notice of another window is not shown', () => {
  expect(decideDesktopNoticeShowing(NOTICE, false)).toMatchObject({
    dropReason: 'SENDER_NOT_MAIN_WINDOW',
  });
});
