import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import {
  askQuestion,
  buyListing,
  cancelTrade,
  completeTrade,
  writeTradeMessage,
} from './marketplaceDeeds.ts';
import {
  ListingState,
  type SellerAccount,
  TradeProgress,
  type VariantOnMarketplace,
} from './marketplaceRecords.ts';
import {
  escaped,
  type MarketplaceRoutes,
  type MarketplaceSite,
  page,
  redirect,
} from './marketplaceRoutes.ts';
import type { MarketplaceState } from './marketplaceState.ts';
import { askForBundle } from './mercari/mercariBundles.ts';
import { bidOnAuction, buyAuctionNow, endAuction } from './yahooAuction/yahooAuctionRules.ts';

const PATH = '/local';

/** Where each marketplace has its page. */
export const PLATFORM_CODE_BY_DEEDS_HOST: Partial<Record<keyof MarketplaceOrigins, string>> = {
  mercariWeb: 'MERCARI',
  mercariShops: 'MERCARI_SHOPS',
  rakumaWeb: 'RAKUMA',
  yahooAuction: 'YAHOO_AUCTION',
  yahooFurimaWeb: 'YAHOO_FURIMA',
};

/** What can happen to a listing, and where Selvio hears of it. */
const LISTING_DEEDS: readonly {
  readonly deed: string;
  readonly label: string;
  readonly platformCodes: readonly string[];
}[] = [
  { deed: 'buy', label: '買う', platformCodes: Object.values(PLATFORM_CODE_BY_DEEDS_HOST) },
  { deed: 'ask', label: '質問する', platformCodes: ['MERCARI', 'MERCARI_SHOPS'] },
  { deed: 'bundle', label: '次の商品とまとめて希望する', platformCodes: ['MERCARI'] },
  { deed: 'bid', label: '入札する', platformCodes: ['YAHOO_AUCTION'] },
  { deed: 'end', label: '終了時刻にする', platformCodes: ['YAHOO_AUCTION'] },
];

export const deedsAddressOf = (origins: MarketplaceOrigins): string => origins.mercariWeb + PATH;

/** Adds the page "/local", where a seller who tries Selvio out plays the buyer. */
export function withDeedsPage(
  site: MarketplaceSite,
  state: MarketplaceState,
  platformCode: string,
): MarketplaceSite {
  return {
    ...site,
    routes: { ...site.routes, ...deedRoutes(state, platformCode) },
    refuse: (request) =>
      request.address.pathname === PATH ? null : (site.refuse?.(request) ?? null),
  };
}

function deedRoutes(state: MarketplaceState, platformCode: string): MarketplaceRoutes {
  const account = state.accountOf(platformCode);
  const listingDeeds = LISTING_DEEDS.filter((one) => one.platformCodes.includes(platformCode));
  return {
    [`GET ${PATH}`]: () => {
      const { listings, trades } = account.records;
      const open = listings.filter((listing) => listing.state === ListingState.OPEN);
      const running = trades.filter((trade) => trade.progress === TradeProgress.IN_PROGRESS);
      return page(
        `${platformCode} の買い手`,
        `<nav>${linksTo(state.origins)}</nav>
        <h1>${platformCode}: 買い手としてためす</h1>
        <h2>出品中 ${open.length} 件</h2>
        ${open
          .map(
            ({ content, externalItemId, title, variants }) =>
              `<p>${escaped(title)} ¥${variants[0]?.price}
              ${listingDeeds
                .filter(({ deed }) => deed !== 'buy' || content.buyNowPrice !== null)
                .map(({ deed, label }) => button(deed, externalItemId, label))
                .join(' ')}</p>
              ${variants.length > 1 ? variants.map((one) => variantLine(externalItemId, one)).join('') : ''}`,
          )
          .join('')}
        <h2>取引中 ${running.length} 件</h2>
        ${running
          .map(
            ({ externalItemId, externalSaleId }) =>
              `<p>${escaped(account.listingOf(externalItemId)?.title ?? '')}
              ${button('write', externalSaleId, 'メッセージを送る')}
              ${button('complete', externalSaleId, '受け取る')}
              ${button('cancel', externalSaleId, 'キャンセルする')}</p>`,
          )
          .join('')}`,
      );
    },
    [`POST ${PATH}`]: async (request) => {
      const form = await request.readForm();
      const id = String(form.get('id'));
      const moment = { account, now: state.now() };
      const deeds: Readonly<Record<string, () => unknown>> = {
        buy: () =>
          platformCode === 'YAHOO_AUCTION'
            ? buyAuctionNow(moment, id)
            : buyListing(moment, id, {
                externalVariantId: form.get('variant')?.toString(),
                quantity: Number(form.get('quantity') ?? 1),
              }),
        ask: () => askQuestion(moment, id, '値下げはできますか？'),
        bundle: () => askForBundleWithNext(moment, id),
        bid: () => bidOnAuction(moment, id),
        end: () => endAuction(moment, id),
        write: () => writeTradeMessage(moment, id, 'はじめまして。いつごろ発送されますか？'),
        complete: () => completeTrade(moment, id),
        cancel: () => cancelTrade(moment, id),
      };
      deeds[String(form.get('deed'))]?.();
      return redirect(PATH);
    },
  };
}

/** The buyer offers a tenth less than both cost. After the last listing comes the first. */
function askForBundleWithNext(
  moment: { readonly account: SellerAccount; readonly now: Date },
  externalItemId: string,
): void {
  const open = moment.account.records.listings.filter(({ state }) => state === ListingState.OPEN);
  const place = open.findIndex((one) => one.externalItemId === externalItemId);
  const bundled = [open[place], open[(place + 1) % open.length]].flatMap((one) => one ?? []);
  const price = bundled.reduce((total, { variants }) => total + (variants[0]?.price ?? 0), 0);
  const itemIds = new Set(bundled.map((one) => one.externalItemId));
  if (itemIds.size > 1) askForBundle(moment, [...itemIds], Math.floor(price * 0.9));
}

const linksTo = (origins: MarketplaceOrigins): string =>
  Object.entries(PLATFORM_CODE_BY_DEEDS_HOST)
    .map(
      ([host, code]) => `<a href="${origins[host as keyof MarketplaceOrigins]}${PATH}">${code}</a>`,
    ) // the table's own keys
    .join(' ');

/** A size or colour, of which a buyer takes as many pieces as the field says. */
const variantLine = (
  externalItemId: string,
  { externalVariantId, name, price, quantity }: VariantOnMarketplace,
): string =>
  `<form method="post">・${escaped(name ?? '')} ¥${price} ${quantity} 点
  <input type="hidden" name="deed" value="buy"><input type="hidden" name="id" value="${escaped(externalItemId)}">
  <input type="hidden" name="variant" value="${escaped(externalVariantId)}">
  <input type="number" name="quantity" min="1" max="${quantity}" value="1"><button>買う</button></form>`;

const button = (deed: string, id: string, label: string): string =>
  `<form method="post" style="display:inline"><input type="hidden" name="deed" value="${deed}"><input type="hidden" name="id" value="${escaped(id)}"><button>${label}</button></form>`;
