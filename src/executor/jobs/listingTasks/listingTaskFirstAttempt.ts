import { sendImagesInOrder } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { isListSettled } from '#executor/jobs/ownListingSearch/delayedListingSearchPolicy.ts';
import {
  type OpenSending,
  OwnListingSearchResultKind,
  openSendingOf,
  resultOfOwnListingSearch,
} from '#executor/jobs/ownListingSearch/ownListingSearchPolicy.ts';
import {
  type OwnListingSearches,
  OwnListingSearchReadingKind,
} from '#executor/jobs/ownListingSearch/ownListingSearchReading.ts';
import { reportAuthenticationEvidence } from '#executor/jobs/ports/platformCallReporting.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type ClaimedListingTask,
  type CreatedListing,
  type CreationRequestSendingHistory,
  CreationRequestSendingHistoryKind,
  type ImageToSend,
  ListingTaskFailureKind,
  type ListingTaskReport,
  ListingTaskReportKind,
  type ListingTaskSendingOutcome,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
} from '../shared/listingTaskRecords.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { imageMarkOf, imageMarkOfListingTaskIn } from './imageMark.ts';
import {
  type ListingAttempt,
  type ListingSendingPorts,
  type ListingTaskInSending,
  sendCreationRequest,
} from './listingCreationRequest.ts';
import {
  decideStepBeforeCreationRequest,
  reportOfListingCalledOff,
  StepBeforeCreationRequestKind,
} from './listingTaskSendingPolicy.ts';
import { decideListingToCreate } from './listingToCreate.ts';

export enum FirstAttemptKind {
  ATTEMPTED = 'ATTEMPTED',
  TO_REPORT = 'TO_REPORT',
  /** An earlier request may have made the listing, and nobody can tell yet. */
  TO_WAIT_IN_HAND = 'TO_WAIT_IN_HAND',
  LEASE_NOT_RENEWED = 'LEASE_NOT_RENEWED',
}

export type FirstAttempt =
  | { readonly kind: FirstAttemptKind.ATTEMPTED; readonly attempt: ListingAttempt }
  | { readonly kind: FirstAttemptKind.TO_REPORT; readonly report: ListingTaskReport }
  | { readonly kind: FirstAttemptKind.TO_WAIT_IN_HAND; readonly openSending: OpenSending }
  | { readonly kind: FirstAttemptKind.LEASE_NOT_RENEWED };

/** Decides by earlier sendings whether to list, and goes as far as the first creation request of this claim. */
export async function sendFirstAttempt(
  ports: ListingSendingPorts,
  ownListingSearches: OwnListingSearches,
  claimedTask: Omit<ListingTaskInSending, 'openSending'>,
): Promise<FirstAttempt> {
  const { claimed, target } = claimedTask;
  const sendingHistory = await readSendingHistory(ports, claimed);
  const tookOverAt = claimed.isClaimedFirstTime
    ? null
    : await ports.operatingDeviceTakeover.readTakeoverTime(ports.clock);
  const refusal = target.adapter.duplicateSubmissionRefusal;
  const listingInOutbox = await readListingInOutbox(ports, claimedTask);
  const decideStep = () =>
    decideStepBeforeCreationRequest({
      listingInOutbox,
      sendingHistory,
      tookOverAt,
      serverNow: ports.clock.knownServerNow(),
      confirmedRefusalWindowMilliseconds: refusal?.confirmedRefusalWindowMilliseconds ?? null,
      isSubmissionTokenKeptAcrossClaims: refusal?.isSubmissionTokenKeptAcrossClaims ?? false,
    });
  const step = decideStep();
  if (step.kind === StepBeforeCreationRequestKind.REPORT_TO_SERVER) return toReport(step.report);

  const sentBefore = openSendingOf(
    sendingHistory,
    tookOverAt && { tookOverAt, claimed, clock: ports.clock },
  );
  if (step.kind === StepBeforeCreationRequestKind.SEND_CREATION_REQUEST) {
    // Asked again after the photos, which take minutes: a repetition is refused only for a while.
    const isStillToCreate = async () => decideStep().kind === step.kind;
    const task = { ...claimedTask, openSending: sentBefore };
    return prepareAndCreate(ports, task, sendingHistory, isStillToCreate);
  }
  const perhapsListed =
    sentBefore && (await lookFor(ports, ownListingSearches, claimedTask, sentBefore));
  if (perhapsListed) return perhapsListed;
  const task = { ...claimedTask, openSending: null };
  return prepareAndCreate(ports, task, sendingHistory, async () => true);
}

