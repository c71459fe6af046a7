import {
  type MarketplacePorts,
  NO_FURTHER_CAPABILITIES,
} from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { DuplicateSubmissionRefusal } from '#executor/jobs/shared/listingTaskRecords.ts';
import { PlatformRequestBodyKind } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  CONFIRMED_REFUSAL_WINDOW_MILLISECONDS,
  MercariShopsImageSending,
  MercariShopsListingCreation,
} from './listing/mercariShopsListingCreation.ts';
import { MercariShopsPageSync } from './listing/mercariShopsPageSync.ts';
import { MercariShopsLoginCheck } from './mercariShopsLoginCheck.ts';
import {
  MercariShopsShopInquiries,
  type ProductFactsNotReadLog,
} from './messages/mercariShopsShopInquiries.ts';
import { MercariShopsOrderReadings } from './readings/mercariShopsOrderReadings.ts';
import { MercariShopsOwnListingReading } from './readings/mercariShopsOwnListingReading.ts';
import { MercariShopsProductReadings } from './readings/mercariShopsProductReadings.ts';
import { MERCARI_SHOPS_PLATFORM_CODE } from './requests/mercariShopsEndpoint.ts';

type MercariShopsAdapterPorts = {
  readonly session: PlatformSession;
  readonly clock: { readonly now: () => Date };
  readonly productFactsNotReadLog?: ProductFactsNotReadLog;
};

const NO_LOG: ProductFactsNotReadLog = { logShopInquiryProductFactsNotRead: () => {} };

/** The whole body is the token: it carries the seed of the listing task. */
const DUPLICATE_SUBMISSION_REFUSAL: DuplicateSubmissionRefusal = {
  confirmedRefusalWindowMilliseconds: CONFIRMED_REFUSAL_WINDOW_MILLISECONDS,
  isSubmissionTokenKeptAcrossClaims: false,
  isRefusedForSameTitleAsLastListing: false,
  isRefusedOnlyForOwnSubmission: true,
  submissionTokenOf: ({ body }) =>
    body.kind === PlatformRequestBodyKind.TEXT ? body.bodyText : null,
};

export function mercariShopsAdapterOf({
  clock,
  productFactsNotReadLog = NO_LOG,
  session,
}: MercariShopsAdapterPorts) {
  const orderReadings = new MercariShopsOrderReadings(session);
  const productReadings = new MercariShopsProductReadings(session);
  const shopInquiries = new MercariShopsShopInquiries(session, productFactsNotReadLog);
  const imageSending = new MercariShopsImageSending(session);
  return {
    ...NO_FURTHER_CAPABILITIES,
    platformCode: MERCARI_SHOPS_PLATFORM_CODE,
    duplicateSubmissionRefusal: DUPLICATE_SUBMISSION_REFUSAL,
    imageSending,
    listingCreation: new MercariShopsListingCreation(session, clock),
    salesListPageReading: orderReadings,
    ownListingReading: new MercariShopsOwnListingReading(session),
    pageSync: new MercariShopsPageSync(session, clock, imageSending),
    loginCheck: new MercariShopsLoginCheck(session),
    reconcileReading: {
      listPageReadings: { SELLING: productReadings, DRAFTS: null },
      closedListCleanup: null,
      watchedTradeReading: orderReadings,
      lookUpPage: (page) => productReadings.lookUpPage(page),
    },
    sellingListPageReading: productReadings,
    importDetailReading: productReadings,
    listingVariationsReading: productReadings,
    inboxViewing: shopInquiries.inboxViewing,
    shopInquiryThreadReading: shopInquiries.shopInquiryThreadReading,
    shopInquiryReply: shopInquiries.shopInquiryReply,
    brandListReading: productReadings,
  } satisfies MarketplacePorts;
}
