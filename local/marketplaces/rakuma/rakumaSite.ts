import { randomUUID } from 'node:crypto';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { loginPage } from '../loginPage.ts';
import { type ListingOnMarketplace, newDigits, TradeProgress } from '../marketplaceRecords.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceSites,
  page,
  redirect,
} from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { categoryIdsOfPhoto } from '../photoRecognition.ts';
import {
  draftListOf,
  escaped,
  NOT_FOUND_PAGE,
  publicItemPageOf,
  sellingListOf,
  tradeListOf,
} from './rakumaAnswers.ts';
import { draftEditPageOf, editPageOf, NEW_ITEM, RakumaFormPages } from './rakumaFormPage.ts';
import {
  contentOf,
  createdListing,
  deletedListing,
  draftOf,
  editedListing,
  listingOfDraft,
  openListingOf,
  publishedListing,
  RakumaRefusal,
  uploadedImage,
} from './rakumaRules.ts';
import {
  areMessagesShown,
  MESSAGE_LENGTH_LIMIT,
  messageRowOf,
  saleDetailPageOf,
  salesResultsPageOf,
  tradeNotificationsOf,
  tradeOfListing,
  tradePageOf,
} from './rakumaTradeAnswers.ts';

type Answering = (request: MarketplaceRequest) => MarketplaceAnswer | Promise<MarketplaceAnswer>;
type ListingAnswering = (
  request: MarketplaceRequest,
  listing: ListingOnMarketplace,
) => MarketplaceAnswer | Promise<MarketplaceAnswer>;

