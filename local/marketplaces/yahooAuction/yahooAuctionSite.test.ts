/*
 * Drives a locally started marketplace over HTTP as a seller's browser would, and checks the
 * pages, lists and stored records that result. Each test gets a fresh marketplace, a login cookie
 * and a clock fixed at NOW; tests that need time to pass replace the clock. Listing takes three
 * steps in a fixed order: open the form and send a photo, preview the fields, then submit the
 * hidden fields of that preview. Purchases, bids and the buyer's messages skip HTTP and go
 * straight into the marketplace state.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DEMO_ACCOUNT } from '../demoAccount.ts';
import { buyListing, writeTradeMessage } from '../marketplaceDeeds.ts';
import { ListingState } from '../marketplaceRecords.ts';
import { type Marketplaces, startMarketplaces } from '../marketplaces.ts';
import { LISTING_FORM_FIELD_NAMES } from './listingFormFieldNames.ts';
import { bidOnAuction } from './yahooAuctionRules.ts';

type Fields = Readonly<Record<string, string>>;

const ITEMS = '/api/myauction/v1/myauction/items';
const SAME_TITLE = 'すでに同じタイトルのオークションが出品されています';
const STALE = '正しい手順で出品がなされませんでした';
/**
 * Noon in Japan. The expected start time, message time and leftTime all follow from this moment.
 */
const NOW = new Date('2026-03-02T03:00:00Z');

let marketplaces: Marketplaces;
let cookie: string;

beforeEach(async () => {
  marketplaces = await startMarketplaces();
  // The site asks this function for the time at each request, so a test moves time on by assigning
  // another one.
  marketplaces.state.now = () => NOW;
  // A followed redirect would give the headers of the next page, so the redirect stays manual to
  // keep the cookie of the login answer readable.
  const login = await fetch(`${marketplaces.origins.yahooLogin}/config/login`, {
    method: 'POST',
    body: new URLSearchParams(DEMO_ACCOUNT),
    redirect: 'manual',
  });
  // Only the name and value before the first semicolon go back to the server; attributes such as
  // Path do not belong in a Cookie header.
  cookie = login.headers.get('set-cookie')?.split(';', 1)[0] ?? '';
});
afterEach(() => marketplaces.close());

const account = () => marketplaces.state.accountOf('YAHOO_AUCTION');
/**
 * Reads the clock at each call, so a deed made after a test has moved the time carries the new
 * time.
 */
const deed = () => ({ account: account(), now: marketplaces.state.now() });

test('lists through the pages of the selling form', async () => {
  const id = await list();
  // From noon on 2 March to 22:00 on 9 March is 7 days and 10 hours, which gives a leftTime of
  // 640800 seconds.
  expect(await readJson(`${ITEMS}/selling?limit=100&offset=0`)).toMatchObject({
    items: [
      {
        auctionId: id,
        title: 'マグカップ "白"',
        price: 1200,
        buyNowPrice: 1200,
        bidCount: 0,
        leftTime: 7 * 86_400 + 10 * 3600,
      },
    ],
    totalResultsAvailable: 1,
  });
  const { item } = (await readPageState(`/jp/auction/${id}`)).item.detail;
  // The page words several values differently from the form: loc_cd 15 comes back as prefCode 19,
  // and shipping paid by the buyer as winner.
  expect(item).toMatchObject({
    status: 'open',
    bids: 0,
    startTime: '2026-03-02T12:00:00+09:00',
    endTime: '2026-03-09T22:00:00+09:00',
    conditionName: '未使用に近い',
    descriptionHtml: '白い<br>カップ',
    chargeForShipping: 'winner',
    shippingUlt: { shipSchedule: 7 },
    seller: { location: { prefCode: '19' } },
    amISellerInfo: {},
  });
  expect(await readPageState('/my')).toMatchObject({
    userSelf: { common: { aucUserId: account().accountId } },
  });
});

// Each row spoils one thing in an otherwise acceptable form. The last column is the field marked
// as wrong, which may not be the one changed: a wrong ImageWidth1 is reported at ImageFullPath1,
// and a second way to ship at shipmethod_dummy.
test.each<[string, Fields, string]>([
  ['a title that is too long', { Title: '白'.repeat(66) }, 'Title'],
  ['a condition of another marketplace', { istatus: 'NEW' }, 'istatus'],
  ['an unknown prefecture', { loc_cd: '48' }, 'loc_cd'],
  [
    'a photo that was never sent',
    { ImageFullPath2: 'https://example.com/1.jpg' },
    'ImageFullPath2',
  ],
  ['a photo of another size', { ImageWidth1: '900' }, 'ImageFullPath1'],
  ['two ways to ship', { is_other_ship: 'yes' }, 'shipmethod_dummy'],
  ['a closing time too far ahead', { ClosingTime: '23', ClosingYMD: '2026-03-10' }, 'ClosingYMD'],
  ['an unknown field', { price: '1200' }, 'price'],
])('refuses %s', async (_, change, fieldName) => {
  const refused = await preview({ ...(await listingFields()), ...change });
  expect(refused).toContain('class="decErrorBox"');
  expect(refused).toContain(`class="is-error" name="${fieldName}"`);
  expect(account().records.listings).toEqual([]);
});

