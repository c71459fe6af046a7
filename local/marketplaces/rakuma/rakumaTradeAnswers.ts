import {
  type ListingOnMarketplace,
  type MessageOnMarketplace,
  type SellerAccount,
  type SellerRecords,
  type TradeOnMarketplace,
  TradeProgress,
} from '../marketplaceRecords.ts';
import { type MarketplaceAnswer, type MarketplaceRequest, page } from '../marketplaceRoutes.ts';
import { appending, escaped, imageUrlsOf, NOT_FOUND_PAGE, script } from './rakumaAnswers.ts';

const NOTIFICATIONS_ON_PAGE = 20;
const MESSAGES_SHOWN_MILLISECONDS = 7 * 86_400_000;

export const MESSAGE_LENGTH_LIMIT = 250;

export function tradeOfListing(
  { listings, trades }: SellerRecords,
  urlId: string | null,
): { readonly listing: ListingOnMarketplace; readonly trade: TradeOnMarketplace } | null {
  const listing = listings.find((one) => one.urlId === urlId);
  const trade = trades.find(({ externalItemId }) => externalItemId === listing?.externalItemId);
  return listing && trade && trade.progress !== TradeProgress.CANCELLED ? { listing, trade } : null;
}

/** Finished trades lose their messages after a while. */
export function areMessagesShown({ progress, updatedAt }: TradeOnMarketplace, now: Date): boolean {
  return (
    progress === TradeProgress.IN_PROGRESS ||
    now.getTime() - updatedAt.getTime() <= MESSAGES_SHOWN_MILLISECONDS
  );
}

/** Latest first, a page at a time. */
export function tradeNotificationsOf(
  { listings, trades }: SellerRecords,
  { address }: MarketplaceRequest,
): MarketplaceAnswer {
  const position = Number(address.searchParams.get('pos') ?? 0);
  const notifications = trades
    .flatMap((trade) => {
      const listing = listings.find((one) => one.externalItemId === trade.externalItemId);
      return listing ? notificationsOf(trade, listing) : [];
    })
    .sort((one, other) => other.at.getTime() - one.at.getTime());
  const next = position + NOTIFICATIONS_ON_PAGE;
  const fragments = notifications
    .slice(position, next)
    .map(({ html }) => appending('#trade_container', html));
  const more =
    next < notifications.length
      ? `$("#more").attr("href", "/notification/trade?pos=${next}");`
      : '';
  return script(`var container = $("#trade_container");\n${fragments.join('\n')}\n${more}`);
}

/** Its script knows only what was typed into the field. */
export function tradePageOf(
  account: SellerAccount,
  urlId: string | null,
  { csrfToken, imageOrigin, now }: { csrfToken: string; imageOrigin: string; now: Date },
): MarketplaceAnswer {
  const found = tradeOfListing(account.records, urlId);
  if (!found) return NOT_FOUND_PAGE;
  const { listing, trade } = found;
  const photo = `<div class="item_image" style="background-image: url('${imageUrlsOf(listing, imageOrigin)[0]}')"></div>`;
  if (!areMessagesShown(trade, now)) {
    return page(
      '取引画面',
      `${photo}<p>取引完了から一定期間が経過したため、取引メッセージを非公開にしました。</p>`,
    );
  }
  const rows = trade.messages.map((message) => messageRowOf(message, trade, account, imageOrigin));
  return page(
    '取引画面',
    `<meta name="csrf-token" content="${csrfToken}">${photo}
<div id="comments">${rows.join('\n')}</div>
<form id="comment-form"><textarea id="order-comment" maxlength="${MESSAGE_LENGTH_LIMIT}"></textarea>
<button type="button" id="comment-btn">送信する</button></form>
<script>
for (const button of document.querySelectorAll('#comment-btn')) {
  let body = '';
  const field = document.querySelector('#order-comment');
  field.addEventListener('input', () => { body = field.value; });
  button.addEventListener('click', async () => {
    const answer = await fetch('/transaction/comment', {
      method: 'POST',
      headers: { 'x-csrf-token': '${csrfToken}' },
      body: new URLSearchParams({ item_id: '${listing.urlId}', comment: body }),
    });
    if (answer.ok) document.querySelector('#comments').insertAdjacentHTML('beforeend', await answer.text());
  });
}
</script>`,
  );
}

/** The seller's messages stand on the left. */
export function messageRowOf(
  { body, isSentBySeller, sentAt }: MessageOnMarketplace,
  { buyerName }: TradeOnMarketplace,
  { accountId, displayName }: SellerAccount,
  imageOrigin: string,
): string {
  const side = isSentBySeller ? 'left' : 'right';
  const userId = isSentBySeller ? accountId : '900800700';
  const text = escaped(body).replaceAll('\n', '<br>\n');
  return `<div class="row comment-row ${side}-user">
<div class="col s2"><p><img src="${imageOrigin}/user/${userId}/icon.jpg"></p></div>
<div class="col s10">
<div class="col s6 padding-off"><p class="small-text user-name">${escaped(isSentBySeller ? displayName : buyerName)}</p></div>
<div class="col s6 padding-off"><p class="small-text right-align">${minuteInJapan(sentAt)}</p></div>
<div class="col s12 balloon-${side}"><p class="small-text">${text}</p></div>
</div>
</div>`;
}

