import type { MarketplacePorts } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { ReconcileReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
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

export class MercariShopsAdapter implements MarketplacePorts {
  readonly platformCode = MERCARI_SHOPS_PLATFORM_CODE;
  readonly imageSending: MercariShopsImageSending;
  readonly listingCreation: MercariShopsListingCreation;
  readonly listingFieldMasterCheck = null;
  readonly salesListPageReading: MercariShopsOrderReadings;
  readonly saleConfirmationLookup = null;
  readonly duplicateSubmissionRefusal = DUPLICATE_SUBMISSION_REFUSAL;
  readonly isSentImageReferenceKeptOnListing = false;
  readonly ownListingReading: MercariShopsOwnListingReading;
  readonly listedTimeReading = null;
  readonly isImageMarkKeptOnListing = false;
  readonly listedImageMarkReading = null;
  readonly pageSync: MercariShopsPageSync;
  readonly loginCheck: MercariShopsLoginCheck;
  readonly crossListingMarkReading = null;
  readonly reconcileReading: ReconcileReadingPort;
  readonly sellingListPageReading: MercariShopsProductReadings;
  readonly listingIdentifierPageReading = null;
  readonly importDetailReading: MercariShopsProductReadings;
  readonly listingVariationsReading: MercariShopsProductReadings;
  readonly publicComment = null;
  readonly categoryInference = null;
  readonly inboxReading = null;
  readonly bundleAccept = null;
  readonly tradeMessage = null;
  readonly marketResearch = null;
  readonly inboxViewing: MercariShopsShopInquiries['inboxViewing'];
  readonly tradeMessageThreadReading = null;
  readonly shopInquiryThreadReading: MercariShopsShopInquiries['shopInquiryThreadReading'];
  readonly shopInquiryReply: MercariShopsShopInquiries['shopInquiryReply'];
  readonly brandListReading: MercariShopsProductReadings;

  constructor({ clock, productFactsNotReadLog = NO_LOG, session }: MercariShopsAdapterPorts) {
    const orderReadings = new MercariShopsOrderReadings(session);
    const productReadings = new MercariShopsProductReadings(session);
    const shopInquiries = new MercariShopsShopInquiries(session, productFactsNotReadLog);
    this.imageSending = new MercariShopsImageSending(session);
    this.listingCreation = new MercariShopsListingCreation(session, clock);
    this.salesListPageReading = orderReadings;
    this.ownListingReading = new MercariShopsOwnListingReading(session);
    this.pageSync = new MercariShopsPageSync(session, clock, this.imageSending);
    this.loginCheck = new MercariShopsLoginCheck(session);
    this.reconcileReading = {
      listPageReadings: { SELLING: productReadings, DRAFTS: null },
      closedListCleanup: null,
      watchedTradeReading: orderReadings,
      lookUpPage: (page) => productReadings.lookUpPage(page),
    };
    this.sellingListPageReading = productReadings;
    this.importDetailReading = productReadings;
    this.listingVariationsReading = productReadings;
    this.inboxViewing = shopInquiries.inboxViewing;
    this.shopInquiryThreadReading = shopInquiries.shopInquiryThreadReading;
    this.shopInquiryReply = shopInquiries.shopInquiryReply;
    this.brandListReading = productReadings;
  }
}
