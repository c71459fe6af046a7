import {
  type BundleAcceptReport,
  BundleAcceptResultKind,
  type ClaimedBundleAccept,
} from '#executor/jobs/bundleAccept/bundleAcceptPolicy.ts';
import type { BundleAcceptTaskServer } from '#executor/jobs/bundleAccept/bundleAcceptSending.ts';
import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import type { BodyObject } from '#shared/serverClient/serverBodyReading.ts';
import { atMostOneObjectOf, type ClaimReading, claimedTaskOf } from './claimedTaskReading.ts';
import { SelvioLeaseExtension } from './leaseExtension.ts';
import { failureFieldsOf } from './taskServerPort.ts';

const SHIPPING_PAYERS = { SELLER: 'SELLER', BUYER: 'BUYER' } as const;
const SHIPPING_DURATIONS = {
  WITHIN_1_2_DAYS: 'WITHIN_1_2_DAYS',
  WITHIN_2_3_DAYS: 'WITHIN_2_3_DAYS',
  WITHIN_4_7_DAYS: 'WITHIN_4_7_DAYS',
} as const;

export class SelvioBundleAcceptTaskServer
  extends SelvioLeaseExtension
  implements BundleAcceptTaskServer
{
  claimBundleAcceptTask(platformAccountId: string) {
    return this.claim({
      operationId: 'claim_bundle_accept_task',
      post: 'api/bundle-accept-tasks/claim/',
      platformAccountId,
      readClaimed: (body, claim) =>
        atMostOneObjectOf(claim.reading, body, 'claimed_bundle_accept_task').map((task) =>
          claimedBundleAcceptOf(task, claim),
        ),
    });
  }

  reportBundleAcceptResult(claimedTask: ClaimedTask, report: BundleAcceptReport) {
    return this.report({
      operationId: 'register_bundle_accept_result',
      post: (bundleRequestId) => `api/bundle-accept-tasks/${bundleRequestId}/register-result/`,
      claimedTask,
      fields: { report_kind: report.kind, ...reportFieldsOf(report) },
    });
  }
}

function reportFieldsOf(report: BundleAcceptReport): object {
  switch (report.kind) {
    case BundleAcceptResultKind.ACCEPTED: {
      const { acceptedBundleListing: listing } = report;
      return {
        accepted_bundle_listing: {
          external_item_id: listing.externalItemId,
          title: listing.title,
          description: listing.description,
          price: listing.price,
          condition: listing.condition,
          listing_fields: listing.listingFields,
        },
      };
    }
    case BundleAcceptResultKind.RELEASED:
      return {
        release_reason: report.reason,
        last_failure: 'lastFailure' in report ? failureFieldsOf(report.lastFailure) : null,
      };
    case BundleAcceptResultKind.FAILED:
      return { last_failure: failureFieldsOf(report.lastFailure) };
    case BundleAcceptResultKind.UNCERTAIN:
      return {};
  }
}

function claimedBundleAcceptOf(task: BodyObject, claim: ClaimReading): ClaimedBundleAccept {
  const { reading } = claim;
  return {
    claimedTask: claimedTaskOf(TaskKind.BUNDLE_ACCEPT_TASK, task, claim),
    bundleAcceptToSend: {
      externalBundleRequestId: reading.textOf(task, 'external_bundle_request_id'),
      price: reading.integerOf(task, 'suggested_price'),
      shipping: {
        payer: reading.choiceOf(task, 'shipping_payer', SHIPPING_PAYERS),
        duration: reading.choiceOf(task, 'shipping_duration', SHIPPING_DURATIONS),
        originPrefecture: reading.textOf(task, 'shipping_origin_prefecture'),
      },
      shippingMethod: reading.textOf(task, 'shipping_method'),
    },
  };
}
