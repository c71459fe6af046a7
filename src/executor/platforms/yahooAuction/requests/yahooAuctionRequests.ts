import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  type FormField,
  MultipartFilePlacement,
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

/** Names each request, also in the clues of failures. */
export enum YahooAuctionEndpoint {
  MY_PAGE = 'GET my',
  OWN_SELLING_LIST = 'GET api/myauction/v1/myauction/items/selling',
  OWN_SOLD_LIST = 'GET api/myauction/v1/myauction/items/closed?sold=true',
  CLOSED_UNSOLD_LIST = 'GET api/myauction/v1/myauction/items/closed?sold=false',
  CLOSED_LISTING_DELETION = 'DELETE api/myauction/v1/myauction/items/closed',
  CLOSE_PREVIEW = 'GET api/sell/v1/items/{auctionId}/close/preview',
  CLOSE = 'PUT api/sell/v1/items/{auctionId}/close',
  PUBLIC_AUCTION_PAGE = 'GET jp/auction/{auctionId}',
  SELL_FORM = 'GET sell/jp/show/submit',
  IMAGE_UPLOAD = 'POST img/images/new',
  LISTING_PREVIEW = 'POST sell/jp/show/preview',
  LISTING_SUBMIT = 'POST sell/jp/config/submit',
  AUCTION_UPDATE_FORM = 'GET sell/jp/show/updateauction',
  AUCTION_UPDATE_PREVIEW = 'POST sell/jp/show/preview mode=update',
  AUCTION_UPDATE_SUBMIT = 'POST sell/jp/config/submit mode=update',
  TRADE_NAVI_PAGE = 'GET contact trade/top',
  TRADE_MESSAGE_POST = 'POST contact web/secure/trade/v1/messages',
}

export const YAHOO_AUCTION_PLATFORM_CODE = 'YAHOO_AUCTION';
export const SOLD_AUCTIONS_PER_PAGE = 100;
export const SELLING_AUCTIONS_PER_PAGE = 100;
export const CLOSED_UNSOLD_AUCTIONS_PER_PAGE = 100;
export const CLOSED_UNSOLD_AUCTIONS_READ_BEFORE_DELETION = 1;
export const TRADE_NAVI_PAGE_TIMEOUT_MILLISECONDS = 30_000;
export const TRADE_MESSAGE_TIMEOUT_MILLISECONDS = 30_000;

type Headers = PlatformRequest['headers'];
type RequestChanges = Partial<PlatformRequest>;

const READING_TIMEOUT_MILLISECONDS = 30_000;
const WRITING_TIMEOUT_MILLISECONDS = 60_000;

const JSON_HEADERS: Headers = { accept: 'application/json, text/plain, */*' };
const HTML_HEADERS: Headers = { accept: 'text/html,application/xhtml+xml' };
const DOCUMENT_HEADERS: Headers = {
  accept: 'text/html,application/xhtml+xml,application/xml;q=0.9,*/*;q=0.8',
};
const UPLOAD_HEADERS: Headers = { 'x-requested-with': 'XMLHttpRequest', accept: '*/*' };
const FORM_HEADERS: Headers = { 'x-requested-with': 'XMLHttpRequest', ...DOCUMENT_HEADERS };

const web = (): string => marketplaceOrigins().yahooAuction;
const tradeContact = (): string => marketplaceOrigins().yahooAuctionTradeContact;
const ownItems = (): string => `${web()}/api/myauction/v1/myauction/items`;
const auctionPageUrlOf = (auctionId: string): string =>
  `${web()}/jp/auction/${encodeURIComponent(auctionId)}`;
const sellItemUrlOf = (auctionId: string): string =>
  `${web()}/api/sell/v1/items/${encodeURIComponent(auctionId)}`;

export function soldAuctionListRequest(offset: number): PlatformRequest {
  return cookieRequest(
    YahooAuctionEndpoint.OWN_SOLD_LIST,
    `${ownItems()}/closed?sold=true&limit=${SOLD_AUCTIONS_PER_PAGE}&offset=${offset}`,
  );
}

/** One item is enough to see whether the session is logged in. */
export function sellingAuctionListRequest(): PlatformRequest {
  return cookieRequest(
    YahooAuctionEndpoint.OWN_SELLING_LIST,
    `${ownItems()}/selling?limit=1&offset=0`,
  );
}

export function sellingAuctionListPageRequest(offset: number): PlatformRequest {
  return cookieRequest(
    YahooAuctionEndpoint.OWN_SELLING_LIST,
    `${ownItems()}/selling?limit=${SELLING_AUCTIONS_PER_PAGE}&offset=${offset}`,
  );
}

