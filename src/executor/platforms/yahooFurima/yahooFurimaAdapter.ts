import type { MarketplacePorts } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { DuplicateSubmissionRefusal } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformPageReopening } from '#executor/platformSessions/pages/platformPageReopening.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { listingContentOfCreationRequest } from './listing/yahooFurimaListingBodies.ts';
import {
  type ListingRequestUuid,
  YahooFurimaImageSending,
  YahooFurimaListingCreation,
} from './listing/yahooFurimaListingCreation.ts';
import { YahooFurimaPageSync } from './listing/yahooFurimaPageSync.ts';
import { YahooFurimaInboxViewing } from './messages/yahooFurimaInboxViewing.ts';
import {
  YahooFurimaTradeMessage,
  YahooFurimaTradeMessageThreadReading,
} from './messages/yahooFurimaTradeMessages.ts';
import {
  YahooFurimaItemLookups,
  YahooFurimaOwnListingReading,
  YahooFurimaReconcileReading,
  YahooFurimaSalesListPageReading,
  YahooFurimaSellingListPageReading,
} from './readings/yahooFurimaListReadings.ts';
import { YahooFurimaTitleCategoryInference } from './readings/yahooFurimaTitleCategoryInference.ts';
import { YAHOO_FURIMA_PLATFORM_CODE } from './requests/yahooFurimaRequests.ts';
import { YahooFurimaLoginCheck } from './yahooFurimaLoginCheck.ts';

type YahooFurimaAdapterPorts = {
  readonly session: PlatformSession;
  readonly clock: { readonly now: () => Date };
  readonly listingRequestUuid: ListingRequestUuid;
  readonly pageReopening: Pick<PlatformPageReopening, 'reopenPlatformPage'>;
};

const DUPLICATE_SUBMISSION_REFUSAL: DuplicateSubmissionRefusal = {
  confirmedRefusalWindowMilliseconds: 120_000,
  isSubmissionTokenKeptAcrossClaims: false,
  isRefusedForSameTitleAsLastListing: false,
  isRefusedOnlyForOwnSubmission: false,
  submissionTokenOf: listingContentOfCreationRequest,
};

export class YahooFurimaAdapter implements MarketplacePorts {
  readonly platformCode = YAHOO_FURIMA_PLATFORM_CODE;
  readonly imageSending: YahooFurimaImageSending;
  readonly listingCreation: YahooFurimaListingCreation;
  readonly listingFieldMasterCheck = null;
  readonly salesListPageReading: YahooFurimaSalesListPageReading;
  readonly saleConfirmationLookup: YahooFurimaItemLookups;
  readonly duplicateSubmissionRefusal = DUPLICATE_SUBMISSION_REFUSAL;
  readonly isSentImageReferenceKeptOnListing = true;
  readonly ownListingReading: YahooFurimaOwnListingReading;
  readonly listedTimeReading = null;
  readonly isImageMarkKeptOnListing = false;
  readonly listedImageMarkReading = null;
  readonly pageSync: YahooFurimaPageSync;
  readonly loginCheck: YahooFurimaLoginCheck;
  readonly crossListingMarkReading = null;
  readonly reconcileReading: YahooFurimaReconcileReading;
  readonly sellingListPageReading: YahooFurimaSellingListPageReading;
  readonly listingIdentifierPageReading = null;
  readonly importDetailReading: YahooFurimaItemLookups;
  readonly listingVariationsReading = null;
  readonly publicComment = null;
  readonly categoryInference: YahooFurimaTitleCategoryInference;
  readonly inboxReading = null;
  readonly bundleAccept = null;
  readonly tradeMessage: YahooFurimaTradeMessage;
  readonly marketResearch = null;
  readonly inboxViewing: YahooFurimaInboxViewing;
  readonly tradeMessageThreadReading: YahooFurimaTradeMessageThreadReading;
  readonly shopInquiryThreadReading = null;
  readonly shopInquiryReply = null;
  readonly brandListReading = null;

  constructor({ clock, listingRequestUuid, pageReopening, session }: YahooFurimaAdapterPorts) {
    const itemLookups = new YahooFurimaItemLookups(session, clock);
    this.imageSending = new YahooFurimaImageSending(session);
    this.listingCreation = new YahooFurimaListingCreation(session, listingRequestUuid);
    this.salesListPageReading = new YahooFurimaSalesListPageReading(session);
    this.saleConfirmationLookup = itemLookups;
    this.ownListingReading = new YahooFurimaOwnListingReading(session);
    this.pageSync = new YahooFurimaPageSync(session, clock, this.imageSending);
    this.loginCheck = new YahooFurimaLoginCheck(session, pageReopening);
    this.reconcileReading = new YahooFurimaReconcileReading(session, clock);
    this.sellingListPageReading = new YahooFurimaSellingListPageReading(session);
    this.importDetailReading = itemLookups;
    this.categoryInference = new YahooFurimaTitleCategoryInference(session);
    this.tradeMessage = new YahooFurimaTradeMessage(session);
    this.inboxViewing = new YahooFurimaInboxViewing(session);
    this.tradeMessageThreadReading = new YahooFurimaTradeMessageThreadReading(session);
  }
}
