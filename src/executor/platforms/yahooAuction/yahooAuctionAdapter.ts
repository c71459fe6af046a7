import type { MarketplacePorts } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { FirstCreationRequestTimes } from '#executor/jobs/listingTasks/firstCreationRequestTimes.ts';
import type { DuplicateSubmissionRefusal } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformPageReopening } from '#executor/platformSessions/pages/platformPageReopening.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import type { YahooAuctionClosedListingDeletion } from './listing/yahooAuctionClosedListingDeletion.ts';
import { YahooAuctionImageSending } from './listing/yahooAuctionImageSending.ts';
import {
  DUPLICATE_REFUSAL_WINDOW_MILLISECONDS,
  type SameTitleResendLog,
  YahooAuctionListingCreation,
} from './listing/yahooAuctionListingCreation.ts';
import { YahooAuctionPageSync } from './listing/yahooAuctionPageSync.ts';
import { YahooAuctionInboxViewing } from './messages/yahooAuctionInboxViewing.ts';
import { YahooAuctionTradeMessage } from './messages/yahooAuctionTradeMessage.ts';
import { YahooAuctionTradeMessageThreadReading } from './messages/yahooAuctionTradeMessageThreadReading.ts';
import {
  YahooAuctionImportDetailReading,
  YahooAuctionSellingListReading,
} from './readings/yahooAuctionImportReadings.ts';
import {
  YahooAuctionListedTimeReading,
  YahooAuctionReconcileReading,
} from './readings/yahooAuctionReconcileReading.ts';
import {
  YahooAuctionCrossListingMarkReading,
  YahooAuctionSaleLookup,
} from './readings/yahooAuctionSaleLookup.ts';
import {
  YahooAuctionOwnListingReading,
  YahooAuctionSalesListPageReading,
} from './readings/yahooAuctionSalesAndOwnListings.ts';
import { YAHOO_AUCTION_PLATFORM_CODE } from './requests/yahooAuctionRequests.ts';
import { YahooAuctionLoginCheck } from './yahooAuctionLoginCheck.ts';

type YahooAuctionAdapterPorts = {
  readonly session: PlatformSession;
  readonly clock: { readonly now: () => Date };
  readonly pageReopening: Pick<PlatformPageReopening, 'reopenPlatformPage'>;
  readonly closedListingDeletion: YahooAuctionClosedListingDeletion;
  readonly sameTitleResendLog: SameTitleResendLog;
  readonly firstCreationRequestTimes: Pick<FirstCreationRequestTimes, 'keepFirstSendingTime'>;
};

/** Only the title of the last listing is refused: one listed in between lets a repeat through. */
const DUPLICATE_SUBMISSION_REFUSAL: DuplicateSubmissionRefusal = {
  confirmedRefusalWindowMilliseconds: DUPLICATE_REFUSAL_WINDOW_MILLISECONDS,
  isSubmissionTokenKeptAcrossClaims: false,
  isRefusedForSameTitleAsLastListing: true,
  isRefusedOnlyForOwnSubmission: false,
  submissionTokenOf: titleOfCreationRequest,
};

export class YahooAuctionAdapter implements MarketplacePorts {
  readonly platformCode = YAHOO_AUCTION_PLATFORM_CODE;
  readonly imageSending: YahooAuctionImageSending;
  readonly listingCreation: YahooAuctionListingCreation;
  readonly salesListPageReading: YahooAuctionSalesListPageReading;
  readonly listingFieldMasterCheck = null;
  readonly duplicateSubmissionRefusal = DUPLICATE_SUBMISSION_REFUSAL;
  readonly ownListingReading: YahooAuctionOwnListingReading;
  readonly listedTimeReading: YahooAuctionListedTimeReading;
  readonly isSentImageReferenceKeptOnListing = false;
  readonly isImageMarkKeptOnListing = false;
  readonly listedImageMarkReading = null;
  readonly saleConfirmationLookup: YahooAuctionSaleLookup;
  readonly pageSync: YahooAuctionPageSync;
  readonly crossListingMarkReading: YahooAuctionCrossListingMarkReading;
  readonly reconcileReading: YahooAuctionReconcileReading;
  readonly sellingListPageReading: YahooAuctionSellingListReading;
  readonly listingIdentifierPageReading = null;
  readonly importDetailReading: YahooAuctionImportDetailReading;
  readonly listingVariationsReading = null;
  readonly publicComment = null;
  readonly categoryInference = null;
  readonly inboxReading = null;
  readonly bundleAccept = null;
  readonly tradeMessage: YahooAuctionTradeMessage;
  readonly marketResearch = null;
  readonly inboxViewing: YahooAuctionInboxViewing;
  readonly tradeMessageThreadReading: YahooAuctionTradeMessageThreadReading;
  readonly shopInquiryThreadReading = null;
  readonly shopInquiryReply = null;
  readonly brandListReading = null;
  readonly loginCheck: YahooAuctionLoginCheck;

  constructor(ports: YahooAuctionAdapterPorts) {
    const { clock, closedListingDeletion, pageReopening, session } = ports;
    this.imageSending = new YahooAuctionImageSending(session);
    this.listingCreation = new YahooAuctionListingCreation(ports);
    this.salesListPageReading = new YahooAuctionSalesListPageReading(session);
    this.ownListingReading = new YahooAuctionOwnListingReading(session);
    this.listedTimeReading = new YahooAuctionListedTimeReading(session);
    this.saleConfirmationLookup = new YahooAuctionSaleLookup(session);
    this.pageSync = new YahooAuctionPageSync(session, closedListingDeletion);
    this.crossListingMarkReading = new YahooAuctionCrossListingMarkReading(session);
    this.reconcileReading = new YahooAuctionReconcileReading(session, closedListingDeletion);
    this.sellingListPageReading = new YahooAuctionSellingListReading(session);
    this.importDetailReading = new YahooAuctionImportDetailReading(session);
    this.tradeMessage = new YahooAuctionTradeMessage(session);
    this.inboxViewing = new YahooAuctionInboxViewing(session);
    this.tradeMessageThreadReading = new YahooAuctionTradeMessageThreadReading(session, clock);
    this.loginCheck = new YahooAuctionLoginCheck(session, pageReopening);
  }
}

function titleOfCreationRequest({ body }: PlatformRequest): string | null {
  if (body.kind !== PlatformRequestBodyKind.FORM_FIELDS) return null;
  return body.formFields.find(({ fieldName }) => fieldName === 'Title')?.fieldText ?? null;
}
