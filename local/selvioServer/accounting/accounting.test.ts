import { afterEach, beforeEach, expect, test } from 'vitest';
import { listingSnapshotsOf } from '../imports/listingSnapshots.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { recordSale } from '../sales/recordSale.ts';
import { detectSale, saleIntakesOf } from '../sales/saleIntakes.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { newId, type ServerState, sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { newSettlement, settlementsOf } from './settlements.ts';

let server: SelvioServer;
let get: ReturnType<typeof requestsTo>['get'];
let post: ReturnType<typeof requestsTo>['post'];

beforeEach(async () => {
  server = await startSelvioServer();
  ({ get, post } = requestsTo(server));
});

afterEach(() => server.close());

type Changed = Partial<Parameters<typeof newSettlement>[0]>;

function put(state: ServerState, more: Changed) {
  const seller = sellerOf(state);
  settlementsOf(seller).settlements.push(
    newSettlement({
      settlementId: newId(state),
      platformAccountId: accountInUseOf(seller, 'MERCARI')?.platformAccountId ?? 0,
      platformCode: 'MERCARI',
      externalSettlementId: String(newId(state)),
      saleReferenceId: 'm1',
      productName: 'コート',
      grossAmount: 3000,
      feeAmount: 300,
      sellerShippingAmount: 750,
      dates: { ordered: '2026-04-01', completed: '2026-04-06' },
      ...more,
    }),
  );
}

const april = 'date_kind=SALES&period_from=2026-04-01&period_to=2026-04-30';

/** As the executor sends what a marketplace tells of the month. */
const importApril = (code: PlatformCode, rows: object) =>
  post('api/settlement-imports/import/', {
    platform_account_id: accountInUseOf(sellerOf(server.state), code)?.platformAccountId,
    representative_platform_code: code,
    period_from: '2026-04-01',
    period_to: '2026-04-30',
    content_sha256: '0'.repeat(64),
    part_number: 1,
    part_count: 1,
    continuation_mark: null,
    ...rows,
  });

test('a settlement finds its sale, and a cancelled one takes back what it had brought', async () => {
  server.change((state) => {
    const coat = putProduct(state, { name: 'コート', listedOn: ['MERCARI'] });
    const saleReferenceId = coat.listingSettings[0]?.pages[0]?.externalItemId ?? '';
    recordSale(state, coat, { on: 'MERCARI', at: new Date('2026-04-01T00:00:00Z') });
    const settled = { externalSettlementId: 's1', saleReferenceId };
    put(state, settled);
    put(state, {
      ...settled,
      kind: 'REVERSAL',
      dates: { completed: '2026-04-06', cancelled: '2026-04-20' },
    });
    put(state, { dates: { ordered: '2026-04-28' } });
  });
  const { body } = await get(`api/accounting-screen/?${april}&offset=0&limit=50`);
  expect(body).toMatchObject({
    total_count: 2,
    settlements_without_sales_date_by_platform: [
      { sales_date_kind: 'COMPLETED', settlement_count: 1 },
    ],
    currency_totals: [{ settlement_count: 2, gross_amount: 0, net_amount: 0 }],
  });
  const byPurchase = april.replace('SALES', 'ORDERED');
  expect((await get(`api/accounting-screen/?${byPurchase}&offset=0&limit=50`)).body).toMatchObject({
    total_count: 2,
    settlements_without_sales_date_by_platform: [],
  });
  const [reversal, sale] = body.settlements;
  expect(reversal).toMatchObject({ net_amount: -1950, reversed_settlement_id: sale.settlement_id });
  expect(sale).toMatchObject({
    occurred_at: '2026-04-05T15:00:00.000Z',
    reversal_settlement_ids: [reversal.settlement_id],
    sale_match: { sale_match_state: 'MATCHED' },
    product_match: { product_match_state: 'MATCHED', products: [{ name: 'コート' }] },
  });
  const trend = (await get(`api/sales-trend/?${april}&trend_interval=WEEK`)).body;
  expect(trend.trend_spans).toEqual([
    { starts_on: '2026-04-01', ends_on: '2026-04-05' },
    { starts_on: '2026-04-06', ends_on: '2026-04-12' },
    { starts_on: '2026-04-13', ends_on: '2026-04-19' },
    { starts_on: '2026-04-20', ends_on: '2026-04-26' },
    { starts_on: '2026-04-27', ends_on: '2026-04-30' },
  ]);
  expect(
    trend.currency_series[0].points.map((point: { net_amount: number }) => point.net_amount),
  ).toEqual([0, 1950, 0, -1950, 0]);
});

