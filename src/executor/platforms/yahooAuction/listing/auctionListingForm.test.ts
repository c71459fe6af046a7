import { expect, test } from 'vitest';
import {
  ClosingOutlookKind,
  closingOutlookOf,
  earliestListingHourKeepingClosingDayOf,
} from './auctionClosingOutlook.ts';
import { contentObjectIn, shippingOfContent } from './auctionPageContent.ts';
import { descriptionHtmlOf, listingPreviewFormFields } from './listingPreviewFormFields.ts';
import { locCdOf, originPrefectureOfPrefCode } from './yahooAuctionCodeTables.ts';

const { AS_REQUESTED, FIXED_DATE_CAPPED, FIXED_DATE_PAST, SHORTENED_BY_MAX_HOURS } =
  ClosingOutlookKind;

test.each([
  ['05:00', {}, '2026-04-07', '22', SHORTENED_BY_MAX_HOURS, 1],
  ['10:30', {}, '2026-04-08', '22', AS_REQUESTED, 0],
  ['10:00', {}, '2026-04-07', '22', SHORTENED_BY_MAX_HOURS, 1],
  ['12:00', { closingYmd: '2026-04-21' }, '2026-04-08', '22', FIXED_DATE_CAPPED, 0],
  ['12:00', { closingYmd: '2026-03-31', periodDays: '2' }, '2026-04-03', '22', FIXED_DATE_PAST, 0],
  ['12:00', { closingYmd: '2026-04-01', closingTime: '7' }, '2026-04-01', '7', AS_REQUESTED, 0],
  ['12:00', { closingYmd: '2026-04-1', closingTime: 25 }, '2026-04-08', '23', AS_REQUESTED, 0],
  ['12:00', { closingYmd: '2026-04-00', periodDays: 0 }, '2026-04-02', '22', AS_REQUESTED, 0],
])(
  'at %s, %o closes on %s at %s',
  (time, request, closingYmd, closingTime, kind, shortenedDays) => {
    const now = new Date(`2026-04-01T${time}:00+09:00`);
    const outlook = { closingYmd, closingTime, kind, shortenedDays };
    expect(closingOutlookOf(request, now)).toEqual(outlook);
  },
);

test('only a full week can lose a day', () => {
  const hours = [{}, { closingTime: 23 }, { closingTime: 11 }, { periodDays: 6 }];
  expect(hours.map(earliestListingHourKeepingClosingDayOf)).toEqual([11, 12, null, null]);
});

test('the form has its own order of prefectures', () => {
  expect(['YAMANASHI', 'OKINAWA', 'UNDECIDED'].map(locCdOf)).toEqual(['15', '47', '']);
  expect(['15', '013', '0', '48', 13].map(originPrefectureOfPrefCode)).toEqual([
    'NIIGATA',
    'TOKYO',
    null,
    null,
    null,
  ]);
});

test('the description is text, not markup', () => {
  expect(descriptionHtmlOf('<b>"a"</b> &amp;\r\n\'b\'\r')).toBe(
    '&lt;b&gt;&quot;a&quot;&lt;/b&gt; &amp;amp;<br>&#39;b&#39;<br>',
  );
});

const preview = (payer: 'SELLER' | 'BUYER', listingFields: Readonly<Record<string, unknown>>) =>
  listingPreviewFormFields(
    {
      title: '皿',
      description: '',
      condition: 'NEW',
      shipping: { payer, duration: 'WITHIN_2_3_DAYS', originPrefecture: 'TOKYO' },
      listingFields: { ship_name: '定形外', ship_fee: '３００', item_size: '60', ...listingFields },
      variants: [{ price: 1500 }],
    },
    {
      sellFormTokens: { formCrumb: 'c', formSignature: 's' },
      uploadedImages: [{ imageUrl: 'https://images.test/1', imageWidth: null, imageHeight: 20 }],
      sentAt: new Date('2026-04-01T03:00:00.900Z'),
    },
  );

test('the whole form is posted, with the names that it has twice', () => {
  const fields = preview('BUYER', { ship_method: 'is_other_ship', return_policy: 'true' });
  const textsOf = (name: string) =>
    fields.flatMap(({ fieldName, fieldText }) => (fieldName === name ? [fieldText] : []));
  expect(fields).toHaveLength(145);
  expect(textsOf('Duration')).toEqual(['7', '1']);
  expect(textsOf('ClosingTime')).toEqual(['22', '22']);
  expect(
    Object.fromEntries(fields.map(({ fieldName, fieldText }) => [fieldName, fieldText])),
  ).toMatchObject({
    ImageFullPath1: 'https://images.test/1',
    ImageWidth1: '',
    ImageHeight1: '20',
    ImageFullPath10: '',
    retpolicy: '0',
    shipschedule: '7',
    submitUnixtime: '1775012400',
    BidOrBuyPrice: '1500',
  });
});

test.each([
  ['SELLER', 'is_other_ship', ['', '定形外', '']],
  ['BUYER', 'is_other_ship', ['', '定形外', '300']],
  ['BUYER', 'is_jp_yupack_official_ship', ['60', '', '']],
] as const)('paid by the %s, %s posts size, name and fee', (payer, shipMethod, expected) => {
  const fields = preview(payer, { ship_method: shipMethod });
  const names = ['itemsize', 'shipname1', 'shipfee1'];
  expect(
    names.map((name) => fields.find(({ fieldName }) => fieldName === name)?.fieldText),
  ).toEqual(expected);
});

test.each([
  ['13', '2026-04-01'],
  // A closing that has just passed would be refused, and an auction that ran out could not be listed anew.
  ['12', '2026-04-08'],
])('with a closing fixed for today at %s, an auction listed at noon closes on %s', (hour, day) => {
  const fields = preview('SELLER', { closing_ymd: '2026-04-01', closing_time: hour });
  expect(fields.findLast(({ fieldName }) => fieldName === 'ClosingYMD')?.fieldText).toBe(day);
});

test('the listing is found at any place of a page, but not endlessly deep', () => {
  const content = {
    descriptionHtml: null,
    chargeForShipping: 'winner',
    shippingUlt: { shipSchedule: 2 },
    seller: { location: { prefCode: '13' } },
  };
  const nested = (depth: number): unknown => (depth === 0 ? content : [nested(depth - 1)]);
  expect(contentObjectIn(nested(13), 0)).toBeNull();
  expect(shippingOfContent(contentObjectIn(nested(12), 0))).toEqual({
    payer: 'BUYER',
    duration: 'WITHIN_4_7_DAYS',
    originPrefecture: 'TOKYO',
  });
});
