import { expect, test, vi } from 'vitest';
import type {
  PlatformRequest,
  PlatformResponse,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { RakumaOrderedDateReading } from './rakumaOrderedDateReading.ts';
import { RakumaSettlementReading } from './rakumaSettlementReading.ts';

type Answer = string | number;

/** Answers with a body, or with a status alone. */
function sessionAnswering(answerOf: (url: URL) => Answer) {
  const sendRequest = vi.fn(async ({ url }: PlatformRequest) => {
    const answer = answerOf(new URL(url));
    const response: PlatformResponse = {
      httpStatus: typeof answer === 'number' ? answer : 200,
      headers: {},
      bodyText: String(answer),
      finalUrl: url,
    };
    return { isReceived: true as const, response };
  });
  const sentPaths = () =>
    sendRequest.mock.calls.map(([{ url }]) => url.replace(/^.*\/\/[^/]*/, ''));
  return { sendRequest, sentPaths };
}

const section = (...pieces: string[]) =>
  `<li class="sales-results__list">${pieces.map((piece) => `<p>${piece}</p>`).join('')}</li>`;
const TRADE = section(
  ...['2026年3月5日', '赤い靴', 'オーダーID：123', '商品代金', '&yen;1,200'],
  ...['販売手数料(10%)', '-¥120', '受取金額', '¥1,080'],
);
const TOTALS =
  section('販売合計額', '¥1,200') + section('ラクマへのお支払総額', '販売手数料', '¥120');
const PAYOUT = section('2026年3月9日', '売上金振込', '振込金額', '¥800', '振込手数料', '-¥210');
const monthPage = (month: number, tradeCount: number, ...sections: string[]) =>
  `<div id="sales_results"><h2 class="sales-results__heading">2026年${month}月</h2>
  <p>取引件数 ${tradeCount}件</p><ul>${sections.join('')}</ul></div>`;

const PERIOD = { period: { periodFrom: '2026-03-15', periodTo: '2026-04-02' } };
const monthIn = ({ searchParams }: URL) => Number(searchParams.get('month'));

test('reads the months of a period whole', async () => {
  const session = sessionAnswering((url) =>
    monthIn(url) === 3 ? monthPage(3, 1, TRADE, TOTALS, PAYOUT) : monthPage(4, 0),
  );
  expect(await new RakumaSettlementReading(session).readSettlementSource(PERIOD)).toEqual({
    isSucceeded: true,
    succeededValue: {
      sourceSettlements: [
        {
          ...{ 取引日: '2026年3月5日', 商品名: '赤い靴', オーダーID: '123', 商品代金: '¥1,200' },
          ...{ 販売手数料: '-¥120', かんたんラクマパック利用料: '¥0', 受取金額: '¥1,080' },
        },
      ],
      sourcePayouts: [{ 振込の日付: '2026年3月9日', 振込金額: '¥800', 振込手数料: '-¥210' }],
      sourceBodySha256: expect.stringMatching(/^[0-9a-f]{64}$/),
      readPeriod: { periodFrom: '2026-03-01', periodTo: '2026-04-02' },
    },
  });
  expect(session.sentPaths()).toEqual([
    '/v2/sales_results?year=2026&month=3',
    '/v2/sales_results?year=2026&month=4',
  ]);
});

test.each([
  ['another month', monthPage(2, 0), 'MONTH_HEADING'],
  ['a trade more than its count', monthPage(3, 0, TRADE, TOTALS), 'MONTH_BALANCE'],
  ['totals that differ', monthPage(3, 2, TRADE, TRADE, TOTALS), 'MONTH_BALANCE'],
  ['an unknown section', monthPage(3, 1, TRADE, TOTALS, section('新しい欄')), 'SECTION_SHAPE'],
  [
    'a telephone number where the clue is cut',
    monthPage(3, 1, TRADE, TOTALS, section(`${'あ'.repeat(440)}090-1234-5678`)),
    'SECTION_SHAPE',
  ],
  ['two totals of a kind', monthPage(3, 1, TRADE, TOTALS, TOTALS), 'SECTION_SHAPE'],
])(
  'a month with %s ends the reading, and its trades stay out of the clue',
  async (_, html, check) => {
    const session = sessionAnswering(() => html);
    const reading = await new RakumaSettlementReading(session).readSettlementSource(PERIOD);
    const message = (!reading.isSucceeded && reading.triage.platformMessage) || '';
    expect(message).toContain(`落ちた確かめ: ${check}（`);
    expect(message).not.toMatch(/赤い靴|1,200|123/);
    expect(session.sendRequest).toHaveBeenCalledOnce();
  },
);

const soldList = (...itemIds: number[]) =>
  itemIds
    .map(
      (itemId) =>
        `<div class="media deal-item" data="{&quot;item_id&quot;:&quot;${itemId}&quot;}" href="/item/${String(itemId).padStart(16, '0')}">`,
    )
    .join('') || '$("#list")';
const saleOf = (itemId: string) =>
  `<input id="ratOrderId" value="9${itemId}"><dt>購入手続完了日</dt><dd>2026年3月${itemId}日</dd>`;

test('finds ordered dates through the sold list, and opens no sale twice', async () => {
  let brokenAnswer: Answer = '<html></html>';
  const { sendRequest, sentPaths } = sessionAnswering(({ pathname, searchParams }) => {
    const itemId = searchParams.get('item_id') ?? '';
    if (pathname === '/v2/sale/item') return itemId === '2' ? brokenAnswer : saleOf(itemId);
    return { 1: soldList(1, 2), 2: soldList(3, 1) }[Number(searchParams.get('page'))] ?? soldList();
  });
  const waitMilliseconds = vi.fn(async () => {});
  const reading = new RakumaOrderedDateReading({ sendRequest }, { waitMilliseconds });
  const readDates = async (orderedDateReadingRound: number, ...externalSettlementIds: string[]) => {
    sendRequest.mockClear();
    return reading.readOrderedDates({ externalSettlementIds, orderedDateReadingRound });
  };

  expect(await readDates(1, '93', '92')).toMatchObject({
    succeededValue: {
      orderedDates: [{ externalSettlementId: '93', orderedDateSourceValue: '2026年3月3日' }],
      externalSettlementIdsSkipped: ['92'],
      unreadableTriages: [{ errorNumber: 'E-ADAPTER-001' }],
    },
  });
  expect(waitMilliseconds.mock.calls).toEqual([[1000], [1000], [1000]]);

  await readDates(1, '91');
  expect(sentPaths()).toEqual([]);

  await readDates(1, '92');
  expect(sentPaths()).toEqual(['/ajax/item/sold?page=1', '/ajax/item/sold?page=3']);

  brokenAnswer = 429;
  expect(await readDates(2, '92')).toMatchObject({ triage: { meaning: 'RATE_LIMITED' } });
});

test('a long search lets the other jobs of the account go on between its turns', async () => {
  const { sendRequest, sentPaths } = sessionAnswering(({ pathname, searchParams }) => {
    if (pathname === '/v2/sale/item') return saleOf(searchParams.get('item_id') ?? '');
    return searchParams.get('page') === '1' ? soldList(1, 2, 3, 4, 5, 6, 7) : soldList();
  });
  const reading = new RakumaOrderedDateReading(
    { sendRequest },
    { waitMilliseconds: async () => {} },
  );
  const readDates = async () => {
    sendRequest.mockClear();
    const externalSettlementIds = ['96', '91'];
    return reading.readOrderedDates({ externalSettlementIds, orderedDateReadingRound: 1 });
  };
  expect(await readDates()).toMatchObject({
    succeededValue: {
      orderedDates: [{ externalSettlementId: '91' }],
      externalSettlementIdsSkipped: [],
      externalSettlementIdsStillSought: ['96'],
    },
  });
  expect(sentPaths()).toHaveLength(1 + 5);
  expect(await readDates()).toMatchObject({ succeededValue: { orderedDates: [{}, {}] } });
  expect(sentPaths()).toHaveLength(1 + 1);
});

test('a sale that could not be opened for a moment is not given up at a later turn', async () => {
  const { sendRequest } = sessionAnswering(({ pathname, searchParams }) => {
    const itemId = searchParams.get('item_id') ?? '';
    if (pathname === '/v2/sale/item') return itemId === '1' ? 503 : saleOf(itemId);
    return searchParams.get('page') === '1' ? soldList(1, 2, 3, 4, 5, 6, 7) : soldList();
  });
  const waitMilliseconds = async () => {};
  const reading = new RakumaOrderedDateReading({ sendRequest }, { waitMilliseconds });
  const wanted = { externalSettlementIds: ['91'], orderedDateReadingRound: 1 };
  await reading.readOrderedDates(wanted);
  expect(await reading.readOrderedDates(wanted)).toMatchObject({
    succeededValue: {
      externalSettlementIdsSkipped: ['91'],
      unreadableTriages: [{ exchangeClue: { httpStatus: 503 } }],
    },
  });
});

test('a sold list that neither shows sales nor says that there are none skips no settlement', async () => {
  const session = sessionAnswering(() => soldList());
  const reading = new RakumaOrderedDateReading(session, { waitMilliseconds: async () => {} });
  const request = { externalSettlementIds: ['91'], orderedDateReadingRound: 1 };
  expect(await reading.readOrderedDates(request)).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-001' },
  });
});
