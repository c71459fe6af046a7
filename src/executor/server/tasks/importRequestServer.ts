import * as z from 'zod/mini';
import {
  type ImportedListingDetails,
  ImportedListingState,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { ImportRequestServer } from '#executor/jobs/importDetails/importDetailsFetchRun.ts';
import {
  IMPORTED_IMAGE_LIMIT,
  type ImportDetailsReport,
  ImportDetailsReportKind,
  type ImportedImage,
} from '#executor/jobs/importDetails/importDetailsPolicy.ts';
import type { ClaimedTask, TaskReportAnswer } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { FormPart } from '#shared/serverClient/httpSending.ts';
import { readServerAnswer } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { fieldOf, ITSELF, readableOnesOf, record } from '#shared/serverClient/serverRecords.ts';
import { taskReportAnswerOf } from '../executorServerAnswers.ts';
import { leaseOf } from './leasedTask.ts';
import { SelvioLeaseExtension } from './leaseExtension.ts';
import { failureFieldsOf } from './taskServerPort.ts';

const LISTING_STATE_TEXTS: Readonly<Record<ImportedListingState, string>> = {
  [ImportedListingState.OPEN]: 'OPEN',
  [ImportedListingState.STOPPED]: 'PAUSED',
  [ImportedListingState.SOLD]: 'SOLD',
  [ImportedListingState.TRADING]: 'TRADING',
  [ImportedListingState.ENDED]: 'ENDED',
};

const REPORT_OPERATION_ID = 'report_import_details';

export class SelvioImportRequestServer extends SelvioLeaseExtension implements ImportRequestServer {
  claimImportRequests(platformAccountId: string) {
    return this.claimLeased({
      operationId: 'claim_import_requests',
      post: 'api/import-requests/claim/',
      platformAccountId,
      claimed: fieldOf('claimed_import_requests', readableOnesOf(importRequest)),
    });
  }

  async reportImportDetails(
    { claimId, taskId }: ClaimedTask,
    report: ImportDetailsReport,
  ): Promise<TaskReportAnswer> {
    const importRequestId = serverIdOf(REPORT_OPERATION_ID, 'importRequestId', taskId);
    if (report.kind === ImportDetailsReportKind.DETAILS) checkImageCount(taskId, report.images);
    const exchange = await this.parts.serverClient.sendForm(
      `api/import-requests/${importRequestId}/report-details/`,
      [
        { fieldName: 'claim_id', text: claimId },
        { fieldName: 'outcome', text: report.kind },
        ...reportPartsOf(report),
      ],
    );
    return taskReportAnswerOf(REPORT_OPERATION_ID, readServerAnswer(exchange));
  }
}

const importRequest = record(
  {
    claimedTask: leaseOf(TaskKind.IMPORT_REQUEST, 'import_request_id'),
    listingToRead: z.pipe(
      record({
        externalItemId: z.string(),
        shouldReadPrice: z.boolean(),
        canBeWithoutPrice: z._default(z.boolean(), false),
      }),
      z.transform((listing) => ({ ...listing, urlId: null })),
    ),
  },
  { claimedTask: ITSELF, listingToRead: ITSELF },
);

function checkImageCount(importRequestId: string, { length }: readonly ImportedImage[]): void {
  if (length >= 1 && length <= IMPORTED_IMAGE_LIMIT) return;
  throw new CallerMistakeError(ServerPortErrorNumber.IMPORT_DETAILS_IMAGE_COUNT_OUT_OF_RANGE, {
    importRequestId,
    imageCount: length,
  });
}

function reportPartsOf(report: ImportDetailsReport): readonly FormPart[] {
  switch (report.kind) {
    case ImportDetailsReportKind.DETAILS:
      return [
        { fieldName: 'listing_state', text: LISTING_STATE_TEXTS[report.listingState] },
        { fieldName: 'listing_details', text: listingDetailsTextOf(report.listingDetails) },
        ...report.images.map(imagePartOf),
      ];
    case ImportDetailsReportKind.SOLD_OR_ENDED:
      return [{ fieldName: 'listing_state', text: LISTING_STATE_TEXTS[report.listingState] }];
    case ImportDetailsReportKind.UNAUTHENTICATED:
      return [];
    case ImportDetailsReportKind.LISTING_ABSENT:
    case ImportDetailsReportKind.TRANSIENT_FAILURE:
      return [
        { fieldName: 'last_failure', text: JSON.stringify(failureFieldsOf(report.lastFailure)) },
      ];
  }
}

function imagePartOf({ contentType, fileBytes }: ImportedImage, index: number): FormPart {
  return {
    fieldName: 'images',
    file: new Blob([new Uint8Array(fileBytes)], { type: contentType }),
    fileName: `image-${index + 1}.${contentType.split('/').at(-1)}`,
  };
}

function listingDetailsTextOf(details: ImportedListingDetails): string {
  const { auctionResubmit, shipping, variations } = details;
  return JSON.stringify({
    title: details.title,
    description: details.description,
    price: details.price,
    condition: details.condition,
    shipping: {
      payer: shipping.payer,
      duration: shipping.duration,
      origin_prefecture: shipping.originPrefecture,
    },
    listing_fields: details.listingFields,
    variations:
      variations?.map((variation) => ({
        external_variation_id: variation.externalVariationId,
        variation_name: variation.variationName,
        quantity: variation.quantity,
        sku_code: variation.skuCode,
        jan_code: variation.janCode,
      })) ?? null,
    quantity: details.quantity,
    url_id: details.urlId,
    numeric_item_id: details.numericItemId,
    auction_resubmit: auctionResubmit && {
      remaining_resubmit_count: auctionResubmit.remainingResubmitCount,
      has_bids: auctionResubmit.hasBids,
    },
  });
}
