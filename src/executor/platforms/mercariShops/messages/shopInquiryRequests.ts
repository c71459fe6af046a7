import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import { MERCARI_SHOPS_DOCUMENTS } from '#executor/platforms/mercariShops/requests/mercariShopsDocuments.ts';
import { MercariShopsEndpoint } from '#executor/platforms/mercariShops/requests/mercariShopsEndpoint.ts';
import { graphqlRequestOf } from '#executor/platforms/mercariShops/requests/mercariShopsRequestFrame.ts';

export const SHOP_INQUIRY_REPLY_TIMEOUT_MILLISECONDS = 20_000;

const PAGE_SIZE = 50;
const INQUIRY_STATUSES = [
  'STATUS_AWAITING_SELLER',
  'STATUS_AWAITING_BUYER',
  'STATUS_HANDLING_BY_SELLER',
  'STATUS_OPENED_BY_BUYER',
];

export function shopInquiriesRequest(shopId: string, position: string | null): PlatformRequest {
  return graphqlRequestOf(
    MercariShopsEndpoint.LIST_SHOP_INQUIRIES,
    MERCARI_SHOPS_DOCUMENTS.shopInquiries,
    { shopId, first: PAGE_SIZE, filter: { statuses: INQUIRY_STATUSES }, ...afterOf(position) },
  );
}

export function inquiryMessagesRequest(
  inquiryId: string,
  position: string | null,
): PlatformRequest {
  return graphqlRequestOf(
    MercariShopsEndpoint.INQUIRY_MESSAGES,
    MERCARI_SHOPS_DOCUMENTS.inquiryMessages,
    { inquiryId, ...afterOf(position) },
  );
}

export function shopInquiryPageRequest(id: string): PlatformRequest {
  return graphqlRequestOf(
    MercariShopsEndpoint.SHOP_INQUIRY_PAGE,
    MERCARI_SHOPS_DOCUMENTS.shopInquiry,
    { input: { id, enableStrongConsistency: false } },
  );
}

export function shopInquiryReplyRequest(
  inquiryId: string,
  body: string,
  idempotencyKeySeed: number,
): PlatformRequest {
  const request = graphqlRequestOf(
    MercariShopsEndpoint.CREATE_INQUIRY_MESSAGE,
    MERCARI_SHOPS_DOCUMENTS.inquiryReply,
    { input: { inquiryId, body }, idempotencyKeySeed },
  );
  return { ...request, timeoutMilliseconds: SHOP_INQUIRY_REPLY_TIMEOUT_MILLISECONDS };
}

const afterOf = (position: string | null) => (position === null ? {} : { after: position });
