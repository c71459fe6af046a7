import type {
  ImportDetailReadingPort,
  ListingIdentifiers,
  SellingListPageReadingPort,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type {
  ImageSendingPort,
  ListingCreationPort,
  ListingFieldMasterCheckPort,
} from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PageSyncPort } from '#executor/jobs/adapterPorts/pageSyncPort.ts';
import type { MarketplacePorts } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { ReconcileReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import type { DuplicateSubmissionRefusal } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { PlatformPageReopening } from '#executor/platformSessions/pages/platformPageReopening.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import type { WhiteSquareDrawer } from '#executor/platforms/images/imageToSend.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { RakumaDraftSearch } from './listing/rakumaDraftSearch.ts';
import { rakumaImageSendingOf } from './listing/rakumaImageSending.ts';
import { RakumaListedImageMarkReading } from './listing/rakumaListedImageMarkReading.ts';
import {
  findRakumaFieldMissingFromMaster,
  type RakumaListingMaster,
  rakumaListingCreationOf,
} from './listing/rakumaListingCreation.ts';
import {
  RakumaCreatedListingIds,
  RakumaServerActionSetupKeeper,
} from './listing/rakumaListingMemory.ts';
import { rakumaPageSyncOf } from './listing/rakumaPageSync.ts';
import { RakumaPlatformMessagesReading } from './messages/rakumaPlatformMessagesReading.ts';
import type { RakumaTradeCommentPosting } from './messages/rakumaTradeCommentPosting.ts';
import { RakumaTradeMessage } from './messages/rakumaTradeMessage.ts';
import type { RakumaDraftEditPageReading } from './pages/rakumaDraftEditPageReading.ts';
import type { RakumaEditPageReading } from './pages/rakumaEditPageReading.ts';
import type { RakumaListingEditFlightReading } from './pages/rakumaPageFlightReading.ts';
import type { RakumaServerActionSetupReading } from './pages/rakumaServerActionSetupReading.ts';
import { RakumaLoginCheck } from './rakumaLoginCheck.ts';
import { RakumaImageCategoryInference } from './readings/rakumaImageCategoryInference.ts';
import { rakumaImportDetailReadingOf } from './readings/rakumaImportDetailReading.ts';
import {
  RakumaOwnListingReading,
  RakumaSaleConfirmationLookup,
  RakumaSalesListPageReading,
} from './readings/rakumaListingJobReadings.ts';
import { rakumaReconcileReadingOf } from './readings/rakumaReconcileReading.ts';
import {
  rakumaListingIdentifierPageReadingOf,
  rakumaSellingListPageReadingOf,
} from './readings/rakumaSellingListReading.ts';
import { RAKUMA_RESPONSE_TRIAGE_TABLE } from './requests/rakumaResponseTriageTable.ts';
import { temporaryImageIdsOfCreationRequest } from './requests/rakumaServerActionRequests.ts';

export type RakumaAdapterInputs = {
  readonly session: PlatformSession;
  readonly serverActionSetup: RakumaServerActionSetupReading;
  readonly editPageReading: RakumaEditPageReading;
  readonly draftEditPageReading: RakumaDraftEditPageReading;
  readonly listingEditFlightReading: RakumaListingEditFlightReading;
  readonly listingMaster: RakumaListingMaster;
  readonly whiteSquareDrawer: WhiteSquareDrawer;
  readonly pageReopening: Pick<PlatformPageReopening, 'reopenPlatformPage'>;
  readonly tradeCommentPosting: RakumaTradeCommentPosting;
  readonly deviceStorage: DeviceStorage;
  readonly operationUnits: Pick<
    PlatformRequestPacing,
    'currentOuterOperationUnitNumber' | 'startNextOperationUnit'
  >;
};

const DUPLICATE_SUBMISSION_REFUSAL: DuplicateSubmissionRefusal = {
  confirmedRefusalWindowMilliseconds: 120_000,
  isSubmissionTokenKeptAcrossClaims: false,
  isRefusedForSameTitleAsLastListing: false,
  isRefusedOnlyForOwnSubmission: true,
  submissionTokenOf: temporaryImageIdsOfCreationRequest,
};

export class RakumaAdapter implements MarketplacePorts {
  readonly platformCode = RAKUMA_RESPONSE_TRIAGE_TABLE.platformCode;
  readonly imageSending: ImageSendingPort;
  readonly listingCreation: ListingCreationPort;
  readonly listingFieldMasterCheck: ListingFieldMasterCheckPort;
  readonly salesListPageReading: RakumaSalesListPageReading;
  readonly duplicateSubmissionRefusal = DUPLICATE_SUBMISSION_REFUSAL;
  readonly ownListingReading: RakumaOwnListingReading;
  readonly listedTimeReading = null;
  readonly isSentImageReferenceKeptOnListing = false;
  readonly isImageMarkKeptOnListing = true;
  readonly listedImageMarkReading: RakumaListedImageMarkReading;
  readonly saleConfirmationLookup: RakumaSaleConfirmationLookup;
  readonly pageSync: PageSyncPort;
  readonly crossListingMarkReading = null;
  readonly reconcileReading: ReconcileReadingPort;
  readonly sellingListPageReading: SellingListPageReadingPort;
  readonly listingIdentifierPageReading: SellingListPageReadingPort<ListingIdentifiers>;
  readonly importDetailReading: ImportDetailReadingPort;
  readonly listingVariationsReading = null;
  readonly publicComment = null;
  readonly categoryInference: RakumaImageCategoryInference;
  readonly inboxReading = null;
  readonly bundleAccept = null;
  readonly tradeMessage: RakumaTradeMessage;
  readonly marketResearch = null;
  readonly inboxViewing: RakumaPlatformMessagesReading['inboxViewing'];
  readonly tradeMessageThreadReading: RakumaPlatformMessagesReading['tradeMessageThreadReading'];
  readonly shopInquiryThreadReading = null;
  readonly shopInquiryReply = null;
  readonly brandListReading = null;
  readonly loginCheck: RakumaLoginCheck;

  constructor(inputs: RakumaAdapterInputs) {
    const { listingMaster, operationUnits, session } = inputs;
    const setupKeeper = new RakumaServerActionSetupKeeper(inputs.serverActionSetup, operationUnits);
    const imageMarkReading = new RakumaListedImageMarkReading(session);
    const draftSearch = new RakumaDraftSearch(inputs);
    const messagesReading = new RakumaPlatformMessagesReading(session);
    this.imageSending = rakumaImageSendingOf({ ...inputs, setupKeeper });
    this.listingCreation = rakumaListingCreationOf({
      session,
      setupKeeper,
      listingMaster,
      imageMarkReading,
      createdListingIds: new RakumaCreatedListingIds(),
    });
    this.listingFieldMasterCheck = {
      findFieldMissingFromMaster: (listingFields) =>
        findRakumaFieldMissingFromMaster(listingMaster, listingFields),
    };
    this.salesListPageReading = new RakumaSalesListPageReading(session);
    this.ownListingReading = new RakumaOwnListingReading(session);
    this.listedImageMarkReading = imageMarkReading;
    this.saleConfirmationLookup = new RakumaSaleConfirmationLookup(session);
    this.pageSync = rakumaPageSyncOf({ ...inputs, draftSearch, imageSending: this.imageSending });
    this.reconcileReading = rakumaReconcileReadingOf({ session, draftSearch });
    this.sellingListPageReading = rakumaSellingListPageReadingOf({ ...inputs, draftSearch });
    this.listingIdentifierPageReading = rakumaListingIdentifierPageReadingOf(session);
    this.importDetailReading = rakumaImportDetailReadingOf({ ...inputs, draftSearch });
    this.categoryInference = new RakumaImageCategoryInference(session);
    this.tradeMessage = new RakumaTradeMessage(session, inputs.tradeCommentPosting);
    this.inboxViewing = messagesReading.inboxViewing;
    this.tradeMessageThreadReading = messagesReading.tradeMessageThreadReading;
    this.loginCheck = new RakumaLoginCheck(session, inputs.pageReopening);
  }
}
