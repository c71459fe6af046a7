import type { ShippingRead } from '#executor/jobs/shared/reconcileRecords.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { htmlPageOf } from '#executor/platforms/answerValues/htmlPage.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { PREFECTURES } from '#shared/prefectures.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { textPiecesOf } from './rakumaHtmlText.ts';

export enum PublicItemPageState {
  OPEN = 'OPEN',
  SOLD = 'SOLD',
  UNCLEAR = 'UNCLEAR',
}

export function publicItemPageRequestOf(urlId: string): PlatformRequest {
  return htmlPageRequestOf(RakumaEndpoint.PUBLIC_ITEM_PAGE, publicItemPageUrlOf(urlId));
}

export function reconcilePublicItemPageRequestOf(urlId: string): PlatformRequest {
  const endpoint = RakumaEndpoint.PUBLIC_ITEM_PAGE_IN_RECONCILE;
  return htmlPageRequestOf(endpoint, publicItemPageUrlOf(urlId));
}

export function sentShippingLookupPublicItemPageRequestOf(urlId: string): PlatformRequest {
  return asAnyVisitor(reconcilePublicItemPageRequestOf(urlId));
}

export function publicItemPageAfterEndingRequestOf(urlId: string): PlatformRequest {
  const endpoint = RakumaEndpoint.PUBLIC_ITEM_PAGE_AFTER_ENDING;
  return asAnyVisitor(htmlPageRequestOf(endpoint, publicItemPageUrlOf(urlId)));
}

export function htmlPageRequestOf(endpoint: RakumaEndpoint, url: string): PlatformRequest {
  return {
    platformCode: 'RAKUMA',
    endpoint,
    method: PlatformRequestMethod.GET,
    url,
    headers: { accept: 'text/html,application/xhtml+xml' },
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 20_000,
  };
}

function publicItemPageUrlOf(urlId: string): string {
  return `${marketplaceOrigins().rakumaItemPage}/${encodeURIComponent(urlId)}`;
}

function asAnyVisitor(request: PlatformRequest): PlatformRequest {
  return { ...request, sendingContext: SendingContext.WITHOUT_CREDENTIALS };
}

export function publicItemPageStateOf(html: string): PublicItemPageState {
  const isOffered = html.includes('購入に進む');
  // The seller's text or a buyer's comment may hold the words too.
  if (isOffered === html.includes('SOLD OUT')) return publicItemPageStateAfterEndingOf(html);
  return isOffered ? PublicItemPageState.OPEN : PublicItemPageState.SOLD;
}

/** After an ending, three places of the page have to agree. */
export function publicItemPageStateAfterEndingOf(html: string): PublicItemPageState {
  const page = htmlPageOf(html);
  const isShown = (element: string, text: string) =>
    [...page.querySelectorAll(element)].some(({ textContent }) => textContent.includes(text));
  const availability = page.querySelector(AVAILABILITY)?.getAttribute('content');
  const isOffered = isShown('a.btn_buy', '購入に進む');
  const isMarkedSold = isShown('span.type-modal__contents--button--sold', 'SOLD OUT');
  if (availability === 'in stock' && isOffered && !isMarkedSold) return PublicItemPageState.OPEN;
  if (availability === 'out of stock' && isMarkedSold && !isOffered) {
    return PublicItemPageState.SOLD;
  }
  return PublicItemPageState.UNCLEAR;
}

const AVAILABILITY = ['property', 'name', 'itemprop']
  .map((name) => `meta[${name}="product:availability" i]`)
  .join();

const PREFECTURE_NAMES = [
  ...['北海道', '青森県', '岩手県', '宮城県', '秋田県', '山形県', '福島県', '茨城県', '栃木県'],
  ...['群馬県', '埼玉県', '千葉県', '東京都', '神奈川県', '新潟県', '富山県', '石川県', '福井県'],
  ...['山梨県', '長野県', '岐阜県', '静岡県', '愛知県', '三重県', '滋賀県', '京都府', '大阪府'],
  ...['兵庫県', '奈良県', '和歌山県', '鳥取県', '島根県', '岡山県', '広島県', '山口県', '徳島県'],
  ...['香川県', '愛媛県', '高知県', '福岡県', '佐賀県', '長崎県', '熊本県', '大分県', '宮崎県'],
  ...['鹿児島県', '沖縄県'],
];

const PAYER_BY_TEXT = new Map([
  ['送料込', 'SELLER'],
  ['着払い', 'BUYER'],
] as const);
const DURATION_BY_TEXT = new Map([
  ['1～2日', 'WITHIN_1_2_DAYS'],
  ['2～3日', 'WITHIN_2_3_DAYS'],
  ['4～7日', 'WITHIN_4_7_DAYS'],
] as const);
const PREFECTURE_BY_TEXT = new Map(
  PREFECTURE_NAMES.map((name, index) => [name, PREFECTURES[index]]),
);

/** In the order in which the clue for developers names them. */
const SHOWN_SETTINGS = [
  { setting: 'payer', nameInClue: '送料の負担', heading: '配送料の負担' },
  { setting: 'duration', nameInClue: '発送までの日数', heading: '発送日の目安' },
  { setting: 'originPrefecture', nameInClue: '発送元', heading: '発送元の地域' },
] as const;

export function shippingReadFromPublicItemPage(html: string): ShippingRead {
  const rows = itemDetailRowsOf(html);
  const [payer, duration, origin] = SHOWN_SETTINGS.map(({ heading }) => {
    const [row, ...others] = rows.filter((shown) => shown.heading === heading);
    return row && others.length === 0 ? row.text : '';
  });
  const days = /^支払い後、(.*)で発送$/.exec(duration ?? '')?.[1] ?? duration;
  return {
    payer: valueOfTextIn(PAYER_BY_TEXT, payer),
    duration: valueOfTextIn(DURATION_BY_TEXT, days),
    originPrefecture: PREFECTURE_BY_TEXT.get(origin ?? '') ?? null,
  };
}

function valueOfTextIn<Value>(valueByText: ReadonlyMap<string, Value>, text = ''): Value | null {
  return valueByText.get(text) ?? null;
}

function itemDetailRowsOf(html: string): readonly { heading: string; text: string }[] {
  const rows = htmlPageOf(html).querySelectorAll('table.item__details tr');
  return [...rows].flatMap((row) => {
    const [heading, text] = ['th', 'td'].map((name) => row.querySelector(name));
    return heading && text
      ? [{ heading: textPiecesOf(heading).join(''), text: textPiecesOf(text).join('') }]
      : [];
  });
}

export function isEveryShippingValueRead(shipping: ShippingRead): boolean {
  return SHOWN_SETTINGS.every(({ setting }) => shipping[setting] !== null);
}

/** For developers. */
export function unreadShippingClueOf(shipping: ShippingRead): string {
  const unread = SHOWN_SETTINGS.filter(({ setting }) => shipping[setting] === null);
  const names = unread.map(({ heading, nameInClue }) => `${nameInClue}（見出し「${heading}」）`);
  return `ラクマの公開ページの商品情報の表（table.item__details）から読めなかった配送の設定: ${names.join('・')}`;
}