test('knows the title of the last listing, and a form that is older than another', async () => {
  const fields = await listingFields();
  const confirmed = fieldsIn(await preview(fields));
  // The price no longer matches the previewed one, so the submit is refused. The refusal does not
  // use up the form: the untouched fields succeed right after it.
  expect(await submit({ ...confirmed, StartPrice: '1' })).toContain(STALE);
  expect(await submit(confirmed)).toContain('出品：完了');
  expect(await submit(confirmed)).toContain(SAME_TITLE);
  expect(await preview(fields)).toContain(SAME_TITLE);

  // Opening another form makes the earlier one stale. The space added to the title below keeps the
  // same-title refusal from hiding the stale one.
  await listingFields();
  const older = await preview({ ...fields, Title: `${fields.Title} ` });
  expect(older).toContain(STALE);
  expect(older).not.toContain('decErrorBox');
  const newer = await preview({ ...(await listingFields()), Title: `${fields.Title} ` });
  expect(newer).toContain('出品：入力内容の確認');
  // The newer form was previewed but not submitted, so the count stays at one.
  expect(account().records.listings).toHaveLength(1);
});

test('an auction is cancelled once, and then deleted from the closed list', async () => {
  const id = await list();
  const close = `/api/sell/v1/items/${id}/close`;
  const opened = await send('GET', `${close}/preview?operation=CANCEL`);
  expect(await opened.json()).toEqual({ hasCancelFee: false });
  const token = opened.headers.get('x-csrf-token') ?? '';
  const cancel = (hasCancelFee: boolean, sentToken = token) =>
    send('PUT', close, JSON.stringify({ hasCancelFee, operation: 'CANCEL' }), sentToken);
  // Both refusals have to come before the real cancel, while the auction is still open. A foreign
  // token gives 403, and a fee that contradicts the preview gives 400.
  expect((await cancel(false, 'another')).status).toBe(403);
  expect((await cancel(true)).status).toBe(400);
  expect((await cancel(false)).status).toBe(200);
  expect(account().listingOf(id)?.state).toBe(ListingState.ENDED);
  expect(await (await cancel(false)).json()).toMatchObject({ error: { code: 'S5106' } });

  // A cancelled auction answers 404 but its page still carries the state, so both are checked on
  // one response.
  const ended = await send('GET', `/jp/auction/${id}`);
  expect(ended.status).toBe(404);
  expect(stateIn(await ended.text()).item.detail.item.status).toBe('cancelled');
  const closedList = `${ITEMS}/closed?sold=false&limit=1&offset=0`;
  expect(await readJson(closedList)).toMatchObject({ items: [{ auctionId: id }] });
  const remove = () => send('DELETE', `${ITEMS}/closed?auctionIds=${id}`, null, token);
  // The array awaits its elements in turn, so the second removal meets an auction that has already
  // left the closed list.
  expect([(await remove()).status, (await remove()).status]).toEqual([200, 400]);
  expect(await readJson(closedList)).toEqual({ items: [], totalResultsAvailable: 0 });
});

test('the form for changes takes a new price', async () => {
  const id = await list();
  // Opens the form for changes and previews it with both prices replaced; nothing is stored until
  // the caller submits the result.
  const edit = async (price: string) => {
    const form = fieldsIn(await readText(`/sell/jp/show/updateauction?aID=${id}`));
    const prices = { StartPrice: price, BidOrBuyPrice: price };
    return preview({ ...form, mode: 'update', ...prices, Description: '', Description_rte: '' });
  };
  // Full-width digits are refused. The s flag lets the pattern run across line breaks from the
  // message to the marked field.
  expect(await edit('９００')).toMatch(/半角数字で入力してください。.*is-error/s);
  const confirmed = await edit('900');
  expect(account().listingOf(id)?.variants).toMatchObject([{ price: 1200 }]);
  expect(await submit(fieldsIn(confirmed))).toContain('管理：オークションの編集 - 完了');
  expect(account().listingOf(id)).toMatchObject({
    variants: [{ price: 900 }],
    content: { buyNowPrice: 900, descriptionHtml: '白い<br>カップ' },
  });
});

