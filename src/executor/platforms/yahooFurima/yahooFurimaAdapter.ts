import {
  type MarketplacePorts,
  NO_FURTHER_CAPABILITIES,
} from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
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

export function yahooFurimaAdapterOf({
  clock,
  listingRequestUuid,
  pageReopening,
  session,
}: YahooFurimaAdapterPorts) {
  const itemLookups = new YahooFurimaItemLookups(session, clock);
  const imageSending = new YahooFurimaImageSending(session);
  return {
    ...NO_FURTHER_CAPABILITIES,
    platformCode: YAHOO_FURIMA_PLATFORM_CODE,
    duplicateSubmissionRefusal: DUPLICATE_SUBMISSION_REFUSAL,
    isSentImageReferenceKeptOnListing: true,
    imageSending,
    listingCreation: new YahooFurimaListingCreation(session, listingRequestUuid),
    salesListPageReading: new YahooFurimaSalesListPageReading(session),
    saleConfirmationLookup: itemLookups,
    ownListingReading: new YahooFurimaOwnListingReading(session),
    pageSync: new YahooFurimaPageSync(session, clock, imageSending),
    loginCheck: new YahooFurimaLoginCheck(session, pageReopening),
    reconcileReading: new YahooFurimaReconcileReading(session, clock),
    sellingListPageReading: new YahooFurimaSellingListPageReading(session),
    importDetailReading: itemLookups,
    categoryInference: new YahooFurimaTitleCategoryInference(session),
    tradeMessage: new YahooFurimaTradeMessage(session),
    inboxViewing: new YahooFurimaInboxViewing(session),
    tradeMessageThreadReading: new YahooFurimaTradeMessageThreadReading(session),
  } satisfies MarketplacePorts;
}