test('a settlement that names only its order finds the sale by the title and price that it had', async () => {
  const title = `${'長'.repeat(63)} S`;
  server.change((state) => {
    const variations = [{ name: 'S' }, { name: 'M' }];
    const createdAt = '2026-04-03T00:00:00Z';
    const content = { name: '長'.repeat(70), createdAt, variations };
    const coat = putProduct(state, { ...content, listedOn: ['RAKUMA'] });
    const at = new Date('2026-04-04T00:00:00Z');
    for (const soldPrice of [900, 800]) recordSale(state, coat, { on: 'RAKUMA', at, soldPrice });
    coat.name = 'コート';
    const foundLater = { name: title, createdAt: '2026-04-20T00:00:00Z' };
    const other = putProduct(state, { ...foundLater, listedOn: ['RAKUMA'] });
    recordSale(state, other, { on: 'RAKUMA', at, soldPrice: 600 });
    const imported = putProduct(state, { name: 'シャツ', createdAt, listedOn: ['RAKUMA'] });
    recordSale(state, imported, { on: 'RAKUMA', at, soldPrice: 500 });
    const [setting] = imported.listingSettings;
    listingSnapshotsOf(sellerOf(state)).snapshots.push({
      listingSnapshotId: newId(state),
      platformAccountId: setting?.platformAccountId ?? 0,
      externalItemId: setting?.pages[0]?.externalItemId ?? '',
      ...{ title, price: 500, firstImageUrl: null, platformListedAt: null, listingState: 'OPEN' },
    });
  });
  const rows = [
    // From before the page was there.
    { 取引日: '2026年4月2日', 商品代金: '¥900' },
    { 取引日: '2026年4月6日', 商品代金: '¥900' },
    { 取引日: '2026年4月7日', 商品代金: '¥700' },
    { 取引日: '2026年4月8日', 商品代金: '¥600' },
    { 取引日: '2026年4月9日', 商品代金: '¥500' },
  ];
  await importApril('RAKUMA', {
    source_settlements: rows.map((row, index) => ({
      ...row,
      商品名: title,
      オーダーID: `${index}`,
    })),
  });
  const { body } = await get(`api/accounting-screen/?${april}&offset=0&limit=50`);
  expect(body.settlements).toMatchObject([
    { sale_match: { sale_match_state: 'MATCHED' } },
    { sale_match: { sale_match_state: 'MATCHED' } },
    { sale_match: { sale_match_state: 'SALE_NOT_RECORDED' } },
    { sale_match: { sale_match_state: 'MATCHED' } },
    { sale_match: { sale_match_state: 'SALE_NOT_RECORDED' } },
  ]);
});

test('a sale that the seller has linked is found by its price, whatever it was called there', async () => {
  const soldAt = '2026-04-04T00:00:00.000Z';
  const intake = server.change((state) => {
    const seller = sellerOf(state);
    sellOn(state, 'RAKUMA');
    const platformAccountId = accountInUseOf(seller, 'RAKUMA')?.platformAccountId ?? 0;
    const sale = { platformAccountId, externalItemId: 'r-1', urlId: null, soldPrice: 900, soldAt };
    detectSale({ seller, state, now: new Date(soldAt) }, { ...sale, detectedVia: 'RECONCILE' });
    return saleIntakesOf(seller).intakes[0]?.saleIntakeId;
  });
  const { productId, variations } = server.change((state) => putProduct(state, { name: 'コート' }));
  await post(`api/sale-intakes/${intake}/link-to-product/`, {
    product_id: productId,
    variation_id: variations[0]?.variationId,
  });
  const rowOf = (取引日: string, オーダーID: string) => ({
    取引日,
    オーダーID,
    商品名: '冬の上着',
    商品代金: '¥900',
  });
  await importApril('RAKUMA', {
    source_settlements: [rowOf('2026年4月2日', '1'), rowOf('2026年4月9日', '2')],
  });
  const { body } = await get(`api/accounting-screen/?${april}&offset=0&limit=50`);
  expect(
    body.settlements.map(
      (one: { sale_match: { sale_match_state: string } }) => one.sale_match.sale_match_state,
    ),
  ).toEqual(['MATCHED', 'SALE_NOT_RECORDED']);
});

