import type { ListingFieldMasterCheckPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { LoginCheckPort } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { InboxListKind, type InboxReadingPort } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { MarketplacePorts } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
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
  type MercariInboxViewing,
  MercariPlatformMessagesReading,
  MercariTradeMessage,
  type MercariTradeMessageThreadReading,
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

export class MercariAdapter implements MarketplacePorts {
  readonly platformCode = MERCARI_PLATFORM_CODE;
  readonly listingFieldMasterCheck: ListingFieldMasterCheckPort;
  readonly duplicateSubmissionRefusal = MERCARI_DUPLICATE_SUBMISSION_REFUSAL;
  readonly imageSending: MercariImageSending;
  readonly listingCreation: MercariListingCreation;
  readonly salesListPageReading: MercariSalesListPageReading;
  readonly ownListingReading: MercariOwnListingReading;
  readonly listedTimeReading = null;
  readonly isSentImageReferenceKeptOnListing = false;
  readonly isImageMarkKeptOnListing = false;
  readonly listedImageMarkReading = null;
  readonly saleConfirmationLookup: MercariSaleConfirmationLookup;
  readonly pageSync: MercariPageSync;
  readonly crossListingMarkReading = null;
  readonly reconcileReading: MercariReconcileReading;
  readonly sellingListPageReading: MercariSellingListPageReading;
  readonly listingIdentifierPageReading = null;
  readonly importDetailReading: MercariImportDetailReading;
  readonly listingVariationsReading = null;
  readonly publicComment: MercariPublicComment;
  readonly categoryInference: MercariCategorySuggestion | null;
  readonly inboxReading: InboxReadingPort;
  readonly loginCheck: MercariLoginCheck;
  readonly bundleAccept: MercariBundleAccept;
  readonly tradeMessage: MercariTradeMessage;
  readonly marketResearch: MercariMarketResearch | null;
  readonly inboxViewing: MercariInboxViewing;
  readonly tradeMessageThreadReading: MercariTradeMessageThreadReading;
  readonly shopInquiryThreadReading = null;
  readonly shopInquiryReply = null;
  readonly brandListReading = null;

  /** Without listing session ids it neither suggests categories nor researches the market. */
  constructor(
    session: PlatformSession,
    editRequestTokens: EditRequestTokens,
    listingSessionIds?: MercariListingSessionIds,
    { loginPageSnapshotReading, shippingClassMaster, tokenPresence }: MercariAdapterOptions = {},
  ) {
    const shippingClassMasterSource = shippingClassMasterSourceOf(shippingClassMaster ?? null);
    const platformMessagesReading = new MercariPlatformMessagesReading(session);
    this.listingFieldMasterCheck = {
      findFieldMissingFromMaster: (listingFields) =>
        findTanomeruShippingClassMissingFromMaster(
          shippingClassMasterSource.shippingClassMasterAlreadyRead(),
          listingFields,
        ),
    };
    this.imageSending = new MercariImageSending(session);
    this.listingCreation = new MercariListingCreation(session, shippingClassMasterSource);
    this.salesListPageReading = new MercariSalesListPageReading(session);
    this.ownListingReading = new MercariOwnListingReading(session);
    this.saleConfirmationLookup = new MercariSaleConfirmationLookup(session);
    this.pageSync = new MercariPageSync({
      session,
      imageSending: this.imageSending,
      editRequestTokens,
      shippingClassMasterSource,
    });
    this.reconcileReading = new MercariReconcileReading(session);
    this.sellingListPageReading = new MercariSellingListPageReading(session);
    this.importDetailReading = new MercariImportDetailReading(session);
    this.publicComment = new MercariPublicComment(session);
    this.categoryInference = listingSessionIds
      ? new MercariCategorySuggestion(session, listingSessionIds)
      : null;
    this.inboxReading = {
      listPageReadings: {
        [InboxListKind.INBOX]: null,
        [InboxListKind.NOTICE]: new MercariNoticeListPageReading(session),
      },
      bundleRequestReading: new MercariBundleRequestReading(session),
    };
    this.loginCheck = new MercariLoginCheck(session, { loginPageSnapshotReading, tokenPresence });
    this.bundleAccept = new MercariBundleAccept(session);
    this.tradeMessage = new MercariTradeMessage(session);
    this.marketResearch = listingSessionIds
      ? new MercariMarketResearch(session, listingSessionIds)
      : null;
    this.inboxViewing = platformMessagesReading.inboxViewing;
    this.tradeMessageThreadReading = platformMessagesReading.tradeMessageThreadReading;
  }
}