/** Read for the token that the deletion needs. */
export function closedUnsoldListRequest(): PlatformRequest {
  return pageRequest(
    YahooAuctionEndpoint.CLOSED_UNSOLD_LIST,
    `${ownItems()}/closed?sold=false&limit=${CLOSED_UNSOLD_AUCTIONS_READ_BEFORE_DELETION}&offset=0`,
  );
}

export function closedUnsoldListPageRequest(offset: number): PlatformRequest {
  return cookieRequest(
    YahooAuctionEndpoint.CLOSED_UNSOLD_LIST,
    `${ownItems()}/closed?sold=false&limit=${CLOSED_UNSOLD_AUCTIONS_PER_PAGE}&offset=${offset}`,
  );
}

export function closedListingDeletionRequest(
  auctionId: string,
  csrfToken: string,
): PlatformRequest {
  return writingRequest(
    YahooAuctionEndpoint.CLOSED_LISTING_DELETION,
    `${ownItems()}/closed?auctionIds=${encodeURIComponent(auctionId)}`,
    {
      method: PlatformRequestMethod.DELETE,
      headers: { ...JSON_HEADERS, 'x-csrf-token': csrfToken },
    },
  );
}

export function myPageRequest(): PlatformRequest {
  return cookieRequest(YahooAuctionEndpoint.MY_PAGE, `${web()}/my`, { headers: HTML_HEADERS });
}

export function auctionPageRequest(auctionId: string): PlatformRequest {
  return cookieRequest(YahooAuctionEndpoint.PUBLIC_AUCTION_PAGE, auctionPageUrlOf(auctionId), {
    headers: HTML_HEADERS,
  });
}

export function closePreviewRequest(auctionId: string): PlatformRequest {
  return pageRequest(
    YahooAuctionEndpoint.CLOSE_PREVIEW,
    `${sellItemUrlOf(auctionId)}/close/preview?operation=CANCEL`,
    { headers: { ...JSON_HEADERS, referer: auctionPageUrlOf(auctionId) } },
  );
}

export function closeRequest(
  auctionId: string,
  csrfToken: string,
  hasCancelFee: boolean,
): PlatformRequest {
  return writingRequest(YahooAuctionEndpoint.CLOSE, `${sellItemUrlOf(auctionId)}/close`, {
    method: PlatformRequestMethod.PUT,
    headers: {
      ...JSON_HEADERS,
      'x-csrf-token': csrfToken,
      referer: auctionPageUrlOf(auctionId),
    },
    body: jsonBodyOf({ hasCancelFee, operation: 'CANCEL' }),
  });
}

export function sellFormRequest(): PlatformRequest {
  return pageRequest(YahooAuctionEndpoint.SELL_FORM, `${web()}/sell/jp/show/submit?category=0`, {
    headers: DOCUMENT_HEADERS,
  });
}

export function imageUploadRequest(
  imageUploadCrumb: string,
  { contentType, fileBytes, fileName }: Pick<ImageToSend, 'contentType' | 'fileBytes' | 'fileName'>,
): PlatformRequest {
  return writingRequest(YahooAuctionEndpoint.IMAGE_UPLOAD, `${web()}/img/images/new`, {
    headers: UPLOAD_HEADERS,
    body: {
      kind: PlatformRequestBodyKind.MULTIPART,
      filePlacement: MultipartFilePlacement.AFTER_FORM_FIELDS,
      formFields: [{ fieldName: '.crumb', fieldText: imageUploadCrumb }],
      files: [{ fieldName: 'files[0]', fileName, contentType, fileBytes }],
    },
  });
}

export function imagePathRegistrationRequest(
  imageUploadCrumb: string,
  imageUrl: string,
): PlatformRequest {
  const formFields = [
    { fieldName: '.crumb', fieldText: imageUploadCrumb },
    { fieldName: 'path', fieldText: imageUrl },
  ];
  return {
    ...formRequest(YahooAuctionEndpoint.IMAGE_UPLOAD, '/img/images/new', formFields),
    headers: UPLOAD_HEADERS,
  };
}

export const listingPreviewRequest = (formFields: readonly FormField[]): PlatformRequest =>
  formRequest(YahooAuctionEndpoint.LISTING_PREVIEW, '/sell/jp/show/preview', formFields);