test('a file for the tax return is in balance, and holds only what the program can read', async () => {
  server.change((state) => {
    putProduct(state, { listedOn: ['MERCARI'] });
    put(state, { productName: `新品〜¥\t, "${'長'.repeat(70)}"😀`, optionFeeAmount: 200 });
    put(state, { grossAmount: 0, feeAmount: 0, sellerShippingAmount: 0 });
  });
  const send = (more: object = {}) =>
    post('api/tax-exports/export/', {
      software: 'YAYOI',
      date_kind: 'SALES',
      period_from: '2026-04-01',
      period_to: '2026-04-30',
      ...more,
    });
  expect((await send()).body).toMatchObject({
    refusal_reason: 'OPTION_FEE_HANDLING_NOT_CHOSEN',
    option_fee_settlements: [{ option_fee_amount: 200 }],
  });
  const handled = { option_fee_handling: 'OUTPUT_TO_LEDGER_ACCOUNT' };
  expect((await send({ ...handled, option_fee_ledger_account_name: '' })).httpStatus).toBe(409);
  const withName = { ...handled, option_fee_ledger_account_name: '雑費' };
  const { body: first } = await send(withName);
  expect(first).toMatchObject({
    included_settlement_count: 1,
    settlement_ids_without_journal: [expect.any(Number)],
    shortened_description_settlement_count: 1,
    removed_unencodable_character_settlement_count: 1,
    overlapping_tax_exports: [],
  });
  expect((await send(withName)).body.overlapping_tax_exports).toMatchObject([
    { tax_export_id: first.tax_export_id },
  ]);
  const text = new TextDecoder('shift_jis').decode(Buffer.from(first.csv_files[0], 'base64'));
  const [, ...rows] = text.trimEnd().split('\r\n');
  const cells = rows.map((row) => row.split(','));
  expect(cells.map((row) => [row[1], row[4], row[5], row[8]])).toEqual([
    ['売掛金', '3000', '売上高', '3000'],
    ['支払手数料', '300', '売掛金', '300'],
    ['荷造運賃', '750', '売掛金', '750'],
    ['雑費', '200', '売掛金', '200'],
  ]);
  const description = cells[0]?.[9] ?? '';
  expect(description).toMatch(/^メルカリ 新品～￥ 長+ m1$/);
  expect(description).toHaveLength(64);
});

test.each([
  ['{{platform_name}} {{platform_name}}', 'TEMPLATE_FIELD_REPEATED'],
  ['{{price}}', 'TEMPLATE_UNREADABLE'],
  ['売上 😀', 'TEXT_NOT_ENCODABLE'],
  ['長'.repeat(65), 'DESCRIPTION_TOO_LONG'],
  ['売上 {{product_name}}', null],
])('a description like %s is refused with %s', async (description_template, reason) => {
  const { lines, receivable_line, software } = (await get('api/tax-csv-settings/')).body;
  const [sales, ...others] = lines;
  const edit = (changed: object) =>
    post('api/tax-csv-line-settings/edit/', {
      software,
      lines: [{ ...sales, ...changed }, ...others],
      receivable_line,
    });
  const { body } = await edit({ description_template });
  if (reason === null) {
    expect((await get('api/tax-csv-settings/')).body.lines[0]).toMatchObject({
      description_template,
    });
    return;
  }
  expect(body).toMatchObject({
    refusal_reason: reason,
    refused_journal_line_role: 'SALES',
    refused_setting_field: 'DESCRIPTION_TEMPLATE',
  });
});

test('another software takes over the accounts, and each keeps its own sub-accounts', async () => {
  const read = async () => (await get('api/tax-csv-settings/')).body;
  const { lines, receivable_line } = await read();
  const [sales, ...others] = lines;
  await post('api/tax-csv-line-settings/edit/', {
    software: 'YAYOI',
    lines: [{ ...sales, ledger_account_name: '物販', sub_account_template: '古着' }, ...others],
    receivable_line,
  });
  for (const [software, sub_account_template] of [
    ['MONEY_FORWARD', ''],
    ['YAYOI', '古着'],
  ]) {
    await post('api/tax-csv-settings/edit-software/', { software });
    expect((await read()).lines[0]).toMatchObject({
      ledger_account_name: '物販',
      sub_account_template,
    });
  }
});

