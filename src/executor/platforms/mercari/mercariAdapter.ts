import type { LoginCheckPort } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { InboxListKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import {
  type MarketplacePorts,
  NO_FURTHER_CAPABILITIES,
} from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { MercariImageSending } from './listing/mercariImageSending.ts';
import { MercariListingCreation } from './listing/mercariListingCreation.ts';
import type { EditRequestTokens } from './listing/mercariListingEdit.ts';
import { MercariPageSync } from './listing/mercariPageSync.ts';
import {
  type ShippingClassMaster,
  type ShippingClassMasterSource,
  shippingClassMasterSourceOf,
} from './listing/mercariShippingClassMaster.ts';
import { MERCARI_DUPLICATE_SUBMISSION_REFUSAL } from './listing/mercariSubmissionToken.ts';
import { findTanomeruShippingClassMissingFromMaster } from './listing/mercariTanomeruShipping.ts';
import { MercariLoginCheck, type MercariTokenPresence } from './mercariLoginCheck.ts';
import {
  MercariBundleAccept,
  MercariBundleRequestReading,
  MercariNoticeListPageReading,
} from './messages/mercariBundles.ts';
import {
  MercariPlatformMessagesReading,
  MercariTradeMessage,
} from './messages/mercariPlatformMessages.ts';
import { MercariPublicComment } from './messages/mercariPublicComment.ts';
import {
  MercariCategorySuggestion,
  type MercariListingSessionIds,
} from './readings/mercariCategorySuggestion.ts';
import { MercariImportDetailReading } from './readings/mercariImportDetailReading.ts';
import {
  MercariOwnListingReading,
  MercariSaleConfirmationLookup,
  MercariSalesListPageReading,
} from './readings/mercariListingJobReadings.ts';
import { MercariMarketResearch } from './readings/mercariMarketResearch.ts';
import { MercariReconcileReading } from './readings/mercariReconcileReading.ts';
import { MercariSellingListPageReading } from './readings/mercariSellingListReading.ts';
import { MERCARI_PLATFORM_CODE } from './requests/mercariRequests.ts';

type MercariAdapterOptions = {
  readonly shippingClassMaster?: ShippingClassMasterSource | ShippingClassMaster;
  readonly tokenPresence?: MercariTokenPresence;
  readonly loginPageSnapshotReading?: NonNullable<LoginCheckPort['loginPageSnapshotReading']>;
};

/** Without listing session ids it neither suggests categories nor researches the market. */
export function mercariAdapterOf(
  session: PlatformSession,
  editRequestTokens: EditRequestTokens,
  listingSessionIds?: MercariListingSessionIds,
  { loginPageSnapshotReading, shippingClassMaster, tokenPresence }: MercariAdapterOptions = {},
) {
  const shippingClassMasterSource = shippingClassMasterSourceOf(shippingClassMaster ?? null);
  const platformMessagesReading = new MercariPlatformMessagesReading(session);
  const imageSending = new MercariImageSending(session);
  return {
    ...NO_FURTHER_CAPABILITIES,
    platformCode: MERCARI_PLATFORM_CODE,
    duplicateSubmissionRefusal: MERCARI_DUPLICATE_SUBMISSION_REFUSAL,
    imageSending,
    listingFieldMasterCheck: {
      findFieldMissingFromMaster: (listingFields) =>
        findTanomeruShippingClassMissingFromMaster(
          shippingClassMasterSource.shippingClassMasterAlreadyRead(),
          listingFields,
        ),
    },
    listingCreation: new MercariListingCreation(session, shippingClassMasterSource),
    salesListPageReading: new MercariSalesListPageReading(session),
    ownListingReading: new MercariOwnListingReading(session),
    saleConfirmationLookup: new MercariSaleConfirmationLookup(session),
    pageSync: new MercariPageSync({
      session,
      imageSending: imageSending,
      editRequestTokens,
      shippingClassMasterSource,
    }),
    reconcileReading: new MercariReconcileReading(session),
    sellingListPageReading: new MercariSellingListPageReading(session),
    importDetailReading: new MercariImportDetailReading(session),
    publicComment: new MercariPublicComment(session),
    categoryInference: listingSessionIds
      ? new MercariCategorySuggestion(session, listingSessionIds)
      : null,
    inboxReading: {
      listPageReadings: {
        [InboxListKind.INBOX]: null,
        [InboxListKind.NOTICE]: new MercariNoticeListPageReading(session),
      },
      bundleRequestReading: new MercariBundleRequestReading(session),
    },
    loginCheck: new MercariLoginCheck(session, { loginPageSnapshotReading, tokenPresence }),
    bundleAccept: new MercariBundleAccept(session),
    tradeMessage: new MercariTradeMessage(session),
    marketResearch: listingSessionIds
      ? new MercariMarketResearch(session, listingSessionIds)
      : null,
    inboxViewing: platformMessagesReading.inboxViewing,
    tradeMessageThreadReading: platformMessagesReading.tradeMessageThreadReading,
  } satisfies MarketplacePorts;
}
