import {
  type MarketplacePorts,
  NO_FURTHER_CAPABILITIES,
} from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { FirstCreationRequestTimes } from '#executor/jobs/listingTasks/firstCreationRequestTimes.ts';
import type { DuplicateSubmissionRefusal } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { JobClock } from '#executor/jobs/shared/pcClock.ts';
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
  readonly clock: Pick<JobClock, 'now' | 'serverNow'>;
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

export function yahooAuctionAdapterOf(ports: YahooAuctionAdapterPorts) {
  const { clock, closedListingDeletion, pageReopening, session } = ports;
  return {
    ...NO_FURTHER_CAPABILITIES,
    platformCode: YAHOO_AUCTION_PLATFORM_CODE,
    duplicateSubmissionRefusal: DUPLICATE_SUBMISSION_REFUSAL,
    imageSending: new YahooAuctionImageSending(session),
    listingCreation: new YahooAuctionListingCreation(ports),
    salesListPageReading: new YahooAuctionSalesListPageReading(session),
    ownListingReading: new YahooAuctionOwnListingReading(session),
    listedTimeReading: new YahooAuctionListedTimeReading(session),
    saleConfirmationLookup: new YahooAuctionSaleLookup(session),
    pageSync: new YahooAuctionPageSync(session, closedListingDeletion),
    crossListingMarkReading: new YahooAuctionCrossListingMarkReading(session),
    reconcileReading: new YahooAuctionReconcileReading(session, closedListingDeletion, clock),
    sellingListPageReading: new YahooAuctionSellingListReading(session),
    importDetailReading: new YahooAuctionImportDetailReading(session),
    tradeMessage: new YahooAuctionTradeMessage(session),
    inboxViewing: new YahooAuctionInboxViewing(session),
    tradeMessageThreadReading: new YahooAuctionTradeMessageThreadReading(session, clock),
    loginCheck: new YahooAuctionLoginCheck(session, pageReopening),
  } satisfies MarketplacePorts;
}

function titleOfCreationRequest({ body }: PlatformRequest): string | null {
  if (body.kind !== PlatformRequestBodyKind.FORM_FIELDS) return null;
  return body.formFields.find(({ fieldName }) => fieldName === 'Title')?.fieldText ?? null;
}