export const listingSubmitRequest = (formFields: readonly FormField[]): PlatformRequest =>
  formRequest(YahooAuctionEndpoint.LISTING_SUBMIT, '/sell/jp/config/submit', formFields);

export function auctionUpdateFormRequest(auctionId: string): PlatformRequest {
  return pageRequest(
    YahooAuctionEndpoint.AUCTION_UPDATE_FORM,
    `${web()}/sell/jp/show/updateauction?aID=${encodeURIComponent(auctionId)}`,
    { headers: DOCUMENT_HEADERS },
  );
}

export const auctionUpdatePreviewRequest = (formFields: readonly FormField[]): PlatformRequest =>
  formRequest(YahooAuctionEndpoint.AUCTION_UPDATE_PREVIEW, '/sell/jp/show/preview', formFields);

export const auctionUpdateSubmitRequest = (formFields: readonly FormField[]): PlatformRequest =>
  formRequest(YahooAuctionEndpoint.AUCTION_UPDATE_SUBMIT, '/sell/jp/config/submit', formFields);

export function tradeNaviPageRequest(auctionId: string, orderId: string | null): PlatformRequest {
  return cookieRequest(
    YahooAuctionEndpoint.TRADE_NAVI_PAGE,
    `${tradeContact()}/trade/top?${tradeQueryOf(auctionId, orderId)}`,
    {
      headers: HTML_HEADERS,
      shouldFollowRedirects: true,
      timeoutMilliseconds: TRADE_NAVI_PAGE_TIMEOUT_MILLISECONDS,
    },
  );
}

export function tradeMessagePostRequest(
  message: { readonly body: string; readonly auctionId: string; readonly orderId: string },
  form: { readonly crumb: string; readonly tradeNaviUrl: string },
): PlatformRequest {
  const { auctionId, body, orderId } = message;
  return cookieRequest(
    YahooAuctionEndpoint.TRADE_MESSAGE_POST,
    `${tradeContact()}/web/api/secure/trade/web/secure/trade/v1/messages`,
    {
      method: PlatformRequestMethod.POST,
      headers: {
        accept: 'application/json',
        referer: form.tradeNaviUrl,
        'x-csrf-token': form.crumb,
      },
      body: jsonBodyOf({ body, auctionId, orderId }),
      timeoutMilliseconds: TRADE_MESSAGE_TIMEOUT_MILLISECONDS,
    },
  );
}

/** The seller's own way into a trade, for a browser. */
export const tradeNaviEntranceUrlOf = (auctionId: string, orderId: string | null): string =>
  `${tradeContact()}/seller/top?${tradeQueryOf(auctionId, orderId)}`;

const tradeQueryOf = (auctionId: string, orderId: string | null): string =>
  `aid=${encodeURIComponent(auctionId)}${orderId === null ? '' : `&oid=${encodeURIComponent(orderId)}`}`;

const jsonBodyOf = (body: Readonly<Record<string, unknown>>): PlatformRequest['body'] => ({
  kind: PlatformRequestBodyKind.TEXT,
  contentType: 'application/json',
  bodyText: JSON.stringify(body),
});

function cookieRequest(
  endpoint: YahooAuctionEndpoint,
  url: string,
  changes: RequestChanges = {},
): PlatformRequest {
  return {
    platformCode: YAHOO_AUCTION_PLATFORM_CODE,
    endpoint,
    method: PlatformRequestMethod.GET,
    url,
    headers: JSON_HEADERS,
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: READING_TIMEOUT_MILLISECONDS,
    ...changes,
  };
}

/** Sent from inside the marketplace's own page. */
function pageRequest(
  endpoint: YahooAuctionEndpoint,
  url: string,
  changes: RequestChanges = {},
): PlatformRequest {
  return cookieRequest(endpoint, url, {
    sendingContext: SendingContext.PLATFORM_PAGE,
    shouldFollowRedirects: true,
    ...changes,
  });
}

function writingRequest(
  endpoint: YahooAuctionEndpoint,
  url: string,
  changes: RequestChanges,
): PlatformRequest {
  return pageRequest(endpoint, url, {
    method: PlatformRequestMethod.POST,
    timeoutMilliseconds: WRITING_TIMEOUT_MILLISECONDS,
    ...changes,
  });
}

function formRequest(
  endpoint: YahooAuctionEndpoint,
  path: string,
  formFields: readonly FormField[],
): PlatformRequest {
  return writingRequest(endpoint, `${web()}${path}`, {
    headers: FORM_HEADERS,
    body: { kind: PlatformRequestBodyKind.FORM_FIELDS, formFields },
  });
}