/** Null where the listing is surely not there. */
async function lookFor(
  ports: Pick<ListingSendingPorts, 'clock'>,
  ownListingSearches: OwnListingSearches,
  task: Omit<ListingTaskInSending, 'openSending'>,
  earlier: OpenSending,
): Promise<FirstAttempt | null> {
  const reading = await ownListingSearches.search(task, earlier);
  if (reading.kind === OwnListingSearchReadingKind.NOT_SEARCHABLE) {
    return toReport({ kind: ListingTaskReportKind.UNCERTAIN });
  }
  const result =
    reading.kind === OwnListingSearchReadingKind.READ
      ? resultOfOwnListingSearch(reading.ownListingSearch)
      : null;
  if (result?.kind === OwnListingSearchResultKind.FOUND) {
    return toReport({ kind: ListingTaskReportKind.LISTED, ...result.listing });
  }
  const isSurelyAbsent =
    result?.kind === OwnListingSearchResultKind.ABSENT &&
    isListSettled(earlier.lastSentAt, ports.clock.nowAfter(earlier.lastSentAt));
  return isSurelyAbsent ? null : { kind: FirstAttemptKind.TO_WAIT_IN_HAND, openSending: earlier };
}

/** The server counts the claims anew once the seller has looked for the listing in vain. */
async function readSendingHistory(
  { firstCreationRequestTimes }: ListingSendingPorts,
  { claimedTask: { taskId }, isClaimedFirstTime }: ClaimedListingTask,
): Promise<CreationRequestSendingHistory> {
  const history = await firstCreationRequestTimes.readSendingHistory(taskId);
  if (!isClaimedFirstTime || history.kind !== CreationRequestSendingHistoryKind.SENT)
    return history;
  await firstCreationRequestTimes.forgetSending(taskId);
  return firstCreationRequestTimes.readSendingHistory(taskId);
}

async function prepareAndCreate(
  ports: ListingSendingPorts,
  task: ListingTaskInSending,
  sendingHistory: CreationRequestSendingHistory,
  isStillToCreate: ListingToCreate['isStillToCreate'],
): Promise<FirstAttempt> {
  const { claimed, claimedTask, target } = task;
  const { adapter, platformCode } = target;
  const isSent = sendingHistory.kind === CreationRequestSendingHistoryKind.SENT;
  const imageMark = adapter.isImageMarkKeptOnListing
    ? (isSent &&
        imageMarkOfListingTaskIn(sendingHistory.sentImageReferences, claimedTask.taskId)) ||
      imageMarkOf(claimedTask.taskId, ports.imageMarkRandom.newRandomHex())
    : null;

  const fetched = await ports.productImages.fetchImagesToSend(claimed);
  if (!fetched.isFetched) {
    const kind = ListingTaskSendingOutcomeKind.PRODUCT_IMAGE_NOT_FETCHED;
    return attemptedWithoutRequest(task, { kind });
  }
  const sent = await sendImagesInOrder(
    adapter.imageSending,
    withImageMark(fetched.imagesToSend, imageMark),
  );
  if (!sent.isSucceeded) {
    const responseTriage = sent.triage;
    const processing = LoginEvidenceProcessing.WRITING;
    reportAuthenticationEvidence(ports.loginEvidence, platformCode, responseTriage, processing);
    const kind = ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST;
    return attemptedWithoutRequest(task, { kind, responseTriage });
  }

  const preparation = decideListingToCreate(
    claimed,
    sent.succeededValue,
    {
      shouldAcceptWarnings: false,
      previouslySentTitle: isSent ? sendingHistory.sentTitle : null,
      isStillToCreate,
    },
    adapter.requiredListingFields,
  );
  if (!preparation.isReady) {
    const { lastFailure, notSendableFields } = preparation;
    ports.jobFailures.reportUnexpectedJobFailure(
      new CallerMistakeError(JobErrorNumber.LISTING_CONTENT_NOT_SENDABLE, {
        listingTaskId: claimedTask.taskId,
        notSendableFields: notSendableFields.join('・'),
      }),
    );
    return refusedBeforeRequest(task, { kind: ListingTaskReportKind.FAILED, lastFailure });
  }
  const { listingToCreate } = preparation;
  const missing = adapter.listingFieldMasterCheck?.findFieldMissingFromMaster(
    listingToCreate.listingFields,
  );
  if (missing) {
    ports.jobFailures.reportUnexpectedJobFailure(missing);
    const { errorNumber } = missing;
    const lastFailure = {
      kind: ListingTaskFailureKind.TERMINAL,
      errorNumber,
      platformMessage: null,
    } as const;
    return refusedBeforeRequest(task, { kind: ListingTaskReportKind.FAILED, lastFailure });
  }

  const references = adapter.isSentImageReferenceKeptOnListing
    ? sent.succeededValue.map(({ imageReferenceOnPlatform }) => imageReferenceOnPlatform)
    : [];
  const attempt = await sendCreationRequest(ports, task, {
    listingToCreate,
    sentImageReferences: imageMark ? [imageMark] : references,
    isSentAcceptingWarning: false,
    isResentWithSameSubmissionToken: false,
  });
  if (attempt) return { kind: FirstAttemptKind.ATTEMPTED, attempt };
  const isNeverSent =
    sendingHistory.kind === CreationRequestSendingHistoryKind.NOT_SENT && task.openSending === null;
  return isNeverSent
    ? toReport(reportOfListingCalledOff())
    : { kind: FirstAttemptKind.LEASE_NOT_RENEWED };
}

