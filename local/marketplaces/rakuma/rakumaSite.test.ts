import { afterEach, beforeEach, expect, test } from 'vitest';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { DEMO_ACCOUNT } from '../demoAccount.ts';
import { buyListing, completeTrade, writeTradeMessage } from '../marketplaceDeeds.ts';
import { ListingState } from '../marketplaceRecords.ts';
import { type Marketplaces, startMarketplaces } from '../marketplaces.ts';
import { draftOf } from './rakumaRules.ts';

let marketplaces: Marketplaces;
let cookie: string;

beforeEach(async () => {
  marketplaces = await startMarketplaces();
  const login = await fetch(`${marketplaces.origins.rakumaWeb}/users/sign_in`, {
    method: 'POST',
    body: new URLSearchParams(DEMO_ACCOUNT),
    redirect: 'manual',
  });
  cookie = login.headers.get('set-cookie')?.split(';', 1)[0] ?? '';
});
afterEach(() => marketplaces.close());

const account = () => marketplaces.state.accountOf('RAKUMA');
const deed = () => ({ account: account(), now: marketplaces.state.now() });
const passMilliseconds = (milliseconds: number) => {
  const later = new Date(marketplaces.state.now().getTime() + milliseconds);
  marketplaces.state.now = () => later;
};

test('lists by the actions of its page, the same photos once in two minutes', async () => {
  const photo = await upload();
  const argument = creationArgument([photo]);
  expect(await create(argument)).toMatchObject({ isSuccessful: true });
  expect(await create(argument)).toMatchObject({ isSuccessful: false, errorCode: 'E20004' });
  const [listing] = account().records.listings;
  expect(account().records.listings).toHaveLength(1);

  const selling = await readText('rakumaWeb', '/ajax/item/selling?page=1');
  expect(selling).toContain(`&quot;item_id&quot;:&quot;${listing?.externalItemId}&quot;`);
  const image = /src=\\"(.+?)\\"/.exec(selling)?.[1] ?? '';
  expect(image).toMatch(/\/img\/\d+\/m\/\d+\.jpg\?\d{10}$/);
  expect(await (await fetch(image.replace('/m/', '/original/'))).text()).toBe('a photo');
  expect(await readText('rakumaWeb', '/ajax/item/selling?page=2')).not.toContain('deal-item');

  passMilliseconds(120_000);
  expect(await create(argument)).toMatchObject({ isSuccessful: true });
});

test.each([
  ['a condition that is none', { status: '7' }, 'status'],
  ['a price as number', { sell_price: 1200 }, 'sell_price'],
  ['a title of blanks', { title: '　' }, 'title'],
  ['a missing field', { size: undefined }, 'size'],
  ['a field too many', { quantity: 1 }, 'itemRequestBody'],
])('refuses %s', async (_, change, message) => {
  const { itemRequestBody, ...others } = creationArgument([await upload()]);
  const argument = { itemRequestBody: { ...itemRequestBody, ...change }, ...others };
  expect(await create(argument)).toMatchObject({
    isSuccessful: false,
    errorMessage: expect.stringContaining(message),
  });
  expect(await create(creationArgument(['1']))).toMatchObject({ isSuccessful: false });
  expect(account().records.listings).toEqual([]);
});

test('does nothing for a page from before the last deployment', async () => {
  const argument = creationArgument([await upload()]);
  const page = await openPage('/item/new');
  passMilliseconds(86_400_000);
  expect(await callAction(page, 'itemRequestBody', argument)).toBeNull();
  expect(account().records.listings).toEqual([]);
});

test('an edit brings the whole form back, with the photos that stay', async () => {
  const { externalItemId, urlId } = await list({ detail: `${'長い説明。\n'.repeat(200)}終わり` });
  const page = await openPage(`/item/${urlId}/edit`);
  const { itemFormValues, itemId, itemImgs } = page.props;
  expect(itemId).toBe(Number(externalItemId));
  expect(itemFormValues).toMatchObject({ detail: '$d', sellPrice: 1200, deliveryArea: 13 });
  expect(page.flight).toContain('終わりe:[');
  const argumentWith = (images: object) => ({
    ...creationArgument([]),
    itemRequestBody: { ...FORM, item_id: itemId, sell_price: '900', size: 1 },
    itemImgsFromTmpBody: { create: '0', delete_img_ids: [], ...images },
  });
  const edit = (images: object) => callAction(page, 'itemRequestBody', argumentWith(images));
  const kept = String(itemImgs[0]?.itemImgId);
  const photo = await upload();
  const replacing = { item_img_ids: [''], tmp_img_ids: [photo] };
  expect(await edit(replacing)).toMatchObject({ isSuccessful: false });
  expect(await edit({ item_img_ids: [kept], tmp_img_ids: [''] })).toMatchObject({
    isSuccessful: true,
  });
  expect(await edit({ ...replacing, delete_img_ids: [kept] })).toMatchObject({
    isSuccessful: true,
  });
  expect(account().listingOf(externalItemId)).toMatchObject({
    variants: [{ price: 900 }],
    content: { images: [{ temporaryImageId: photo }] },
  });
});

