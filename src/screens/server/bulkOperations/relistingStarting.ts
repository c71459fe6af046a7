import * as z from 'zod/mini';
import {
  type RelistingTargets,
  STARTED_BULK_OPERATION,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { relistingPlan as plan } from '#screens/catalogue/bulkOperations/relisting.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { askServer, bodyAs, fieldAs, type ScreenServerPortParts } from '../screenServerPort.ts';
import { targetProductsBodyOf } from './targetProductsBody.ts';

const relistingPlan = z.nullable(plan);

export function previewRelisting(parts: ScreenServerPortParts, targets: RelistingTargets) {
  return askServer(parts, {
    operationId: 'preview_relisting',
    post: 'api/bulk-operations/preview-relisting/',
    body: relistingBodyOf(targets),
    readDoneBody: fieldAs('relisting_plan', relistingPlan),
  });
}

export function startRelisting(
  parts: ScreenServerPortParts,
  targets: RelistingTargets,
  creatingRequestId: string,
) {
  return askServer(parts, {
    operationId: 'start_relisting',
    post: 'api/bulk-operations/start-relisting/',
    body: { ...relistingBodyOf(targets), creating_request_id: creatingRequestId },
    readDoneBody: bodyAs(record({ ...STARTED_BULK_OPERATION, relistingPlan })),
    readRefusalDetails: bodyAs(record({ relistingPlan })),
  });
}

function relistingBodyOf({ platformCodes, ...targets }: RelistingTargets) {
  return { ...targetProductsBodyOf(targets), platform_codes: platformCodes };
}
