import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  type FormField,
  MultipartFilePlacement,
  type PlatformRequest,
  type PlatformRequestBody,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

export const MERCARI_PLATFORM_CODE = 'MERCARI';

/** Paths below the address of Mercari's interface. */
export enum MercariEndpoint {
  ITEM_DETAIL = 'items/get',
  OWN_LISTINGS = 'items/get_items',
  ITEM_STATUS_UPDATE = 'items/update_status',
  LISTING_CREATION = 'sellers/sell',
  LISTING_EDIT = 'items/edit',
  PHOTO_UPLOAD = 'services/photo/v1/upload',
  LISTING_DETAIL = 'services/listing/v1/get_listing',
  /** Selvio sends no request here: only a row of the triage table names it. */
  SEARCH = 'v2/entities:search',
  USER_PROFILE = 'users/get_profile',
  NOTICE_LIST = 'services/notification/v1/list',
  BUNDLE_REQUEST_DETAIL = 'v1/bundlePurchases',
  BUNDLE_ACCEPT = 'v2/listings:bundle',
  COMMENT_ADD = 'comments/add',
  COMMENT_SELLER_DELETE = 'comments/seller_delete',
  SOLD_HISTORIES = 'sold_histories/list',
  TRANSACTION_EVIDENCE = 'transaction_evidences/get',
  TRANSACTION_MESSAGE_POST = 'transaction_messages/post',
  LISTING_SUGGESTIONS = 'v2/listing-suggestions:fetch',
  IMAGE_SEARCH = 'v2/entities:imageSearch',
  DELIVER_ADDRESSES = 'deliver_addresses/get_list',
  TODO_LIST = 'services/todolist/v1/list',
  TRANSACTION_MESSAGES_GET = 'transaction_messages/get_messages',
}

export const MERCARI_TIMEOUT_MILLISECONDS = {
  READING: 30_000,
  STATUS_UPDATE: 30_000,
  PHOTO_UPLOAD: 60_000,
  LISTING_CREATION: 60_000,
  LISTING_EDIT: 60_000,
  BUNDLE_ACCEPT: 60_000,
  TRADE_MESSAGE: 30_000,
} as const;

type JsonBody = Readonly<Record<string, unknown>>;

/** The caller encodes the values of the query. */
export function mercariReadingRequest(
  endpoint: MercariEndpoint,
  queryText: string,
): PlatformRequest {
  return requestOf(endpoint, { urlTail: `?${queryText}` });
}

export function mercariProfileRequest(): PlatformRequest {
  return mercariReadingRequest(MercariEndpoint.USER_PROFILE, '_user_format=profile');
}

export function mercariItemDetailRequest(externalItemId: string): PlatformRequest {
  const id = encodeURIComponent(externalItemId);
  return mercariReadingRequest(MercariEndpoint.ITEM_DETAIL, `id=${id}`);
}

export function mercariDeliverAddressesRequest(): PlatformRequest {
  return requestOf(MercariEndpoint.DELIVER_ADDRESSES, {});
}

export function mercariBundleRequestDetailRequest(
  externalBundleRequestId: string,
): PlatformRequest {
  const urlTail = `/${encodeURIComponent(externalBundleRequestId)}`;
  return requestOf(MercariEndpoint.BUNDLE_REQUEST_DETAIL, { urlTail });
}

export function mercariBundleAcceptRequest(body: JsonBody): PlatformRequest {
  return requestOf(MercariEndpoint.BUNDLE_ACCEPT, {
    body: jsonBodyOf(body),
    timeoutMilliseconds: MERCARI_TIMEOUT_MILLISECONDS.BUNDLE_ACCEPT,
  });
}

export function mercariJsonReadingRequest(
  endpoint: MercariEndpoint,
  body: JsonBody,
): PlatformRequest {
  return requestOf(endpoint, { body: jsonBodyOf(body) });
}

/** The listing as its seller edits it. */
export function mercariListingDetailRequest(itemId: string): PlatformRequest {
  return mercariJsonReadingRequest(MercariEndpoint.LISTING_DETAIL, { itemId, variants: {} });
}

export function mercariFormRequest(
  endpoint: MercariEndpoint,
  formFields: readonly FormField[],
  timeoutMilliseconds: number,
): PlatformRequest {
  return requestOf(endpoint, { body: multipartBodyOf(formFields, []), timeoutMilliseconds });
}

export function mercariPhotoUploadRequest({
  contentType,
  fileBytes,
}: Pick<ImageToSend, 'contentType' | 'fileBytes'>): PlatformRequest {
  const photo = { fieldName: 'photo', fileName: 'image.jpg', contentType, fileBytes };
  return requestOf(MercariEndpoint.PHOTO_UPLOAD, {
    body: multipartBodyOf([], [photo]),
    timeoutMilliseconds: MERCARI_TIMEOUT_MILLISECONDS.PHOTO_UPLOAD,
  });
}

type MultipartBody = Extract<
  PlatformRequestBody,
  { readonly kind: PlatformRequestBodyKind.MULTIPART }
>;

function multipartBodyOf(
  formFields: readonly FormField[],
  files: MultipartBody['files'],
): MultipartBody {
  return {
    kind: PlatformRequestBodyKind.MULTIPART,
    filePlacement: MultipartFilePlacement.AFTER_FORM_FIELDS,
    formFields,
    files,
  };
}

function jsonBodyOf(body: JsonBody): PlatformRequestBody {
  return {
    kind: PlatformRequestBodyKind.TEXT,
    contentType: 'application/json',
    bodyText: JSON.stringify(body),
  };
}

/** The session adds the access token and its proof inside the seller's Mercari page. */
function requestOf(
  endpoint: MercariEndpoint,
  {
    body = { kind: PlatformRequestBodyKind.NONE },
    timeoutMilliseconds = MERCARI_TIMEOUT_MILLISECONDS.READING,
    urlTail = '',
  }: {
    readonly body?: PlatformRequestBody;
    readonly timeoutMilliseconds?: number;
    readonly urlTail?: string;
  },
): PlatformRequest {
  return {
    platformCode: MERCARI_PLATFORM_CODE,
    endpoint,
    method:
      body.kind === PlatformRequestBodyKind.NONE
        ? PlatformRequestMethod.GET
        : PlatformRequestMethod.POST,
    url: `${marketplaceOrigins().mercariInterface}/${endpoint}${urlTail}`,
    headers: { accept: 'application/json, text/plain, */*', 'x-platform': 'web' },
    body,
    sendingContext: SendingContext.PLATFORM_PAGE,
    shouldFollowRedirects: true,
    timeoutMilliseconds,
  };
}
