import { expect, test } from 'vitest';
import { defaultClosingNoticeOf, listingClosingNoticeOf } from './listingClosingNotices.ts';

const auction = { platformCode: 'YAHOO_AUCTION', platformName: 'Yahoo!オークション' };
/** A Tuesday, half past eight in the morning in Japan. */
const now = new Date('2026-06-02T08:30:00+09:00');

test.each([
  [
    {},
    /^いま出品すると、終了日は6月8日（月）（1日手前）になります。.*終了時間（22時）は変わりません。$/,
  ],
  [{ closing_time: '8' }, null],
  [
    { closing_ymd: '2026-06-12', closing_time: '12' },
    '固定した終了日（6月12日）は出品から7日より先のため、いま出品すると6月9日（火）12時に終了します。',
  ],
  [
    { closing_ymd: '2026-06-01', period_days: 2 },
    '固定した終了日（6月1日）は過ぎているため、いま出品すると出品期間で決まる6月4日（木）22時に終了します。',
  ],
  [
    { closing_ymd: '2026-06-02', closing_time: '8', period_days: 5 },
    '固定した終了日（6月2日8時）は過ぎているため、いま出品すると出品期間で決まる6月7日（日）8時に終了します。',
  ],
])('a listing with %j', (listingFields, notice) => {
  const text = listingClosingNoticeOf({ ...auction, listingFields, now });
  if (notice instanceof RegExp) expect(text).toMatch(notice);
  else expect(text).toBe(notice);
});

test('a planned listing closes as counted from its time', () => {
  const noticeOf = (closing_ymd: string) =>
    listingClosingNoticeOf({
      ...auction,
      listingFields: { closing_ymd },
      now,
      plannedAt: new Date('2026-06-05T20:00:00+09:00'),
    });
  expect(noticeOf('2026-06-12')).toBeNull();
  expect(noticeOf('2026-06-03')).toBe(
    '固定した終了日（6月3日）は過ぎているため、予約した日時に出品すると出品期間で決まる6月12日（金）22時に終了します。',
  );
});

test('a default is told with the hour from which it holds', () => {
  const noticeOf = (defaultListingFields: Readonly<Record<string, unknown>>, platform = auction) =>
    defaultClosingNoticeOf({ ...platform, defaultListingFields });
  expect(noticeOf({ period_days: 7, closing_time: '22' })).toMatch(/^この既定では、11時より前に/);
  expect(noticeOf({ period_days: 7, closing_time: '8' })).toBeNull();
  expect(noticeOf({}, { platformCode: 'MERCARI', platformName: 'メルカリ' })).toBeNull();
});
