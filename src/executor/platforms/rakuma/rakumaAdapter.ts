import {
  type MarketplacePorts,
  NO_FURTHER_CAPABILITIES,
} from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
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

export function rakumaAdapterOf(inputs: RakumaAdapterInputs) {
  const { listingMaster, operationUnits, session } = inputs;
  const setupKeeper = new RakumaServerActionSetupKeeper(inputs.serverActionSetup, operationUnits);
  const imageMarkReading = new RakumaListedImageMarkReading(session);
  const draftSearch = new RakumaDraftSearch(inputs);
  const messagesReading = new RakumaPlatformMessagesReading(session);
  const imageSending = rakumaImageSendingOf({ ...inputs, setupKeeper });
  const urlIdByItemId = new Map<string, string>();
  return {
    ...NO_FURTHER_CAPABILITIES,
    platformCode: RAKUMA_RESPONSE_TRIAGE_TABLE.platformCode,
    duplicateSubmissionRefusal: DUPLICATE_SUBMISSION_REFUSAL,
    isImageMarkKeptOnListing: true,
    imageSending,
    listingCreation: rakumaListingCreationOf({
      session,
      setupKeeper,
      listingMaster,
      imageMarkReading,
      createdListingIds: new RakumaCreatedListingIds(),
    }),
    listingFieldMasterCheck: {
      findFieldMissingFromMaster: (listingFields) =>
        findRakumaFieldMissingFromMaster(listingMaster, listingFields),
    },
    salesListPageReading: new RakumaSalesListPageReading(session),
    ownListingReading: new RakumaOwnListingReading(session),
    listedImageMarkReading: imageMarkReading,
    saleConfirmationLookup: new RakumaSaleConfirmationLookup(session),
    pageSync: rakumaPageSyncOf({ ...inputs, draftSearch, imageSending: imageSending }),
    reconcileReading: rakumaReconcileReadingOf({ session, draftSearch }),
    sellingListPageReading: rakumaSellingListPageReadingOf({
      ...inputs,
      draftSearch,
      urlIdByItemId,
    }),
    listingIdentifierPageReading: rakumaListingIdentifierPageReadingOf(session),
    importDetailReading: rakumaImportDetailReadingOf({ ...inputs, draftSearch, urlIdByItemId }),
    categoryInference: new RakumaImageCategoryInference(session),
    tradeMessage: new RakumaTradeMessage(session, inputs.tradeCommentPosting),
    inboxViewing: messagesReading.inboxViewing,
    tradeMessageThreadReading: messagesReading.tradeMessageThreadReading,
    loginCheck: new RakumaLoginCheck(session, inputs.pageReopening),
  } satisfies MarketplacePorts;
}
