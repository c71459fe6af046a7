import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import {
  type ListingOnMarketplace,
  ListingState,
  type SellerRecords,
  TradeProgress,
} from '../marketplaceRecords.ts';
import { type MarketplaceAnswer, type MarketplaceRequest, page } from '../marketplaceRoutes.ts';
import { contentOf, draftOf } from './rakumaRules.ts';

const CARDS_ON_PAGE = 20;

/** A list comes as a script that puts its cards into the page. */
export function sellingListOf(
  { listings }: SellerRecords,
  request: MarketplaceRequest,
  origins: MarketplaceOrigins,
): MarketplaceAnswer {
  const selling = listings.filter(
    ({ listedAt, state }) => state === ListingState.OPEN && listedAt <= request.listsShowUntil,
  );
  const cards = selling.map((listing) =>
    cardOf(listing, origins, {
      price: listing.variants[0]?.price,
      link: `${origins.rakumaItemPage}/${listing.urlId}`,
      more: `<a href="/item/${listing.urlId}/edit">編集する</a>`,
    }),
  );
  return listPageOf(cards, request, '出品中の商品はありません');
}

export function tradeListOf(
  { listings, trades }: SellerRecords,
  progress: TradeProgress,
  request: MarketplaceRequest,
  origins: MarketplaceOrigins,
): MarketplaceAnswer {
  const cards = trades.flatMap((trade) => {
    const listing = listings.find(({ externalItemId }) => externalItemId === trade.externalItemId);
    return listing && trade.progress === progress
      ? cardOf(listing, origins, {
          price: trade.soldPrice,
          link: `/transaction?item_id=${listing.urlId}`,
        })
      : [];
  });
  const emptyMessage =
    progress === TradeProgress.IN_PROGRESS
      ? '取引中の商品はありません'
      : '売却済みの商品はありません';
  return listPageOf(cards, request, emptyMessage);
}

/** Shows only the latest of the listings that were taken off. */
export function draftListOf(
  { listings }: SellerRecords,
  { address }: MarketplaceRequest,
): MarketplaceAnswer {
  const drafts =
    address.searchParams.get('listed') === '1'
      ? listings.filter(({ state }) => state === ListingState.STOPPED)
      : [];
  if (drafts.length === 0) return script(`var item_list = '';`);
  const cards = drafts.slice(0, CARDS_ON_PAGE).map(
    (draft) => `<div class="media deal-item"><a href="/drafts/${draftOf(draft).draftUrlId}/edit">
<h4 class="media-heading deal-item__heading">${escaped(draft.title)}</h4></a></div>`,
  );
  return script(appending('#after-selling-container', cards.join('')));
}

const PAYERS = ['送料込', '着払い'];
const DURATIONS = ['1～2日', '2～3日', '4～7日'];

/** What everybody sees. A cancelled sale takes the page away, as a deletion does. */
export function publicItemPageOf(
  { listings, trades }: SellerRecords,
  urlId: string | undefined,
): MarketplaceAnswer {
  const listing = listings.find((one) => one.urlId === urlId);
  const isCancelled = trades.some(
    ({ externalItemId, progress }) =>
      externalItemId === listing?.externalItemId && progress === TradeProgress.CANCELLED,
  );
  const isShown = listing?.state === ListingState.OPEN || listing?.state === ListingState.SOLD;
  if (!isShown || isCancelled) return NOT_FOUND_PAGE;
  const isSold = listing.state === ListingState.SOLD;
  const { carriage, delivery_area, delivery_date, detail } = contentOf(listing);
  const rows = [
    ['配送料の負担', PAYERS[carriage - 1]],
    ['発送日の目安', `支払い後、${DURATIONS[delivery_date - 1]}で発送`],
    ['発送元の地域', PREFECTURE_NAMES[delivery_area - 1]],
  ];
  return page(
    escaped(listing.title),
    `<meta property="product:availability" content="${isSold ? 'out of stock' : 'in stock'}">
<h1>${escaped(listing.title)}</h1><p>¥${listing.variants[0]?.price}</p><p>${escaped(detail)}</p>
<table class="item__details">
${rows.map(([heading, value]) => `<tr><th>${heading}</th><td>${value}</td></tr>`).join('\n')}
</table>
${
  isSold
    ? '<span class="type-modal__contents--button--sold">SOLD OUT</span>'
    : '<a class="btn btn_buy" href="/buy">購入に進む</a>'
}`,
  );
}

export const NOT_FOUND_PAGE = page(
  'ラクマ',
  '<div class="not-found-message"><p>お探しのページは見つかりませんでした</p></div>',
  404,
);

export function imageUrlsOf(listing: ListingOnMarketplace, imageOrigin: string): readonly string[] {
  return contentOf(listing).images.map(
    ({ itemImageId, placedAt }) =>
      `${imageOrigin}/img/${listing.externalItemId}/m/${itemImageId}.jpg?${Math.floor(placedAt.getTime() / 1000)}`,
  );
}

/** Puts HTML at the end of an element of the page. */
export function appending(selector: string, html: string): string {
  const text = html
    .replaceAll('\\', '\\\\')
    .replaceAll('"', '\\"')
    .replaceAll('\n', '\\n')
    .replaceAll('</', '<\\/');
  return `$("${selector}").append("${text}");`;
}

export function script(body: string): MarketplaceAnswer {
  return { httpStatus: 200, headers: { 'content-type': 'text/javascript; charset=utf-8' }, body };
}

export function escaped(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');
}

function cardOf(
  listing: ListingOnMarketplace,
  { rakumaImage }: MarketplaceOrigins,
  { link, more = '', price }: { link: string; more?: string; price: number | undefined },
): string {
  const facts = { item_id: listing.externalItemId, item_name: listing.title, price };
  return `<div class="media deal-item" data-rat-item="${escaped(JSON.stringify(facts))}">
<a href="${link}"><img src="${imageUrlsOf(listing, rakumaImage)[0]}"></a>
<h4 class="media-heading deal-item__heading">${escaped(listing.title)}</h4>${more}</div>`;
}

function listPageOf(
  cards: readonly string[],
  { address }: MarketplaceRequest,
  emptyMessage: string,
): MarketplaceAnswer {
  const pageNumber = Number(address.searchParams.get('page') ?? 1);
  const shown = cards.slice((pageNumber - 1) * CARDS_ON_PAGE, pageNumber * CARDS_ON_PAGE);
  if (shown.length > 0) return script(appending('#item-container', shown.join('')));
  return script(
    pageNumber === 1
      ? appending('#item-container', `<p>${emptyMessage}</p>`)
      : '$("#next-page").remove();',
  );
}

const PREFECTURE_NAMES = [
  '北海道 青森県 岩手県 宮城県 秋田県 山形県 福島県 茨城県 栃木県 群馬県 埼玉県 千葉県 東京都 神奈川県',
  '新潟県 富山県 石川県 福井県 山梨県 長野県 岐阜県 静岡県 愛知県 三重県 滋賀県 京都府 大阪府 兵庫県',
  '奈良県 和歌山県 鳥取県 島根県 岡山県 広島県 山口県 徳島県 香川県 愛媛県 高知県 福岡県 佐賀県 長崎県',
  '熊本県 大分県 宮崎県 鹿児島県 沖縄県',
].flatMap((names) => names.split(' '));
