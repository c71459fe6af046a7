/*
 * Builds the route tables of two origins, the auction site and the trade contact site, over one
 * seller account. Wrappers around the handlers decide what a request must bring: a login, a login
 * with a token, or for pages a login that is otherwise asked for by redirect. They all rest on
 * forAll, which first closes auctions whose time is up and turns refusals thrown by the rules into
 * JSON errors. Handlers look up records, leave the decisions to the rules and store the outcome
 * through the account.
 */
import { ListingState } from '../marketplaceRecords.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceSites,
  page,
  redirect,
} from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { SellingForms } from './sellingForms.ts';
import {
  accountPage,
  auctionPage,
  closedUnsoldListOf,
  messagesByDayOf,
  sellingListOf,
  soldListOf,
  tradePage,
} from './yahooAuctionAnswers.ts';
import {
  answeredTrade,
  cancelledAuction,
  closePassedAuctions,
  contentOf,
  findOpenAuction,
  hasCancelFee,
  orderIdOf,
  wrongRequest,
  YahooAuctionRefusal,
} from './yahooAuctionRules.ts';

type Answering = (request: MarketplaceRequest) => MarketplaceAnswer | Promise<MarketplaceAnswer>;

export function yahooAuctionSites(
  state: MarketplaceState,
): MarketplaceSites<'yahooAuction' | 'yahooAuctionTradeContact'> {
  const account = state.accountOf('YAHOO_AUCTION');
  const { yahooAuction, yahooAuctionTradeContact, yahooLogin } = state.origins;
  // The return address is encoded so that it stays a single parameter of the login address.
  const loginAddress = `${yahooLogin}/config/login?.done=${encodeURIComponent(`${yahooAuction}/`)}`;
  // One instance serves all requests, so a preview or submit can be matched with the form opened
  // earlier.
  const forms = new SellingForms(state, account);

  // Closing comes before the answer, and even before the login check, so handlers do not meet an
  // auction as open after its end.
  const forAll =
    (answer: Answering): Answering =>
    async (request) => {
      closePassedAuctions({ account, now: state.now() });
      try {
        // The await matters: without it a rejected promise would leave the try block, and refusals
        // from async handlers would not become JSON.
        return await answer(request);
      } catch (refusal) {
        // Other errors are passed on, so a programming mistake does not look like a refusal of the
        // marketplace.
        if (!(refusal instanceof YahooAuctionRefusal)) throw refusal;
        const { code, httpStatus, message } = refusal;
        return json({ error: { code, message } }, httpStatus);
      }
    };
  const reading = (answer: Answering): Answering =>
    forAll((request) => (state.isLoggedIn('yahoo', request) ? answer(request) : UNAUTHORIZED));
  // The login is checked before the token, so a request lacking both gets 401 rather than 403.
  const writing = (answer: Answering): Answering =>
    reading((request) => (state.hasCsrfToken(request) ? answer(request) : FORBIDDEN));
  const pageForSeller = (answer: Answering): Answering =>
    forAll((request) =>
      state.isLoggedIn('yahoo', request) ? answer(request) : redirect(loginAddress),
    );
  const tokenHeaderOf = (request: MarketplaceRequest) => ({
    'x-csrf-token': state.csrfTokenOf(request),
  });
  // Finds the trade by item, and by order too if oid is given. Without oid the order id is
  // compared with itself, so the first trade of the item is taken.
  const tradeOf = ({ address: { searchParams } }: MarketplaceRequest) =>
    account.records.trades.find(
      (trade) =>
        trade.externalItemId === searchParams.get('aid') &&
        (searchParams.get('oid') ?? orderIdOf(trade)) === orderIdOf(trade),
    );

  return {
    yahooAuction: {
      routes: {
        'GET /': () => page('Yahoo!オークション', `<a href="${loginAddress}">ログイン</a>`),
        'GET /my': pageForSeller(() => accountPage(account)),
        'GET /api/myauction/v1/myauction/items/selling': reading((request) =>
          json(sellingListOf(account.records, request, state.now())),
        ),
        'GET /api/myauction/v1/myauction/items/closed': reading((request) => {
          const sold = request.address.searchParams.get('sold');
          // A missing or different value is refused rather than taken as unsold.
          if (sold !== 'true' && sold !== 'false') throw wrongRequest('sold');
          const list =
            sold === 'true'
              ? soldListOf(account.records, request, yahooAuctionTradeContact)
              : closedUnsoldListOf(account.records, request);
          // The header hands out the token that the DELETE route below demands.
          return json(list, 200, tokenHeaderOf(request));
        }),
        'DELETE /api/myauction/v1/myauction/items/closed': writing(({ address }) => {
          const listing = account.listingOf(address.searchParams.get('auctionIds') ?? '');
          // The record itself stays; only its mark for the closed list is cleared. A second
          // removal therefore finds the mark gone and is refused.
          if (!listing || !contentOf(listing).isInClosedList) throw wrongRequest('auctionIds');
          const content = { ...listing.content, isInClosedList: false };
          account.changeListing(listing.externalItemId, { content });
          return json({});
        }),
        'GET /api/sell/v1/items/{auctionId}/close/preview': reading((request) => {
          if (request.address.searchParams.get('operation') !== 'CANCEL') {
            throw wrongRequest('operation');
          }
          // An unknown id gives 404, while an auction that is already over is refused with a code,
          // S5106 in the tests.
          const listing = findOpenAuction(account.records, request.slots.auctionId ?? '');
          if (!listing) return NOT_FOUND;
          return json({ hasCancelFee: hasCancelFee(listing) }, 200, tokenHeaderOf(request));
        }),
        'PUT /api/sell/v1/items/{auctionId}/close': writing(async (request) => {
          // A body that is not JSON becomes null and is left to the rules to judge. Reading it
          // before the lookup also means that nothing can change the listing between finding and
          // storing it.
          const body = await request.readJson().catch(() => null);
          const listing = findOpenAuction(account.records, request.slots.auctionId ?? '');
          if (!listing) return NOT_FOUND;
          const cancelled = cancelledAuction(listing, body, state.now());
          account.changeListing(listing.externalItemId, cancelled);
          return json({});
        }),
        'GET /jp/auction/{auctionId}': forAll((request) => {
          const listing = account.listingOf(request.slots.auctionId ?? '');
          const isSeenBySeller = state.isLoggedIn('yahoo', request);
          return listing
            ? auctionPage(listing, account.records, { isSeenBySeller })
            : page('Yahoo!オークション', '<p>ページが見つかりません</p>', 404);
        }),
        'GET /images/{imageId}': (request) => forms.readPhoto(request),
        'POST /img/images/new': reading((request) => forms.takePhoto(request)),
        'GET /sell/jp/show/submit': pageForSeller(() => forms.openListingForm()),
        'GET /sell/jp/show/updateauction': pageForSeller(({ address }) => {
          const listing = account.listingOf(address.searchParams.get('aID') ?? '');
          return listing?.state === ListingState.OPEN
            ? forms.openUpdateForm(listing)
            : page('Yahoo!オークション', '<p>このオークションは編集できません</p>');
        }),
        'POST /sell/jp/show/preview': pageForSeller((request) => forms.preview(request)),
        'POST /sell/jp/config/submit': pageForSeller((request) => forms.submit(request)),
      },
    },
    yahooAuctionTradeContact: {
      routes: {
        'GET /seller/top': ({ address }) =>
          redirect(`${yahooAuctionTradeContact}/trade/top${address.search}`),
        'GET /trade/top': pageForSeller((request) => {
          const trade = tradeOf(request);
          return trade
            ? tradePage(trade, account, state.csrfTokenOf(request))
            : page('取引ナビ', '<p>取引が見つかりません</p>', 404);
        }),
        'POST /web/api/secure/trade/web/secure/trade/v1/messages': writing(async (request) => {
          const body = await request.readJson().catch(() => null);
          const trade = answeredTrade(account.records, body, state.now());
          account.changeTrade(trade.externalSaleId, trade);
          return json({ messages: messagesByDayOf(trade, account.displayName) }, 201);
        }),
      },
    },
  };
}

/**
 * These answers are built once and shared by all refused requests, so they must not be altered per
 * request.
 */
const UNAUTHORIZED = json({ error: { code: 'G0001', message: 'ログインが必要です' } }, 401);
const FORBIDDEN = json({ error: { code: 'token', message: 'ページを開き直してください' } }, 403);
const NOT_FOUND = json({ error: 'Not Found' }, 404);