export function saleDetailPageOf(
  { trades }: SellerRecords,
  itemId: string | null,
): MarketplaceAnswer {
  const trade = trades.find(({ externalItemId }) => externalItemId === itemId);
  if (!trade) return NOT_FOUND_PAGE;
  return page(
    '販売詳細',
    `<input type="hidden" id="ratOrderId" value="${trade.externalSaleId}">
<dl><dt>購入手続完了日</dt><dd>${dayInJapan(trade.orderedAt)}</dd></dl>`,
  );
}

export function salesResultsPageOf(
  { listings, settlements, trades }: SellerRecords,
  { address: { searchParams } }: MarketplaceRequest,
): MarketplaceAnswer {
  const month = `${searchParams.get('year')}年${searchParams.get('month')}月`;
  if (!/^\d{4}年([1-9]|1[0-2])月$/.test(month)) return { httpStatus: 400 };
  const settled = settlements.filter(({ settledAt }) => dayInJapan(settledAt).startsWith(month));
  const sections = settled.map(({ externalSaleId, fee, gross, settledAt, shipping }) => {
    const trade = trades.find((one) => one.externalSaleId === externalSaleId);
    const listing = listings.find((one) => one.externalItemId === trade?.externalItemId);
    return [
      dayInJapan(settledAt),
      escaped(listing?.title ?? ''),
      `オーダーID：${externalSaleId}`,
      ...['商品代金', yen(gross)],
      ...['販売手数料(10%)', yen(-fee)],
      ...(shipping > 0 ? ['かんたんラクマパック(日本郵便)利用料', yen(-shipping)] : []),
      ...['受取金額', yen(gross - fee - shipping)],
    ];
  });
  const sumOf = (column: 'fee' | 'gross' | 'shipping') =>
    settled.reduce((sum, settlement) => sum + settlement[column], 0);
  const totals = [
    ['販売合計額', yen(sumOf('gross'))],
    [
      ...['ラクマへのお支払総額', yen(-sumOf('fee') - sumOf('shipping'))],
      ...['販売手数料', yen(-sumOf('fee'))],
      ...['かんたんラクマパック利用料', yen(-sumOf('shipping'))],
    ],
  ];
  const lists = settled.length > 0 ? [...totals, ...sections] : [];
  return page(
    '販売実績',
    `<div id="sales_results"><h2 class="sales-results__heading">${month}</h2>
<p>取引件数：${settled.length}件</p><ul>
${lists.map((texts) => `<li class="sales-results__list">${texts.map((text) => `<span>${text}</span>`).join('')}</li>`).join('\n')}
</ul></div>`,
  );
}

type Notification = { readonly at: Date; readonly html: string };

function notificationsOf(
  trade: TradeOnMarketplace,
  { externalItemId, title, urlId }: ListingOnMarketplace,
): readonly Notification[] {
  const notification = (at: Date, clickValue: string, text: string): Notification => ({
    at,
    html: `<div class="media" data-rat="${escaped(`{"click_value":${clickValue},"item_id":${externalItemId}}`)}">
<a href="/transaction?item_id=${urlId}"><h4>${escaped(`「${title}」${text}`)}</h4></a>
<time datetime="${at.toISOString()}"></time></div>`,
  });
  const { externalSaleId, messages, orderedAt, progress, updatedAt } = trade;
  return [
    notification(orderedAt, externalSaleId, 'が購入されました。'),
    ...messages
      .filter(({ isSentBySeller }) => !isSentBySeller)
      .map(({ externalMessageId, sentAt }) =>
        notification(sentAt, externalMessageId, 'に取引メッセージが届きました。'),
      ),
    ...(progress === TradeProgress.IN_PROGRESS
      ? []
      : [notification(updatedAt, `${externalSaleId}1`, ENDING_TEXTS[progress])]),
  ];
}

const ENDING_TEXTS = {
  [TradeProgress.COMPLETED]: 'の取引が完了しました。',
  [TradeProgress.CANCELLED]: 'のキャンセル申請が承諾されました。取引のキャンセルをお待ちください。',
} as const;

const yen = (amount: number): string =>
  `${amount < 0 ? '-' : ''}¥${Math.abs(amount).toLocaleString('en-US')}`;

/** Such as "2026/03/04 05:06". */
function minuteInJapan(time: Date): string {
  const local = new Date(time.getTime() + 9 * 3_600_000).toISOString();
  return local.slice(0, 16).replaceAll('-', '/').replace('T', ' ');
}

function dayInJapan(time: Date): string {
  const [year, month, day] = minuteInJapan(time).slice(0, 10).split('/');
  return `${year}年${Number(month)}月${Number(day)}日`;
}
