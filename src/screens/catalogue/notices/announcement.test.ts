import { expect, test } from 'vitest';
import { announcementLinkOf, announcementPageViewOf } from './announcement.ts';

test.each([
  [' /screens/settings ', { linkKind: 'IN_APP_SCREEN', destination: '/screens/settings' }],
  ['https://selvio.example/', { linkKind: 'EXTERNAL_BROWSER' }],
  ['http://selvio.example/', null],
  ['//selvio.example/', null],
  ['javascript:alert(1)', null],
  ['', null],
])('the link of "%s" is %j', (linkUrl, link) => {
  const read = announcementLinkOf({ linkLabel: '詳しく', linkUrl });
  if (link === null) expect(read).toBeNull();
  else expect(read).toMatchObject(link);
  expect(announcementLinkOf({ linkLabel: '', linkUrl })).toBeNull();
});

const page = { title: '', body: '', imageUrl: '', linkLabel: '', linkUrl: '' };

test.each([
  [1, 0, ['', false, false]],
  [3, 0, ['1 / 3', false, true]],
  [3, 1, ['2 / 3', true, true]],
  [3, 9, ['3 / 3', true, false]],
])('of %d pages, the one at %d is shown with %j', (pageCount, pageIndex, shown) => {
  const pages = [page, ...Array.from({ length: pageCount - 1 }, () => page)] as const;
  const view = announcementPageViewOf({ pages }, pageIndex);
  expect([view.pageNumberText, view.hasPreviousPage, view.hasNextPage]).toEqual(shown);
});
