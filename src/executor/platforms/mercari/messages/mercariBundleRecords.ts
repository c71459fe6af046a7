import type {
  AcceptedBundleListing,
  BundleAcceptToSend,
  BundleRequest,
  InboxListPage,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariBundleErrorNumber } from '#executor/platforms/mercari/errors/mercariBundleErrorNumber.ts';
import {
  conditionOfMercariItemCondition,
  MERCARI_SHIPPING_DURATION_BY_DURATION,
  MERCARI_SHIPPING_FROM_AREA_BY_PREFECTURE,
  MERCARI_SHIPPING_PAYER_BY_PAYER,
} from '#executor/platforms/mercari/listing/mercariListingCodes.ts';
import { exhibitTokenOfBundleAccept } from '#executor/platforms/mercari/listing/mercariSubmissionToken.ts';
import {
  fieldOf,
  idTextOf,
  integerOf,
  mercariTimeOf,
} from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';

export const MERCARI_NOTICE_LIST_PAGE_SIZE = 60;
export const MERCARI_BUNDLE_REQUEST_NOTICE_KIND = 'BundleRequestCreated';

type JsonBody = Readonly<Record<string, unknown>>;
type NoticeArrival = InboxListPage['arrivals'][number];

/** Null asks for the newest page. */
export function mercariNoticeListRequestBody(pagePosition: string | null): JsonBody {
  if (pagePosition === '') {
    throw new CallerMistakeError(MercariBundleErrorNumber.NOTICE_LIST_POSITION_EMPTY);
  }
  return {
    pageSize: MERCARI_NOTICE_LIST_PAGE_SIZE,
    ...(pagePosition !== null && { pageToken: pagePosition }),
  };
}

export function checkBundleRequestIdNotEmpty(
  externalBundleRequestId: string,
  functionName: string,
): void {
  if (externalBundleRequestId !== '') return;
  throw new CallerMistakeError(MercariBundleErrorNumber.BUNDLE_REQUEST_ID_EMPTY, { functionName });
}

/** An odd notice is left out: it stands in the list for weeks, and the others can't wait for it. */
export function readMercariNoticeListPage(body: unknown): InboxListPage | null {
  const notices = fieldOf(body, ['data']);
  if (!Array.isArray(notices)) return null;
  const arrivals = notices.map(noticeArrivalOf).filter((arrival) => arrival !== null);
  const leftOutCount = notices.length - arrivals.length;
  if (leftOutCount > 0) {
    console.warn(`[executor] メルカリのお知らせに、読めないものが ${leftOutCount} 件あった`);
    if (arrivals.length === 0) return null;
  }
  return {
    arrivals: arrivals.toSorted((a, b) => b.arrivedAt.getTime() - a.arrivedAt.getTime()),
    nextPagePosition:
      notices.length === 0 ? null : nonEmptyTextOf(fieldOf(body, ['nextPageToken'])),
  };
}

export function readMercariBundleRequest(
  body: unknown,
  externalBundleRequestId: string,
): BundleRequest | null {
  if (fieldOf(body, ['name']) !== externalBundleRequestId) return null;
  const suggestedPrice = integerOf(fieldOf(body, ['suggestedPrice']));
  const requestedAt = mercariTimeOf(fieldOf(body, ['createTime']));
  const validUntil = mercariTimeOf(fieldOf(body, ['expireTime']));
  const items = fieldOf(body, ['items']);
  if (!suggestedPrice || suggestedPrice < 1 || !requestedAt || !validUntil) return null;
  if (!Array.isArray(items) || items.length === 0) return null;
  const requestedExternalItemIds = items
    .map((item) => nonEmptyTextOf(fieldOf(item, ['itemId'])))
    .filter((itemId) => itemId !== null);
  if (requestedExternalItemIds.length !== items.length) return null;
  return {
    externalBundleRequestId,
    suggestedPrice,
    requestedAt,
    validUntil,
    requestedExternalItemIds,
  };
}

/** Its token is the same at every resend, so that Mercari refuses a second bundle. */
export function mercariBundleAcceptRequestBody({
  externalBundleRequestId,
  price,
  shipping: { duration, originPrefecture, payer },
  shippingMethod,
}: BundleAcceptToSend): JsonBody {
  checkBundleRequestIdNotEmpty(externalBundleRequestId, 'mercariBundleAcceptRequestBody');
  if (!Number.isSafeInteger(price) || price < 1) {
    throw new CallerMistakeError(
      MercariBundleErrorNumber.BUNDLE_ACCEPT_PRICE_NOT_POSITIVE_INTEGER,
      { price },
    );
  }
  if (shippingMethod === '') {
    throw new CallerMistakeError(MercariBundleErrorNumber.BUNDLE_ACCEPT_SHIPPING_METHOD_EMPTY);
  }
  const shippingFromAreaId = MERCARI_SHIPPING_FROM_AREA_BY_PREFECTURE.get(originPrefecture);
  if (shippingFromAreaId === undefined) {
    throw new CallerMistakeError(MercariBundleErrorNumber.BUNDLE_ACCEPT_SHIPPING_ORIGIN_UNKNOWN, {
      originPrefecture,
    });
  }
  return {
    bundlePurchaseId: externalBundleRequestId,
    price: String(price),
    shippingPayerId: MERCARI_SHIPPING_PAYER_BY_PAYER.get(payer),
    shippingMethodId: shippingMethod,
    shippingFromAreaId,
    shippingDurationId: MERCARI_SHIPPING_DURATION_BY_DURATION.get(duration),
    exhibitToken: exhibitTokenOfBundleAccept(externalBundleRequestId),
    enableNonAnonymousShippingEkycValidation: true,
  };
}

export function readMercariAcceptedBundleListing(body: unknown): AcceptedBundleListing | null {
  const [, externalItemId] = /^listings\/(.+)$/s.exec(textAt(body, 'name') ?? '') ?? [];
  const title = nonEmptyTextOf(fieldOf(body, ['item', 'displayName']));
  const description = textAt(body, 'item', 'description');
  const units = textAt(body, 'item', 'price', 'units');
  if (externalItemId === undefined || title === null || description === null) return null;
  if (units === null || !/^[1-9]\d*$/.test(units)) return null;
  const category_id = idTextOf(fieldOf(body, ['item', 'categoryId']));
  const ship_method = idTextOf(fieldOf(body, ['shipping', 'methodId']));
  return {
    externalItemId,
    title,
    description,
    price: Number(units),
    condition: conditionOfMercariItemCondition(textAt(body, 'item', 'conditionId')),
    listingFields: {
      ...(category_id !== null && { category_id }),
      ...(ship_method !== null && { ship_method }),
    },
  };
}

function noticeArrivalOf(notice: unknown): NoticeArrival | null {
  const arrivedAt = mercariTimeOf(fieldOf(notice, ['created']));
  if (!arrivedAt) return null;
  if (fieldOf(notice, ['kind']) !== MERCARI_BUNDLE_REQUEST_NOTICE_KIND) {
    return { arrivedAt, externalBundleRequestId: null };
  }
  const intent = parsedJsonOf(fieldOf(notice, ['intent']));
  const externalBundleRequestId = nonEmptyTextOf(fieldOf(intent, ['extra', 'bundle_id']));
  return externalBundleRequestId === null ? null : { arrivedAt, externalBundleRequestId };
}

function textAt(body: unknown, ...keys: readonly string[]): string | null {
  const value = fieldOf(body, keys);
  return typeof value === 'string' ? value : null;
}