test('an order counts from the day it was shipped on, and only then can it be taken back', async () => {
  server.change((state) => void putProduct(state, { listedOn: ['MERCARI_SHOPS'] }));
  const take = (orderId: string, days: object) =>
    importApril('MERCARI_SHOPS', {
      source_settlements: [
        {
          明細番号: orderId,
          注文番号: orderId,
          '売上（税込）': '2,200',
          数量: '1',
          購入日: '2026/04/01',
          ...days,
        },
      ],
    });
  const readApril = async () =>
    (await get(`api/accounting-screen/?${april}&offset=0&limit=50`)).body;

  await take('sent', {});
  expect(await readApril()).toMatchObject({
    currency_totals: [],
    settlements_without_sales_date_by_platform: [{ settlement_count: 1 }],
  });
  await take('sent', { 発送日: '2026/04/03', 'メルカリ便送料（税込）': '750' });
  // Until the money is there, it may still be taken back.
  const { login_providers } = (await get('api/settlement-imports/')).body;
  expect(login_providers).toContainEqual(
    expect.objectContaining({
      representative_platform_code: 'MERCARI_SHOPS',
      latest_import: expect.objectContaining({ oldest_awaiting_confirmation_date: '2026-04-01' }),
    }),
  );
  await take('never sent', { キャンセル日: '2026/04/05' });
  // Of the same order as the sale that was sent.
  const sentBack = { 注文番号: 'sent', 発送日: '2026/04/03', キャンセル日: '2026/04/05' };
  await take('sent back', sentBack);
  expect(await readApril()).toMatchObject({
    total_count: 3,
    currency_totals: [{ gross_amount: 2200, seller_shipping_amount: 750 }],
    // What was never sent is missing nowhere.
    settlements_without_date_kind_count: 0,
    settlements_without_sales_date_by_platform: [],
    settlement_import_columns: [{ imported_until_at: '2026-04-30T14:59:59.000Z' }],
    settlements: [
      { settlement_kind: 'REVERSAL' },
      { external_settlement_id: 'sent back', reversal_settlement_ids: [expect.any(Number)] },
      { external_settlement_id: 'sent', reversal_settlement_ids: [] },
    ],
  });

  // The file of April may have been exported by then.
  await take('sent back in May', { 発送日: '2026/04/30', キャンセル日: '2026/05/02' });
  const may = 'period_from=2026-05-01&period_to=2026-05-31&offset=0&limit=50';
  for (const dateKind of ['SALES', 'ORDERED', 'SHIPPED']) {
    const { body } = await get(`api/accounting-screen/?date_kind=${dateKind}&${may}`);
    expect(body).toMatchObject({ currency_totals: [{ gross_amount: -2200 }] });
  }
});

test('two equal transfers of one day each have their fee, however often they are read', async () => {
  server.change((state) => void sellOn(state, 'RAKUMA'));
  const transfer = { 振込の日付: '2026年4月10日', 振込金額: '¥10,000', 振込手数料: '-¥210' };
  for (const source_payouts of [[transfer], [transfer, transfer], [transfer, transfer]]) {
    await importApril('RAKUMA', { source_settlements: [], source_payouts });
  }
  const { payouts } = settlementsOf(sellerOf(server.state));
  expect(payouts.map(({ feeAmount }) => feeAmount)).toEqual([210, 210]);
});

test('a marketplace that the seller has left is read as long as its account is there', async () => {
  server.change((state) => void sellOn(state, 'RAKUMA'));
  const columns = async () =>
    (await get(`api/accounting-screen/?${april}&offset=0&limit=50`)).body.settlement_import_columns;
  await post('api/selected-platforms/remove/', { platform_code: 'RAKUMA' });
  // The last sales may be settled weeks later.
  expect(await columns()).toMatchObject([{ platform_code: 'RAKUMA' }]);
  await post('api/platform-accounts/remove/', {
    platform_account_id: accountInUseOf(sellerOf(server.state), 'RAKUMA')?.platformAccountId,
    confirmed_unsent_purchase_greeting_count: 0,
  });
  expect(await columns()).toEqual([]);
});

test('donations of a corporation have an account that it has, unless the seller chose another', async () => {
  const donationAccount = async () =>
    (await get('api/tax-csv-settings/')).body.lines.find(
      ({ journal_line_role }: { journal_line_role: string }) => journal_line_role === 'DONATION',
    ).ledger_account_name;
  const { lines, receivable_line, software } = (await get('api/tax-csv-settings/')).body;
  await post('api/tax-csv-line-settings/edit/', { software, lines, receivable_line });
  await post('api/seller-settings/edit-tax-setting/', { business_entity_kind: 'CORPORATION' });
  expect(await donationAccount()).toBe('寄附金');
});