export function rakumaSites(
  state: MarketplaceState,
): MarketplaceSites<Extract<keyof MarketplaceOrigins, `rakuma${string}`>> {
  const { origins } = state;
  const account = state.accountOf('RAKUMA');
  const imageByTemporaryId = state.photos;
  const moment = () => ({
    now: state.now(),
    isKnownImage: (temporaryImageId: string) => imageByTemporaryId.has(temporaryImageId),
  });
  const formPages = new RakumaFormPages(state);

  const toLogin = redirect(`${origins.rakumaWeb}/users/sign_in`);
  const forSeller =
    (answer: Answering, refusal = toLogin): Answering =>
    (request) =>
      state.isLoggedIn('rakuma', request) ? answer(request) : refusal;
  const list = (answer: Answering) =>
    forSeller(
      (request) =>
        request.headers['x-requested-with'] === 'XMLHttpRequest'
          ? answer(request)
          : { httpStatus: 406 },
      LIST_WITHOUT_LOGIN,
    );
  /** The forms bring the token of a page back. */
  const withPageToken = (answer: Answering) =>
    forSeller((request) => (state.hasCsrfToken(request) ? answer(request) : { httpStatus: 422 }));
  const withOpenListing =
    (answer: ListingAnswering, refuseSold: Answering = toTradePage): Answering =>
    (request) => {
      const { urlId = '' } = request.slots;
      const listing = openListingOf(account.records, urlId);
      if (listing) return answer(request, listing);
      return tradeOfListing(account.records, urlId) ? refuseSold(request) : NOT_FOUND_PAGE;
    };
  const withDraft =
    (answer: ListingAnswering): Answering =>
    (request) => {
      const listing = listingOfDraft(account.records, request.slots.draftUrlId);
      return listing ? answer(request, listing) : NOT_FOUND_PAGE;
    };
  const deletion =
    (landingAt: string): ListingAnswering =>
    async (request, listing) => {
      if (!(await isDeletionForm(request))) return { httpStatus: 422 };
      account.changeListing(listing.externalItemId, deletedListing(listing, state.now()));
      return redirect(landingAt);
    };

  return {
    rakumaWeb: {
      routes: {
        'GET /': (request) =>
          page(
            'ラクマ',
            `<meta name="csrf-token" content="${state.csrfTokenOf(request)}"><a href="/users/sign_in">ログイン</a>`,
          ),
        'GET /users/sign_in': () => loginPage('ラクマ'),
        'POST /users/sign_in': async (request) => {
          const cookie = state.logIn('rakuma', await request.readForm());
          return cookie ? redirect('/mypage', [cookie]) : loginPage('ラクマ', true);
        },
        'GET /mypage': forSeller(() =>
          page(
            'マイページ',
            `<div class="user-item"><img class="img-user-icon" alt="${escaped(account.displayName)}"></div>
            <script>window.pageData = {"eventData": {"user_id": "${account.accountId}"}};</script>`,
          ),
        ),
        'GET /_next/static/chunks/main.js': () => formPages.script(),
        'GET /item/new': forSeller((request) => formPages.newItemPage(request)),
        'POST /item/new': forSeller((request) =>
          replying(async () => {
            const upload = await formPages.readCall(request, 'upload', NEW_ITEM);
            if (upload) {
              const temporaryImageId = newDigits(9);
              imageByTemporaryId.set(temporaryImageId, uploadedImage(upload.argument, upload.form));
              return { tempImgId: Number(temporaryImageId) };
            }
            const creation = await formPages.readCall(request, 'save', NEW_ITEM);
            if (!creation) return null;
            account.addListing(createdListing(account.records, creation.argument, moment()));
            return {};
          }),
        ),
        'GET /item/{urlId}/edit': forSeller(
          withOpenListing((request, listing) => formPages.editPage(request, listing)),
        ),
        'POST /item/{urlId}/edit': forSeller(
          withOpenListing(
            (request, listing) =>
              replying(async () => {
                const page = editPageOf(listing.urlId ?? '');
                const call = await formPages.readCall(request, 'save', page);
                if (!call) return null;
                const edited = editedListing(listing, call.argument, moment());
                account.changeListing(listing.externalItemId, edited);
                return {};
              }),
            () => replying(() => Promise.reject(new RakumaRefusal('E10003', '売り切れた商品です'))),
          ),
        ),
        'POST /item/{urlId}': withPageToken(withOpenListing(deletion('/sell'))),
        'GET /drafts/{draftUrlId}/edit': forSeller(
          withDraft((request, listing) => formPages.draftEditPage(request, listing)),
        ),
        'POST /drafts/{draftUrlId}/edit': forSeller(
          withDraft((request, listing) =>
            replying(async () => {
              const page = draftEditPageOf(draftOf(listing).draftUrlId);
              const call = await formPages.readCall(request, 'publish', page);
              if (!call) return null;
              const published = publishedListing(listing, call.argument, moment());
              account.changeListing(listing.externalItemId, published);
              return {};
            }),
          ),
        ),
        'POST /drafts/{draftUrlId}': withPageToken(
          withDraft(deletion(`${origins.rakumaWeb}/draft#after-selling`)),
        ),
        'GET /ajax/item/selling': list((request) =>
          sellingListOf(account.records, request, origins),
        ),
        'GET /ajax/item/trading': list((request) =>
          tradeListOf(account.records, TradeProgress.IN_PROGRESS, request, origins),
        ),
        'GET /ajax/item/sold': list((request) =>
          tradeListOf(account.records, TradeProgress.COMPLETED, request, origins),
        ),
        'GET /ajax/item/draft_list': list((request) => draftListOf(account.records, request)),
        'GET /notification/trade': list((request) =>
          tradeNotificationsOf(account.records, request),
        ),
        'GET /transaction': forSeller((request) =>
          tradePageOf(account, request.address.searchParams.get('item_id'), {
            csrfToken: state.csrfTokenOf(request),
            imageOrigin: origins.rakumaImage,
            now: state.now(),
          }),
        ),
        'POST /transaction/comment': withPageToken(async (request) => {
          const form = await request.readForm();
          const found = tradeOfListing(account.records, String(form.get('item_id')));
          if (!found || !areMessagesShown(found.trade, state.now())) return NOT_FOUND_PAGE;
          // A form writes its line breaks in two characters.
          const body = String(form.get('comment')).replaceAll('\r\n', '\n');
          if (!body.trim() || body.length > MESSAGE_LENGTH_LIMIT) return { httpStatus: 422 };
          const { trade } = found;
          const sentAt = state.now();
          const message = { externalMessageId: newDigits(9), body, isSentBySeller: true, sentAt };
          account.changeTrade(trade.externalSaleId, { messages: [...trade.messages, message] });
          const row = messageRowOf(message, trade, account, origins.rakumaImage);
          return { httpStatus: 200, headers: HTML, body: row };
        }),
      },
    },
    rakumaItemPage: {
      routes: { 'GET /{urlId}': ({ slots }) => publicItemPageOf(account.records, slots.urlId) },
    },
    rakumaWebApplication: {
      routes: {
        'GET /v2/sale/item': forSeller(({ address }) =>
          saleDetailPageOf(account.records, address.searchParams.get('item_id')),
        ),
        'GET /v2/sales_results': forSeller((request) =>
          salesResultsPageOf(account.records, request),
        ),
      },
    },
    rakumaInterface: {
      callingOrigin: origins.rakumaWeb,
      routes: {
        'POST /api/image_recognition/product_suggestions': async (request) => {
          const image = (await request.readForm().catch(() => null))?.get('image');
          if (!(image instanceof File) || image.size === 0) {
            return json({ error: '画像が不正です' }, 400);
          }
          const categoryIds = categoryIdsOfPhoto(await image.bytes());
          return json({
            // Only some of the suggestions have a brand.
            products: categoryIds.map((category_id, index) => ({
              item_info: { category_id, brand_id: index === 0 ? null : 7 },
            })),
          });
        },
      },
    },
    rakumaImage: {
      routes: {
        'GET /img/{itemId}/{size}/{fileName}': async ({ slots }) => {
          const listing = account.listingOf(slots.itemId ?? '');
          const image = (listing ? contentOf(listing).images : []).find(
            ({ itemImageId }) => slots.fileName === `${itemImageId}.jpg`,
          );
          const file = imageByTemporaryId.get(image?.temporaryImageId ?? '');
          if (!file || !['m', 'original'].includes(slots.size ?? '')) return { httpStatus: 404 };
          const headers = { 'content-type': 'image/jpeg' };
          return { httpStatus: 200, headers, body: await file.bytes() };
        },
      },
    },
    rakumaPortal: { routes: {} },
  };
}