/** The listing that an earlier claim has made, while the server hasn't taken its report. */
async function readListingInOutbox(
  { listingSuccessReports }: Pick<ListingSendingPorts, 'listingSuccessReports'>,
  { claimed }: Pick<ListingTaskInSending, 'claimed'>,
): Promise<CreatedListing | null> {
  const queued = await listingSuccessReports.readQueuedReports();
  if (!queued.isRead) return null;
  const { variants } = claimed.contentToSend;
  const report = queued.queuedReports.find(
    ({ listedVariations, listingTaskId }) =>
      // Another task's report may tell of a piece that was sold since: this one lists the next.
      (listingTaskId === undefined || listingTaskId === claimed.claimedTask.taskId) &&
      listedVariations.some((listed) =>
        variants.some(({ listingSwitchId }) => listingSwitchId === listed.listingSwitchId),
      ),
  );
  if (!report) return null;
  const { externalItemId, listedVariations, urlId } = report;
  // A variation that has sold out since is on the page all the same: the page has to be read.
  const isWholePage = listedVariations.length === variants.length;
  const listedVariantsOnPlatform = variants.flatMap(({ listingSwitchId, variationId }) => {
    const listed = listedVariations.find((one) => one.listingSwitchId === listingSwitchId);
    const externalVariantId = listed?.externalVariantId ?? null;
    return externalVariantId === null || !isWholePage ? [] : [{ variationId, externalVariantId }];
  });
  return { externalItemId, urlId, listedVariantsOnPlatform };
}

/** The cover carries the mark. */
function withImageMark(
  images: readonly ImageToSend[],
  imageMark: string | null,
): readonly ImageToSend[] {
  if (!imageMark) return images;
  const coverOrder = Math.min(...images.map(({ displayOrder }) => displayOrder));
  return images.map((image) =>
    image.displayOrder === coverOrder ? { ...image, imageMark } : image,
  );
}

const toReport = (report: ListingTaskReport): FirstAttempt => ({
  kind: FirstAttemptKind.TO_REPORT,
  report,
});

/** What an earlier request may have listed is never given up. */
const refusedBeforeRequest = (
  { openSending }: ListingTaskInSending,
  report: ListingTaskReport,
): FirstAttempt =>
  openSending ? { kind: FirstAttemptKind.TO_WAIT_IN_HAND, openSending } : toReport(report);

const attemptedWithoutRequest = (
  task: ListingTaskInSending,
  outcome: ListingTaskSendingOutcome,
): FirstAttempt => ({
  kind: FirstAttemptKind.ATTEMPTED,
  attempt: {
    ...task,
    outcome,
    listingToCreate: null,
    sentImageReferences: [],
    takeBackNote: async () => {},
  },
});
