import { randomUUID } from 'node:crypto';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceSites,
  page,
} from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { receiveDetailFileOf } from './receiveDetailFile.ts';
import {
  itemDetailOf,
  sellingListOf,
  soldListOf,
  threadOf,
  tradePageStateOf,
} from './yahooFurimaAnswers.ts';
import {
  answeredTrade,
  createdListing,
  deletedListing,
  editedListing,
  findListing,
  findTrade,
  YahooFurimaRefusal,
} from './yahooFurimaRules.ts';

type Answering = (request: MarketplaceRequest) => MarketplaceAnswer | Promise<MarketplaceAnswer>;

export function yahooFurimaSites(
  state: MarketplaceState,
): MarketplaceSites<'yahooFurimaWeb' | 'yahooFurimaSecure' | 'yahooAucpay'> {
  const account = state.accountOf('YAHOO_FURIMA');
  const imageByPath = state.photos;
  const isKnownImage = (url: string) =>
    url.startsWith(state.origins.yahooFurimaWeb) && imageByPath.has(new URL(url).pathname);
  const moment = () => ({ now: state.now(), isKnownImage });
  const crumbs = new Crumbs(state);

  /** Everything but the top page and the photos asks for the login. */
  const forSeller =
    (answer: Answering): Answering =>
    async (request) => {
      try {
        if (!state.isLoggedIn('yahoo', request)) return UNAUTHORIZED;
        return await answer(request);
      } catch (refusal) {
        if (!(refusal instanceof YahooFurimaRefusal)) throw refusal;
        const { code, httpStatus, message } = refusal;
        return json({ error: { name: 'RequestError', code, message } }, httpStatus);
      }
    };
  const writing = (answer: Answering, purposeOf = (_: MarketplaceRequest) => ITEM_CRUMB) =>
    forSeller((request) => {
      crumbs.spend(request, purposeOf(request));
      return answer(request);
    });

  return {
    yahooFurimaWeb: {
      routes: {
        'GET /': () => page('Yahoo!フリマ', '<p>Yahoo!フリマ</p>'),
        'GET /images/{imageId}': async ({ address }) => {
          const image = imageByPath.get(address.pathname);
          if (!image) return { httpStatus: 404 };
          const headers = { 'content-type': image.type };
          return { httpStatus: 200, headers, body: await image.bytes() };
        },
        'GET /api/user/v1/users/self': forSeller(() =>
          json({ id: account.accountId, nickname: account.displayName }),
        ),
        'GET /api/v1/users/self/items/selling': forSeller((request) =>
          json(sellingListOf(account.records, request)),
        ),
        'GET /api/v1/users/self/items/sold': forSeller((request) =>
          json(soldListOf(account.records, request)),
        ),
        'GET /api/item/v2/items/{itemId}': forSeller((request) => {
          const { address, slots } = request;
          const listing = findListing(account.records, slots.itemId ?? '');
          const isCrumbWanted = address.searchParams.get('needCrumb') === 'true';
          return json(
            itemDetailOf(listing, account.records),
            200,
            isCrumbWanted ? crumbs.headersOf(request) : {},
          );
        }),
        'PUT /api/item/v2/items/{itemId}': writing(async (request) => {
          const body = await jsonOf(request);
          const listing = findListing(account.records, request.slots.itemId ?? '');
          const edited = editedListing(listing, body, moment());
          account.changeListing(listing.externalItemId, edited);
          return json({ id: listing.externalItemId });
        }),
        'DELETE /api/v1/items/{itemId}': writing(({ slots }) => {
          const listing = findListing(account.records, slots.itemId ?? '');
          account.changeListing(listing.externalItemId, deletedListing(listing, state.now()));
          return { httpStatus: 200 };
        }),
      },
    },
    // Lets no page read its answers: Selvio's own page goes there with its web security off.
    yahooFurimaSecure: {
      routes: {
        'GET /api/v1/crumb': forSeller((request) => json({}, 200, crumbs.headersOf(request))),
        'POST /api/images': async (request) => {
          if (!state.isLoggedIn('yahoo', request)) {
            return imageRefusal('IMG_140001', 'ログインが必要です');
          }
          const form = await request.readForm().catch(() => new FormData());
          const [[name, image] = [], ...others] = [...form];
          if (name !== 'files[0]' || !(image instanceof File) || others.length > 0) {
            return imageRefusal('IMG_140002', '画像が不正です');
          }
          const path = `/images/${randomUUID()}`;
          imageByPath.set(path, image);
          return json({ images: [{ url: state.origins.yahooFurimaWeb + path }] });
        },
        'POST /api/item/v2/items': writing(async (request) => {
          const body = await jsonOf(request);
          const listing = createdListing(account.records, body, moment());
          account.addListing(listing);
          return json({ id: listing.externalItemId });
        }),
        'GET /api/v1/recommend/categories': forSeller(({ address }) => {
          const title = address.searchParams.get('title') ?? '';
          const fitting = CATEGORIES.filter(({ words }) => words.test(title));
          return json({ categories: fitting.map(({ id, name }) => ({ id, name })) });
        }),
        'GET /item/{itemId}/trade/seller': forSeller((request) => {
          const trade = findTrade(account.records, request.slots.itemId ?? '');
          const crumb = crumbs.issue(request, tradeCrumbOf(request));
          const pageState = JSON.stringify(tradePageStateOf(trade, account, crumb));
          return page(
            '取引',
            `<script id="__NEXT_DATA__" type="application/json">${pageState.replaceAll('<', '\\u003c')}</script>`,
          );
        }),
        'POST /api/v2/items/{itemId}/message': writing(async (request) => {
          const body = await jsonOf(request);
          const trade = findTrade(account.records, request.slots.itemId ?? '');
          const sender = { now: state.now(), sellerId: account.accountId };
          const answered = answeredTrade(trade, body, sender);
          account.changeTrade(trade.externalSaleId, answered);
          return json({ thread: threadOf(answered, account.accountId) });
        }, tradeCrumbOf),
      },
    },
    yahooAucpay: {
      routes: {
        'POST /detail-front/ReceiveDetailListDownload': forSeller(async (request) => {
          const month = String((await request.readForm()).get('_indication'));
          if (!/^\d{4}(0[1-9]|1[0-2])$/.test(month)) return { httpStatus: 400 };
          const auctions = state.accountOf('YAHOO_AUCTION').records;
          return {
            httpStatus: 200,
            headers: { 'content-type': 'text/csv; charset=Shift_JIS' },
            body: receiveDetailFileOf(month, { auctions, furima: account.records }),
          };
        }),
      },
    },
  };
}