test('what is sold stays sold, and its winner is answered', async () => {
  const id = await list();
  const { externalSaleId } = buyListing(deed(), id);
  // Written raw into the page, this closing tag would end the state script early, and stateIn
  // would fail to parse the piece before it.
  writeTradeMessage(deed(), externalSaleId, '</script>よろしく');
  const refused = await send('GET', `/api/sell/v1/items/${id}/close/preview?operation=CANCEL`);
  expect(await refused.json()).toMatchObject({ error: { code: 'S5106' } });
  expect((await readPageState(`/jp/auction/${id}`)).item.detail.item).toMatchObject({
    status: 'closed',
    highestBidders: { totalHighestBidders: 1 },
  });
  const { items } = await readJson(`${ITEMS}/closed?sold=true&limit=100&offset=0`);
  expect(items).toMatchObject([{ auctionId: id, price: 1200, soldInfo: { trade: {} } }]);

  // contactUrl is a full address, while send puts an origin before a path, so the cookie is passed
  // by hand here.
  const entrance = await fetch(items[0].soldInfo.winner.contactUrl, { headers: { cookie } });
  const { top } = stateIn(await entrance.text());
  expect(top).toMatchObject({
    type: 'seller',
    orderId: expect.stringMatching(/^\d+-\d+-\d+$/),
    message: {
      canSend: true,
      messages: [{ date: '3月2日', dailyMessages: [{ time: '12:00', isOwn: false }] }],
    },
  });
  // Answers with the crumb of the trade page as token, on the trade origin. The order id 1-2-3 has
  // the right shape but belongs to no trade, hence the 400 below.
  const answer = async (orderId: string) => {
    const { yahooAuctionTradeContact } = marketplaces.origins;
    const path = '/web/api/secure/trade/web/secure/trade/v1/messages';
    const body = JSON.stringify({ body: '明日発送します', auctionId: id, orderId });
    return send('POST', path, body, top.crumb, yahooAuctionTradeContact);
  };
  expect((await answer('1-2-3')).status).toBe(400);
  const answered = await answer(top.orderId);
  expect(answered.status).toBe(201);
  // Both messages were written on the same day, so they share one group, the buyer's first.
  expect(await answered.json()).toMatchObject({
    messages: [{ dailyMessages: [{}, { body: '明日発送します', isOwn: true }] }],
  });
});

test('an auction without a buyer closes when its time is up', async () => {
  const id = await list();
  // 13:00 UTC is 22:00 in Japan, exactly the closing time, so that moment already counts as over.
  // No timer is involved: the next request closes the auction.
  marketplaces.state.now = () => new Date('2026-03-09T13:00:00Z');
  expect((await readPageState(`/jp/auction/${id}`)).item.detail.item.status).toBe('closed');
  expect(await readJson(`${ITEMS}/closed?sold=false`)).toMatchObject({
    items: [{ auctionId: id, endTime: '2026-03-09T22:00:00+09:00' }],
  });
});

/**
 * Lists at 1200 and then lowers the price in the records alone. The buy-now price stays at 1200,
 * which leaves room for bids below it.
 */
async function listFrom(startPrice: number): Promise<string> {
  const id = await list();
  const variants = account()
    .listingOf(id)
    ?.variants.map((one) => ({ ...one, price: startPrice }));
  account().changeListing(id, { variants });
  return id;
}

// A raise of 100, as in the next test, would take 1150 to 1250. That is past the buy-now price, so
// the auction is sold at 1200 without waiting for its end.
test('who would bid the buy-now price or more pays that', async () => {
  const id = await listFrom(1150);
  bidOnAuction(deed(), id);
  expect(await readJson(`${ITEMS}/closed?sold=true`)).toMatchObject({ items: [{ price: 1200 }] });
});

// One bid raises 1000 to 1100, below the buy-now price, so the auction stays in the selling list
// until the clock reaches its end.
test('with a bid the auction goes to the highest bidder when its time is up', async () => {
  const id = await listFrom(1000);
  bidOnAuction(deed(), id);
  expect(await readJson(`${ITEMS}/selling`)).toMatchObject({
    items: [{ price: 1100, buyNowPrice: 1200, bidCount: 1 }],
  });
  marketplaces.state.now = () => new Date('2026-03-09T13:00:00Z');
  expect(await readJson(`${ITEMS}/closed?sold=true`)).toMatchObject({
    items: [{ auctionId: id, price: 1100, endTime: '2026-03-09T22:00:00+09:00' }],
  });
});