test('what its seller took off is a draft, to be published or deleted', async () => {
  const listing = await list();
  account().changeListing(listing.externalItemId, { state: ListingState.STOPPED });
  const { draftId, draftUrlId } = draftOf(listing);
  expect((await send('rakumaItemPage', `/${listing.urlId}`)).status).toBe(404);
  expect(await readText('rakumaWeb', '/ajax/item/draft_list?listed=1')).toContain(
    `/drafts/${draftUrlId}/edit`,
  );
  const page = await openPage(`/drafts/${draftUrlId}/edit`);
  const { belonging_hash_id, belonging_type, from_ichiba, ...form } = FORM;
  const published = await callAction(page, 'draftsBody', {
    draftsBody: { ...form, item_id: page.props.itemId, draft_id: draftId, sell_price: 1200 },
    draftsImgsFromTmpBody: {
      item_img_ids: page.props.itemImgs.map(({ itemImgId }) => String(itemImgId)),
      delete_img_ids: [],
      tmp_img_ids: [''],
    },
    toPublish: true,
  });
  expect(published).toMatchObject({ isSuccessful: true });
  expect(account().listingOf(listing.externalItemId)?.state).toBe(ListingState.OPEN);

  account().changeListing(listing.externalItemId, { state: ListingState.STOPPED });
  const deletion = await remove(`/drafts/${draftUrlId}`);
  expect(deletion.headers.get('location')).toMatch(/\/draft#after-selling$/);
  expect(account().listingOf(listing.externalItemId)?.state).toBe(ListingState.ENDED);
  expect(await readText('rakumaWeb', '/ajax/item/draft_list?listed=1')).toContain(`item_list = ''`);
});

test('deletes what is on sale, and nothing that is sold', async () => {
  // Already April in Japan.
  marketplaces.state.now = () => new Date('2026-03-31T15:30:00Z');
  const [sold, other] = [await list(), await list()];
  const { externalSaleId } = buyListing(deed(), sold.externalItemId);
  expect((await remove(`/item/${other.urlId}`)).headers.get('location')).toBe('/sell');
  expect((await remove(`/item/${other.urlId}`)).status).toBe(404);
  expect((await remove(`/item/${sold.urlId}`)).headers.get('location')).toContain('/transaction');
  expect(account().records.listings.map(({ state }) => state)).toEqual([
    ListingState.ENDED,
    ListingState.SOLD,
  ]);
  expect(await readText('rakumaItemPage', `/${sold.urlId}`)).toContain('SOLD OUT');

  writeTradeMessage(deed(), externalSaleId, '</p>よろしく');
  const notifications = await readText('rakumaWeb', '/notification/trade?pos=0');
  expect(notifications.match(/click_value/g)).toHaveLength(2);
  const tradePath = `/transaction?item_id=${sold.urlId}`;
  expect(await readText('rakumaWeb', tradePath)).toContain('>&lt;/p&gt;よろしく</p>');
  completeTrade(deed(), externalSaleId);
  expect(await readText('rakumaWeb', '/ajax/item/sold?page=1')).toContain(tradePath);
  const salesResults = '/v2/sales_results?year=2026&month=4';
  expect(await readText('rakumaWebApplication', salesResults)).toContain(
    `オーダーID：${externalSaleId}`,
  );
  passMilliseconds(8 * 86_400_000);
  expect(await readText('rakumaWeb', tradePath)).not.toContain('comment-form');
});

const FORM = {
  title: 'マグカップ',
  detail: '白いマグカップです。',
  category: '1',
  p_category: '9',
  brand: null,
  size: '1',
  size_name: 'なし',
  status: '6',
  carriage: '1',
  delivery_method: '1',
  delivery_date: '1',
  delivery_area: '13',
  request_required: '0',
  belonging_hash_id: null,
  belonging_type: null,
  from_ichiba: 0,
};

function creationArgument(photos: readonly string[]) {
  return {
    itemRequestBody: { item_id: 0, ...FORM, sell_price: '1200' },
    itemImgsFromTmpBody: {
      item_img_ids: photos.map(() => ''),
      delete_img_ids: [],
      tmp_img_ids: photos,
      create: '1',
    },
    toDraft: false,
  };
}

async function upload(): Promise<string> {
  const photo = new File(['a photo'], 'photo.jpg', { type: 'image/jpeg' });
  const argument = { tempImgId: null, formData: '$K1' };
  const reply = await callAction(await openPage('/item/new'), 'tempImgId', argument, photo);
  return String(reply?.data?.tempImgId);
}

async function create(argument: object) {
  return callAction(await openPage('/item/new'), 'itemRequestBody', argument);
}

async function list(change: object = {}) {
  const argument = creationArgument([await upload()]);
  await create({ ...argument, itemRequestBody: { ...argument.itemRequestBody, ...change } });
  const [listing] = account().records.listings;
  if (!listing) throw new Error('not listed');
  return listing;
}

type OpenedPage = {
  readonly path: string;
  readonly script: string;
  readonly flight: string;
  readonly props: {
    readonly itemId: number;
    readonly itemFormValues: object;
    readonly itemImgs: readonly { readonly itemImgId: number }[];
  };
};

async function openPage(path: string): Promise<OpenedPage> {
  const html = await readText('rakumaWeb', path);
  const chunks = html.matchAll(/__next_f\.push\(\[1,(".*?")\]\)<\/script>/g);
  const flight = [...chunks].map(([, chunk]) => JSON.parse(chunk ?? '')).join('');
  const [, props = ''] = /e:(\["\$","\$L5".*)\n$/.exec(flight) ?? [];
  const scriptPath = /src="(.+?)"/.exec(html)?.[1] ?? '';
  return {
    path,
    script: await readText('rakumaWeb', scriptPath),
    flight,
    props: JSON.parse(props)[3],
  };
}

/** As the page's own script calls it. Null is an answer without a word. */
async function callAction(
  { flight, path, script }: OpenedPage,
  firstField: string,
  argument: object,
  photo?: File,
): Promise<{ isSuccessful: boolean; data?: { tempImgId?: number } } | null> {
  const [, actionId = ''] =
    new RegExp(`\\$\\)\\("(\\w+)"\\);[^;]*\\(\\{${firstField}:`).exec(script) ?? [];
  const [, sessionId] = /\na:\{"id":"(\w+)"/.exec(flight) ?? [];
  const [, token = ''] = /\nc:(".*")\n/.exec(flight) ?? [];
  const form = new FormData();
  if (photo) form.set('_1_image', photo);
  form.set('2', token);
  form.set('3', '["$@2"]');
  form.set('4', JSON.stringify({ id: sessionId, bound: '$@3' }));
  form.set('0', JSON.stringify([{ ...argument, isSameUserSession: '$h4' }]));
  const answer = await send('rakumaWeb', path, {
    method: 'POST',
    headers: { 'next-action': actionId },
    body: form,
  });
  const [, reply] = (await answer.text()).split('\n1:');
  return reply ? JSON.parse(reply) : null;
}

async function remove(path: string): Promise<Response> {
  const [, token = ''] =
    /"csrf-token" content="(.+?)"/.exec(await readText('rakumaWeb', '/')) ?? [];
  return send('rakumaWeb', path, {
    method: 'POST',
    headers: { 'x-csrf-token': token },
    body: new URLSearchParams({ _method: 'delete', authenticity_token: token }),
  });
}

async function readText(host: keyof MarketplaceOrigins, path: string): Promise<string> {
  return (await send(host, path)).text();
}

function send(
  host: keyof MarketplaceOrigins,
  path: string,
  { headers, ...init }: RequestInit = {},
): Promise<Response> {
  return fetch(marketplaces.origins[host] + path, {
    ...init,
    headers: { 'x-requested-with': 'XMLHttpRequest', ...(headers as object), cookie },
    redirect: 'manual',
  });
}