const UNAUTHORIZED = json(
  { error: { name: 'UnauthorizedError', code: 'login', message: 'ログインが必要です' } },
  401,
);

const imageRefusal = (code: string, message: string): MarketplaceAnswer =>
  json({ Error: { Code: code, Message: message } }, 400);

const ITEM_CRUMB = 'item';
const tradeCrumbOf = ({ slots }: MarketplaceRequest): string => `trade ${slots.itemId}`;

const CATEGORIES = [
  { id: 2, name: 'ファッション', words: /ジャケット|コート|シャツ|ワンピース|スカート|パンツ/ },
  { id: 3, name: 'キッチン、食器', words: /マグ|カップ|皿|鍋|グラス/ },
  { id: 4, name: '本、雑誌', words: /本|巻|雑誌/ },
  { id: 5, name: 'カメラ', words: /カメラ|レンズ/ },
];

function jsonOf(request: MarketplaceRequest): Promise<unknown> {
  return request.readJson().catch(() => null);
}

/** Each is good for one write of the login that read it. */
class Crumbs {
  readonly #state: MarketplaceState;
  readonly #purposeByCrumb = new Map<string, string>();

  constructor(state: MarketplaceState) {
    this.#state = state;
  }

  issue(request: MarketplaceRequest, purpose: string): string {
    const crumb = `${this.#state.csrfTokenOf(request)}.${randomUUID()}`;
    this.#purposeByCrumb.set(crumb, purpose);
    return crumb;
  }

  headersOf(request: MarketplaceRequest): { readonly 'x-csrf-token': string } {
    return { 'x-csrf-token': this.issue(request, ITEM_CRUMB) };
  }

  spend(request: MarketplaceRequest, purpose: string): void {
    const crumb = String(request.headers['x-csrf-token']);
    const isOwn = crumb.startsWith(this.#state.csrfTokenOf(request));
    if (!isOwn || this.#purposeByCrumb.get(crumb) !== purpose) {
      throw new YahooFurimaRefusal(403, 'crumb', 'ページを開き直してください');
    }
    this.#purposeByCrumb.delete(crumb);
  }
}
