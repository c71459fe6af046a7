import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  MultipartFilePlacement,
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { md5HexOf } from '#executor/platforms/answerValues/md5.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { MERCARI_SHOPS_DOCUMENTS } from './mercariShopsDocuments.ts';
import { MERCARI_SHOPS_PLATFORM_CODE, MercariShopsEndpoint } from './mercariShopsEndpoint.ts';

const TIMEOUT_MILLISECONDS = 20_000;
const IMAGE_TIMEOUT_MILLISECONDS = 60_000;

type Variables = Readonly<Record<string, unknown>>;

export function graphqlRequestOf(
  endpoint: MercariShopsEndpoint,
  query: string,
  variables: Variables,
): PlatformRequest {
  return {
    ...requestTo('/graphql', endpoint),
    body: {
      kind: PlatformRequestBodyKind.TEXT,
      contentType: 'application/json',
      bodyText: envelopeTextOf(endpoint, query, variables),
    },
  };
}

/** The file replaces the variable that the form field `map` names. */
export function imageAssetRequest({
  contentType,
  fileBytes,
}: Pick<ImageToSend, 'contentType' | 'fileBytes'>): PlatformRequest {
  const endpoint = MercariShopsEndpoint.CREATE_IMAGE_ASSET;
  const request = requestTo('/graphql', endpoint);
  const operations = envelopeTextOf(endpoint, MERCARI_SHOPS_DOCUMENTS.imageAsset, {
    input: { file: null, protectionKind: 'none', public: true },
  });
  return {
    ...request,
    headers: { ...request.headers, 'apollo-require-preflight': 'true' },
    body: {
      kind: PlatformRequestBodyKind.MULTIPART,
      filePlacement: MultipartFilePlacement.AFTER_FORM_FIELDS,
      formFields: [
        { fieldName: 'operations', fieldText: operations },
        { fieldName: 'map', fieldText: JSON.stringify({ 1: ['variables.input.file'] }) },
      ],
      files: [{ fieldName: '1', fileName: 'blob', contentType, fileBytes }],
    },
    timeoutMilliseconds: IMAGE_TIMEOUT_MILLISECONDS,
  };
}

export function tokenRefreshRequest(): PlatformRequest {
  return requestTo('/auth/token/refresh', MercariShopsEndpoint.TOKEN_REFRESH);
}

/** The same for every sending of one task, so that the marketplace can tell a repetition. */
export function idempotencySeedOfListingTask(listingTaskId: string): number {
  return seedOf(`selvio-listing-task:${listingTaskId}`);
}

export function idempotencySeedOfShopInquiryReply(replySendingId: string): number {
  return seedOf(`selvio-shop-inquiry-reply:${replySendingId}`);
}

/** 52 bits: a number holds them exactly. */
const seedOf = (text: string): number => Number.parseInt(md5HexOf(text).slice(0, 13), 16);

const envelopeTextOf = (
  operationName: MercariShopsEndpoint,
  query: string,
  variables: Variables,
): string => JSON.stringify({ operationName, variables, query });

function requestTo(path: string, endpoint: MercariShopsEndpoint): PlatformRequest {
  const origin = marketplaceOrigins().mercariShops;
  return {
    platformCode: MERCARI_SHOPS_PLATFORM_CODE,
    endpoint,
    method: PlatformRequestMethod.POST,
    url: `${origin}${path}`,
    headers: { accept: '*/*', origin, referer: `${origin}/` },
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: TIMEOUT_MILLISECONDS,
  };
}
