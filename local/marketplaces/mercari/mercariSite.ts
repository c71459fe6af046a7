import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { ListingOnMarketplace } from '../marketplaceRecords.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceRoutes,
  type MarketplaceSites,
} from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { ProofChecks } from '../proofOfPossession.ts';
import {
  itemListOf,
  itemOf,
  listingDetailOf,
  soldHistoriesOf,
  transactionEvidenceOf,
} from './mercariAnswers.ts';
import { acceptedBundleOf, bundleListing, bundlePurchaseOf } from './mercariBundles.ts';
import { refuseUnproven, webRoutes } from './mercariLogin.ts';
import {
  answeredTrade,
  commentOf,
  commentToDeleteOf,
  noticeListOf,
  threadOf,
  todoListOf,
} from './mercariMessages.ts';
import {
  contentOf,
  createdListing,
  DELIVERY_ADDRESSES,
  editedListing,
  findOwnListing,
  listingWithStatus,
  MercariRefusal,
  read,
  wrongField,
} from './mercariRules.ts';
import { similarItemsOf, suggestionsOf } from './mercariSuggestions.ts';

/** A web site whose pages hold the login, and an interface that believes no request without proof. */
export function mercariSites(
  state: MarketplaceState,
): MarketplaceSites<'mercariWeb' | 'mercariInterface' | 'mercariStaticContent'> {
  const proofs = new ProofChecks();
  const photoByPath = state.photos;

  return {
    mercariWeb: { routes: webRoutes(state, proofs) },
    mercariStaticContent: { routes: photoRoutes(state, photoByPath) },
    mercariInterface: {
      routes: withRefusals(interfaceRoutes(state, photoByPath)),
      callingOrigin: state.origins.mercariWeb,
      refuse: (request) => refuseUnproven(state, proofs, request),
    },
  };
}

function photoRoutes(
  state: MarketplaceState,
  photoByPath: ReadonlyMap<string, File>,
): MarketplaceRoutes {
  return {
    'GET /photos/{photoId}': ({ address }) => photoAnswer(photoByPath, address.pathname),
    'GET /thumb/item/jpeg/{fileName}': ({ slots }) => {
      const [itemId = '', number = ''] = (slots.fileName ?? '').split(/_|\.jpg$/);
      const listing = state.accountOf('MERCARI').listingOf(itemId);
      const path = listing && contentOf(listing).photoPaths[Number(number) - 1];
      return photoAnswer(photoByPath, path ?? '');
    },
  };
}

const detailBody = z.strictObject({ itemId: z.string().min(1), variants: z.strictObject({}) });