const toTradePage: Answering = ({ slots }) => redirect(`/transaction?item_id=${slots.urlId}`);

const HTML = { 'content-type': 'text/html; charset=utf-8' };

const LIST_WITHOUT_LOGIN: MarketplaceAnswer = {
  httpStatus: 401,
  headers: { 'content-type': 'text/plain; charset=utf-8' },
  body: '会員登録かログインが必要です',
};

async function isDeletionForm(request: MarketplaceRequest): Promise<boolean> {
  const form = await request.readForm().catch(() => new FormData());
  return (
    form.get('_method') === 'delete' &&
    form.get('authenticity_token') === request.headers['x-csrf-token']
  );
}

/** Whatever an action says, its status is 200. Null is an action that the site doesn't know any more. */
async function replying(act: () => Promise<object | null>): Promise<MarketplaceAnswer> {
  const reply = await act().then(
    (data) => data && { isSuccessful: true, data },
    (refusal: unknown) => {
      if (!(refusal instanceof RakumaRefusal)) throw refusal;
      const { errorCode, message } = refusal;
      return { isSuccessful: false, errorCode, errorMessage: message };
    },
  );
  return {
    httpStatus: 200,
    headers: { 'content-type': 'text/x-component' },
    body: reply ? `0:{"a":"$@1","f":"","b":"${randomUUID()}"}\n1:${JSON.stringify(reply)}\n` : '',
  };
}
