import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  MultipartFilePlacement,
  type PlatformRequest,
  type PlatformRequestBody,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

/** Names each request, also in the clues of failures. */
export enum YahooFurimaEndpoint {
  USER_SELF = 'GET api/user/v1/users/self',
  OWN_SELLING_LIST = 'GET api/v1/users/self/items/selling',
  OWN_SOLD_LIST = 'GET api/v1/users/self/items/sold',
  ITEM_DETAIL = 'GET api/item/v2/items/{id}',
  /** Never asked: it refuses after some forty reads, for more than ten minutes. */
  PUBLIC_ITEM_PAGE = 'GET item/{id}',
  LISTING_CRUMB = 'GET api/v1/crumb',
  IMAGE_UPLOAD = 'POST api/images',
  LISTING_CREATION = 'POST api/item/v2/items',
  LISTING_EDIT = 'PUT api/item/v2/items/{id}',
  ITEM_DELETION = 'DELETE api/v1/items/{id}',
  AUCPAY_RECEIVE_DETAIL_CSV = 'POST aucpay detail-front/ReceiveDetailListDownload',
  TITLE_CATEGORY_INFERENCE = 'GET api/v1/recommend/categories',
  TRADE_PAGE = 'GET item/{id}/trade/seller',
  TRADE_MESSAGE_POST = 'POST api/v2/items/{id}/message',
}

export const YAHOO_FURIMA_PLATFORM_CODE = 'YAHOO_FURIMA';
export const YAHOO_FURIMA_TIMEOUT_MILLISECONDS = 30_000;
export const OWN_SELLING_LIST_PAGE_SIZE = 50;
export const SOLD_LIST_PAGE_SIZE = 50;

type JsonBody = Readonly<Record<string, unknown>>;

export function loginCheckRequest(): PlatformRequest {
  return readingRequest(
    YahooFurimaEndpoint.USER_SELF,
    `${web()}/api/user/v1/users/self?optional=status&useCache=false&needPaypay=false`,
  );
}

export function soldListPageRequest(offset: number): PlatformRequest {
  return readingRequest(
    YahooFurimaEndpoint.OWN_SOLD_LIST,
    `${web()}/api/v1/users/self/items/sold?offset=${offset}&limit=${SOLD_LIST_PAGE_SIZE}`,
  );
}

export function ownSellingListPageRequest(offset: number): PlatformRequest {
  return readingRequest(
    YahooFurimaEndpoint.OWN_SELLING_LIST,
    `${web()}/api/v1/users/self/items/selling?offset=${offset}&limit=${OWN_SELLING_LIST_PAGE_SIZE}`,
  );
}

/** The time keeps caches from answering. */
export function itemDetailRequest(externalItemId: string, now: Date): PlatformRequest {
  return readingRequest(
    YahooFurimaEndpoint.ITEM_DETAIL,
    `${itemAddressOf(externalItemId)}?t=${now.getTime()}`,
  );
}

export function itemCrumbRequest(externalItemId: string): PlatformRequest {
  return pageRequest(
    YahooFurimaEndpoint.ITEM_DETAIL,
    `${itemAddressOf(externalItemId)}?needCrumb=true`,
  );
}

/** Gives the listing and the crumb of its edit together. */
export function listingEditReadingRequest(externalItemId: string, now: Date): PlatformRequest {
  return pageRequest(
    YahooFurimaEndpoint.ITEM_DETAIL,
    `${itemAddressOf(externalItemId)}?needCrumb=true&t=${now.getTime()}`,
  );
}

export function itemDeletionRequest(externalItemId: string, csrfToken: string): PlatformRequest {
  return {
    ...pageRequest(
      YahooFurimaEndpoint.ITEM_DELETION,
      `${web()}/api/v1/items/${encodeURIComponent(externalItemId)}`,
    ),
    method: PlatformRequestMethod.DELETE,
    headers: writingHeadersOf(csrfToken),
  };
}