function interfaceRoutes(
  state: MarketplaceState,
  photoByPath: Map<string, File>,
): MarketplaceRoutes {
  const account = state.accountOf('MERCARI');
  const photoUrlOf = (path: string) => state.origins.mercariStaticContent + path;
  const isKnownPhoto = (path: string) => photoByPath.has(path);
  const moment = () => ({
    now: state.now(),
    isKnownPhoto,
    guideAddress: state.origins.mercariWeb,
  });
  const change = (listing: ListingOnMarketplace) =>
    account.changeListing(listing.externalItemId, listing);

  return {
    'GET /users/get_profile': () =>
      done({ id: Number(account.accountId), name: account.displayName }),
    'GET /items/get': ({ address }) =>
      mercariJson(itemOf(account, address.searchParams.get('id'), photoUrlOf)),
    'GET /items/get_items': (request) => mercariJson(itemListOf(account, request, photoUrlOf)),
    'POST /services/listing/v1/get_listing': async (request) => {
      const { itemId } = read(detailBody, await jsonOf(request));
      return json(listingDetailOf(findOwnListing(account.records, itemId), photoUrlOf));
    },
    'GET /deliver_addresses/get_list': () =>
      json({
        result: 'OK',
        data: DELIVERY_ADDRESSES.map(({ id, isDefault, prefecture }) => ({
          id: Number(id),
          prefecture,
          is_default: isDefault,
        })),
      }),
    'POST /services/photo/v1/upload': async (request) => {
      const [[name, photo] = [], ...others] = [...(await formOf(request))];
      const isPhoto = name === 'photo' && photo instanceof File && photo.type.startsWith('image/');
      if (!isPhoto || photo.size === 0 || others.length > 0) throw wrongField('photo');
      const path = `/photos/${randomUUID()}`;
      photoByPath.set(path, photo);
      return json({ path });
    },
    'POST /sellers/sell': async (request) => {
      const listing = createdListing(account.records, await formOf(request), moment());
      account.addListing(listing);
      return done({ id: listing.externalItemId });
    },
    'POST /items/edit': async (request) => {
      const listing = editedListing(account.records, await formOf(request), moment());
      change(listing);
      return done({ id: listing.externalItemId });
    },
    'POST /items/update_status': async (request) => {
      const form = await formOf(request);
      change(listingWithStatus(account.records, form, state.now()));
      // The answer to an ending says nothing of the listing.
      return form.get('status') === 'cancel' ? json([]) : done({ status: form.get('status') });
    },
    'POST /comments/add': async (request) => {
      const writer = { now: state.now(), writerName: account.displayName };
      const { comment, listing } = commentOf(account.records, await formOf(request), writer);
      change({ ...listing, comments: [...listing.comments, comment] });
      return done({ id: comment.externalCommentId });
    },
    'POST /comments/seller_delete': async (request) => {
      const { commentId, listing } = commentToDeleteOf(account.records, await formOf(request));
      const { deletedCommentIds = [] } = contentOf(listing);
      const content = { ...listing.content, deletedCommentIds: [...deletedCommentIds, commentId] };
      change({ ...listing, content });
      return done({ id: commentId });
    },
    'POST /services/notification/v1/list': async (request) =>
      json(noticeListOf(account, await jsonOf(request))),
    'POST /services/todolist/v1/list': async (request) =>
      json(todoListOf(account, await jsonOf(request))),
    'GET /transaction_messages/get_messages': ({ address }) =>
      mercariJson(threadOf(account, address.searchParams.get('item_id'))),
    'POST /transaction_messages/post': async (request) => {
      const form = await formOf(request);
      const { externalMessageId, trade } = answeredTrade(account.records, form, state.now());
      account.changeTrade(trade.externalSaleId, trade);
      return done({ id: externalMessageId });
    },
    'GET /v1/bundlePurchases/{bundleRequestId}': ({ slots }) =>
      json(bundlePurchaseOf(account, slots.bundleRequestId ?? '')),
    'POST /v2/listings:bundle': async (request) => {
      const listing = bundleListing(account, await jsonOf(request), state.now());
      account.addListing(listing);
      return json(acceptedBundleOf(listing));
    },
    'GET /sold_histories/list': ({ address }) => json(soldHistoriesOf(account, address)),
    'GET /transaction_evidences/get': ({ address }) =>
      json(transactionEvidenceOf(account, address)),
    'POST /v2/listing-suggestions:fetch': async (request) =>
      json(await suggestionsOf(await jsonOf(request), photoByPath)),
    'POST /v2/entities:imageSearch': async (request) =>
      json(similarItemsOf(await jsonOf(request), state.now())),
  };
}

function withRefusals(routes: MarketplaceRoutes): MarketplaceRoutes {
  return Object.fromEntries(
    Object.entries(routes).map(([key, answer]) => [
      key,
      async (request: MarketplaceRequest) => {
        try {
          return await answer(request);
        } catch (refusal) {
          if (!(refusal instanceof MercariRefusal)) throw refusal;
          const { code, httpStatus, message, subErrorCode } = refusal;
          const meta = { sub_error_code: subErrorCode };
          return json({ result: 'error', errors: [{ code, message }], meta }, httpStatus);
        }
      },
    ]),
  );
}

const done = (data: object): MarketplaceAnswer => mercariJson({ result: 'OK', data });

/** Ids that are digits alone come as numbers, also when they are too long for one in JavaScript. */
function mercariJson(value: object): MarketplaceAnswer {
  const answer = json(value);
  return { ...answer, body: String(answer.body).replace(/"id":"(\d{16,})"/g, '"id":$1') };
}

const jsonOf = (request: MarketplaceRequest): Promise<unknown> =>
  request.readJson().catch(() => null);

async function formOf(request: MarketplaceRequest): Promise<FormData> {
  const isMultipart = request.headers['content-type']?.startsWith('multipart/form-data');
  return isMultipart ? request.readForm().catch(() => new FormData()) : new FormData();
}

async function photoAnswer(
  photoByPath: ReadonlyMap<string, File>,
  path: string,
): Promise<MarketplaceAnswer> {
  const photo = photoByPath.get(path);
  if (!photo) return { httpStatus: 404 };
  return { httpStatus: 200, headers: { 'content-type': photo.type }, body: await photo.bytes() };
}
