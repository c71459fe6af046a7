import * as z from 'zod/mini';
import {
  type BundleAcceptReport,
  BundleAcceptResultKind,
} from '#executor/jobs/bundleAccept/bundleAcceptPolicy.ts';
import type { BundleAcceptTaskServer } from '#executor/jobs/bundleAccept/bundleAcceptSending.ts';
import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { fieldOf, ITSELF, record } from '#shared/serverClient/serverRecords.ts';
import { atMostOne, leaseOf, SHIPPING_NAMES } from './leasedTask.ts';
import { SelvioLeaseExtension } from './leaseExtension.ts';
import { failureFieldsOf } from './taskServerPort.ts';

export class SelvioBundleAcceptTaskServer
  extends SelvioLeaseExtension
  implements BundleAcceptTaskServer
{
  claimBundleAcceptTask(platformAccountId: string) {
    return this.claimLeased({
      operationId: 'claim_bundle_accept_task',
      post: 'api/bundle-accept-tasks/claim/',
      platformAccountId,
      claimed: fieldOf('claimed_bundle_accept_task', atMostOne(bundleAcceptTask)),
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

const bundleAcceptTask = record(
  {
    claimedTask: leaseOf(TaskKind.BUNDLE_ACCEPT_TASK, 'bundle_request_id'),
    bundleAcceptToSend: record(
      {
        externalBundleRequestId: z.string(),
        price: z.int(),
        shipping: record(
          {
            payer: z.enum(['SELLER', 'BUYER']),
            duration: z.enum(['WITHIN_1_2_DAYS', 'WITHIN_2_3_DAYS', 'WITHIN_4_7_DAYS']),
            originPrefecture: z.string(),
          },
          SHIPPING_NAMES,
        ),
        shippingMethod: z.string(),
      },
      { price: 'suggested_price', shipping: ITSELF },
    ),
  },
  { claimedTask: ITSELF, bundleAcceptToSend: ITSELF },
);