export function listingEditRequest(
  externalItemId: string,
  editBody: JsonBody,
  csrfToken: string,
): PlatformRequest {
  return {
    ...pageRequest(YahooFurimaEndpoint.LISTING_EDIT, itemAddressOf(externalItemId)),
    method: PlatformRequestMethod.PUT,
    headers: writingHeadersOf(csrfToken),
    body: jsonBodyOf(editBody),
  };
}

export function listingCrumbRequest(): PlatformRequest {
  return pageRequest(YahooFurimaEndpoint.LISTING_CRUMB, `${secure()}/api/v1/crumb?type=item`);
}

export function imageUploadRequest({
  contentType,
  fileBytes,
  fileName,
}: ImageToSend): PlatformRequest {
  return {
    ...pageRequest(YahooFurimaEndpoint.IMAGE_UPLOAD, `${secure()}/api/images`),
    method: PlatformRequestMethod.POST,
    headers: { accept: 'application/json, */*' },
    body: {
      kind: PlatformRequestBodyKind.MULTIPART,
      filePlacement: MultipartFilePlacement.AFTER_FORM_FIELDS,
      formFields: [],
      files: [{ fieldName: 'files[0]', fileName, contentType, fileBytes }],
    },
  };
}

export function listingCreationRequest(creationBody: JsonBody, csrfToken: string): PlatformRequest {
  return {
    ...pageRequest(YahooFurimaEndpoint.LISTING_CREATION, `${secure()}/api/item/v2/items`),
    method: PlatformRequestMethod.POST,
    headers: writingHeadersOf(csrfToken),
    body: jsonBodyOf(creationBody),
  };
}

/** Its address is also the page that the seller opens for the trade. */
export function tradePageRequest(externalItemId: string): PlatformRequest {
  return {
    ...pageRequest(
      YahooFurimaEndpoint.TRADE_PAGE,
      `${secure()}/item/${encodeURIComponent(externalItemId)}/trade/seller`,
    ),
    headers: { accept: 'text/html,application/xhtml+xml' },
  };
}

export function tradeMessageSendingRequest(
  externalItemId: string,
  messageBody: JsonBody,
  csrfToken: string,
): PlatformRequest {
  return {
    ...pageRequest(
      YahooFurimaEndpoint.TRADE_MESSAGE_POST,
      `${secure()}/api/v2/items/${encodeURIComponent(externalItemId)}/message`,
    ),
    method: PlatformRequestMethod.POST,
    headers: writingHeadersOf(csrfToken),
    body: jsonBodyOf(messageBody),
  };
}

/** A GET from inside the marketplace's own page. */
export function pageRequest(endpoint: YahooFurimaEndpoint, url: string): PlatformRequest {
  return { ...readingRequest(endpoint, url), sendingContext: SendingContext.PLATFORM_PAGE };
}

const JSON_ACCEPT = 'application/json, text/plain, */*';

const web = (): string => marketplaceOrigins().yahooFurimaWeb;
const secure = (): string => marketplaceOrigins().yahooFurimaSecure;

const itemAddressOf = (externalItemId: string): string =>
  `${web()}/api/item/v2/items/${encodeURIComponent(externalItemId)}`;

const writingHeadersOf = (csrfToken: string): PlatformRequest['headers'] => ({
  accept: JSON_ACCEPT,
  'x-csrf-token': csrfToken,
});

const jsonBodyOf = (body: JsonBody): PlatformRequestBody => ({
  kind: PlatformRequestBodyKind.TEXT,
  contentType: 'application/json',
  bodyText: JSON.stringify(body),
});

function readingRequest(endpoint: YahooFurimaEndpoint, url: string): PlatformRequest {
  return {
    platformCode: YAHOO_FURIMA_PLATFORM_CODE,
    endpoint,
    method: PlatformRequestMethod.GET,
    url,
    headers: { accept: JSON_ACCEPT },
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: YAHOO_FURIMA_TIMEOUT_MILLISECONDS,
  };
}