test('without the login a list says so, and a page leads to it', async () => {
  marketplaces.state.endSessions('yahoo');
  const list = await send('GET', `${ITEMS}/selling`);
  expect([list.status, await list.json()]).toMatchObject([401, { error: { code: 'G0001' } }]);
  // fetch follows the redirect, so the final address of the response shows where the page led.
  expect((await send('GET', '/sell/jp/show/submit?category=0')).url).toContain('/config/login');
});

/**
 * Takes the auction id from the link on the completion page. A refused listing has no such link
 * and does not throw here; it shows up in the assertions of the calling test.
 */
async function list(): Promise<string> {
  const completed = await submit(fieldsIn(await preview(await listingFields())));
  return /\/jp\/auction\/(\w+)/.exec(completed)?.[1] ?? '';
}

/**
 * Opens a new form, which makes earlier ones stale, and sends a photo under its crumb. The address
 * and size in the upload's answer go into the fields, because a size that differs from the photo's
 * is refused.
 */
async function listingFields(): Promise<Fields> {
  const form = await readText('/sell/jp/show/submit?category=0');
  const crumb = /id="img_crumb" value="(.+?)"/.exec(form)?.[1] ?? '';
  const upload = new FormData();
  upload.append('.crumb', crumb);
  upload.append('files[0]', new File(['photo'], '1.jpg', { type: 'image/jpeg' }));
  const { images } = await (await send('POST', '/img/images/new', upload)).json();
  const [{ height, url, width }] = images;
  await send('POST', '/img/images/new', new URLSearchParams({ '.crumb': crumb, path: url }));
  // Later entries win: known names start blank, the form's own hidden values replace them, and the
  // seller's input comes last.
  return {
    ...Object.fromEntries(LISTING_FORM_FIELD_NAMES.map((name) => [name, ''])),
    ...fieldsIn(form),
    mode: 'submit',
    category: '2084',
    tos: 'yes',
    Quantity: '1',
    Title: 'マグカップ "白"',
    ImageFullPath1: url,
    ImageWidth1: String(width),
    ImageHeight1: String(height),
    istatus: 'used10',
    retpolicy: '0',
    submit_description: 'html',
    Description: '白い<br>カップ',
    loc_cd: '15',
    shipping: 'buyer',
    shipschedule: '7',
    is_jp_yupacket_official_ship: 'yes',
    ClosingYMD: '2026-03-09',
    ClosingTime: '22',
    salesmode: 'buynow',
    StartPrice: '1200',
    BidOrBuyPrice: '1200',
    ppayreg: '0',
  };
}

const preview = (fields: Fields) => post('/sell/jp/show/preview', fields);
const submit = (fields: Fields) => post('/sell/jp/config/submit', fields);

async function post(path: string, fields: Fields): Promise<string> {
  return (await send('POST', path, new URLSearchParams(fields))).text();
}

/**
 * Collects hidden inputs only, and only with type, name and value in this order. Escapes are
 * undone so that a title with quotes goes back as it was typed.
 */
function fieldsIn(html: string): Fields {
  const inputs = html.matchAll(/<input type="hidden" name="(.*?)" value="(.*?)">/g);
  const textOf = (value = '') =>
    value.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&quot;', '"');
  return Object.fromEntries([...inputs].map(([, name, value]) => [name, textOf(value)]));
}

/**
 * Reads the JSON state embedded in a page. A page without that script makes the parse throw, which
 * fails the test.
 */
function stateIn(html: string) {
  const text = /<script id="__NEXT_DATA__".*?>(.*?)<\/script>/.exec(html)?.[1] ?? '';
  return JSON.parse(text).props.pageProps.initialState;
}

const readText = async (path: string) => (await send('GET', path)).text();
const readJson = async (path: string) => (await send('GET', path)).json();
const readPageState = async (path: string) => stateIn(await readText(path));

/**
 * The default origin is read at each call, so it belongs to the marketplace of the running test.
 */
function send(
  method: string,
  path: string,
  body: BodyInit | null = null,
  token = '',
  origin = marketplaces.origins.yahooAuction,
): Promise<Response> {
  const headers = new Headers({ cookie, 'x-csrf-token': token });
  // Form bodies are left alone because fetch sets their content type itself, including the
  // boundary of a multipart upload.
  if (typeof body === 'string') headers.set('content-type', 'application/json');
  return fetch(origin + path, { method, headers, body });
}
