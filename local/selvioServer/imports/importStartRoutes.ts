import { z } from 'zod';
import {
  bulkItemState,
  bulkProgressOf,
  standingOf,
  taskStandingsOf,
} from '../bulkOperations/bulkProgress.ts';
import {
  type BulkOperation,
  bulkOperationsOf,
  type NewBulkOperationItem,
  startBulkOperation,
} from '../bulkOperations/startBulkOperation.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { type Route, route } from '../route.ts';
import { notAccepted } from '../routeAnswer.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { importRequestsOf, isOpenImportRequest, requestImport } from './importRequests.ts';
import { type ListingSnapshot, listingSnapshotsOf } from './listingSnapshots.ts';
import { newSimilarListings, type SimilarListings } from './similarListings.ts';

const DECLINE_ERROR_NUMBERS = {
  PLATFORM_UNAVAILABLE: 'E-IMPORT-401',
  PLATFORM_NOT_SELECTED: 'E-IMPORT-402',
  ACCOUNT_RELEASED: 'E-IMPORT-403',
  PREVIOUSLY_LINKED_LISTING_IN_BULK: 'E-IMPORT-353',
  PREVIOUSLY_LINKED_LISTING_NOT_CONFIRMED: 'E-IMPORT-354',
  ZERO_STOCK_LINK_NOT_ANSWERED: 'E-IMPORT-355',
  SIMILAR_CANDIDATES_BEING_CHECKED: 'E-IMPORT-416',
  SIMILAR_CANDIDATES_NOT_CONFIRMED: 'E-IMPORT-417',
} as const;

type DeclineReason = keyof typeof DECLINE_ERROR_NUMBERS;

const declineReason = z.enum(Object.keys(DECLINE_ERROR_NUMBERS) as DeclineReason[]); // it names each once

const listingPlace = { platform_account_id: z.int(), external_item_id: z.string().min(1) };

const importItem = z.strictObject({
  import_requests: z
    .array(
      z.strictObject({
        ...listingPlace,
        link_target_product_id: z.int().nullable(),
        link_variations: z.array(
          z.strictObject({ external_variant_id: z.string(), variation_id: z.int() }),
        ),
        assigned_external_variant_id: z.string().nullable(),
      }),
    )
    .min(1),
  /** Of listings that become one product together. */
  source_listing: z.strictObject(listingPlace).nullable(),
  is_new_product_confirmed: z.boolean(),
  zero_stock_link_answers: z.array(
    z.strictObject({
      variation_id: z.int(),
      choice: z.enum(['RESTOCK_AND_KEEP_LISTING', 'KEEP_ZERO_AND_END_LISTING']),
      restock_quantity: z.int().min(1).nullable(),
    }),
  ),
  is_previously_linked_listing_confirmed: z.boolean(),
});

type ImportItem = z.infer<typeof importItem>;

/** Listings on marketplaces become products, or pages of products. */
export const importStartRoutes: readonly Route[] = [
  route(
    'POST api/bulk-operations/import/',
    {
      body: {
        creating_request_id: z.string().min(1),
        import_items: z.array(importItem).min(1),
        device_id: z.string().nullable(),
      },
      answer: {
        bulk_operation_id: z.int(),
        is_already_started: z.boolean(),
        declined_items: z.array(
          z.strictObject({
            item_position: z.int(),
            declined_reason: declineReason,
            error_number: z.string(),
          }),
        ),
      },
    },
    ({ body, ...surroundings }) => {
      const { seller } = surroundings;
      const { bulkOperationId, isAlreadyStarted } = startBulkOperation(surroundings, {
        kind: 'IMPORT',
        creatingRequestId: body.creating_request_id,
        parameters: {},
        items: () => {
          const similar = newSimilarListings(settled(seller));
          const isAlone = body.import_items.length === 1;
          return body.import_items.map((item) => startItem(surroundings, item, isAlone, similar));
        },
      });
      // From the kept operation, so that a start that is sent again gets the same answer.
      const { items } = operationOf(seller, bulkOperationId);
      return {
        bulk_operation_id: bulkOperationId,
        is_already_started: isAlreadyStarted,
        declined_items: items.flatMap(({ outcome, reason }, item_position) => {
          const read = declineReason.safeParse(outcome === 'DECLINED' ? reason : null);
          if (!read.success) return [];
          const declined_reason = read.data;
          const error_number = DECLINE_ERROR_NUMBERS[declined_reason];
          return [{ item_position, declined_reason, error_number }];
        }),
      };
    },
  ),

  route(
    'GET api/bulk-operations/{bulk_operation_id}/import-items/',
    {
      answer: {
        bulk_operation_id: z.int(),
        is_finished: z.boolean(),
        was_aborted: z.boolean().nullable(),
        import_items: z.array(
          z.strictObject({
            bulk_operation_item_id: z.int(),
            target_name: z.string(),
            listing_platform_account_id: z.int().nullable(),
            listing_external_item_id: z.string().nullable(),
            state: bulkItemState,
            worst_outcome: bulkItemState.nullable(),
            worst_outcome_reason: z.string().nullable(),
            error_number: z.string().nullable(),
          }),
        ),
      },
    },
    ({ seller, slots }) => {
      const operation = operationOf(seller, slots.bulk_operation_id);
      const tasks = taskStandingsOf(seller);
      const { awaitingResultCount, pendingCount } = bulkProgressOf(operation, tasks);
      return {
        bulk_operation_id: operation.bulkOperationId,
        is_finished: awaitingResultCount + pendingCount === 0,
        was_aborted: operation.wasAborted,
        import_items: operation.items.map((item) => {
          const { errorNumber, reason, state } = standingOf(operation, item, tasks);
          return {
            bulk_operation_item_id: item.bulkOperationItemId,
            target_name: item.targetName,
            listing_platform_account_id: item.listing?.platformAccountId ?? null,
            listing_external_item_id: item.listing?.externalItemId ?? null,
            state,
            worst_outcome: errorNumber === null ? null : state,
            worst_outcome_reason: reason,
            error_number: errorNumber,
          };
        }),
      };
    },
  ),
];

function operationOf(seller: SellerState, id: number): BulkOperation {
  const operation = bulkOperationsOf(seller).operations.find(
    ({ bulkOperationId }) => bulkOperationId === id,
  );
  if (!operation) throw notAccepted(404, 'E-BULK-301');
  return operation;
}

function startItem(
  surroundings: ListingSurroundings,
  item: ImportItem,
  isAlone: boolean,
  similar: SimilarListings,
): NewBulkOperationItem {
  const { seller, state } = surroundings;
  const snapshots = item.import_requests.map((request) => snapshotOf(seller, request));
  const source = snapshotOf(seller, item.source_listing ?? item.import_requests[0]);
  const [first] = item.import_requests;
  const started: NewBulkOperationItem = {
    productId: first?.link_target_product_id ?? null,
    targetName: source?.title ?? first?.external_item_id ?? '',
    listing: first
      ? { platformAccountId: first.platform_account_id, externalItemId: first.external_item_id }
      : null,
  };
  const taken = takenAlready(seller, item, similar);
  if (taken === 'AS_ORDERED') return { ...started, outcome: 'DONE' };
  if (taken === 'ELSEWHERE') return { ...started, outcome: 'SUPERSEDED' };
  const reason = taken ?? declineReasonOf(seller, item, snapshots, isAlone, similar);
  if (reason) {
    const errorNumber = DECLINE_ERROR_NUMBERS[reason];
    return { ...started, outcome: 'DECLINED', reason, errorNumber };
  }
  const bundleId = item.import_requests.length > 1 ? newId(state) : null;
  const taskIds = item.import_requests.map(
    (request) =>
      requestImport(surroundings, {
        platformAccountId: request.platform_account_id,
        externalItemId: request.external_item_id,
        linkTargetProductId: request.link_target_product_id,
        isToldApart: item.is_new_product_confirmed,
        linkVariations: request.link_variations.map((one) => ({
          externalVariantId: one.external_variant_id,
          variationId: one.variation_id,
        })),
        restockQuantities: item.zero_stock_link_answers.map((one) => ({
          variationId: one.variation_id,
          quantity: one.restock_quantity ?? 0,
        })),
        bundle:
          bundleId === null
            ? null
            : {
                bundleId,
                isSource:
                  item.source_listing?.platform_account_id === request.platform_account_id &&
                  item.source_listing.external_item_id === request.external_item_id,
                assignedExternalVariantId: request.assigned_external_variant_id,
              },
      }).importRequestId,
  );
  return { ...started, outcome: 'DONE', taskIds };
}

/**
 * Another window may still show a listing that was imported since. It must neither become a second product nor
 * leave the listings that it is put together with to one of their own.
 */
function takenAlready(
  seller: SellerState,
  { import_requests }: ImportItem,
  similar: SimilarListings,
): 'AS_ORDERED' | 'ELSEWHERE' | DeclineReason | null {
  const targetId = import_requests[0]?.link_target_product_id ?? null;
  const owners = import_requests.map(
    (one) =>
      similar.productOf({
        platformAccountId: one.platform_account_id,
        externalItemId: one.external_item_id,
      })?.productId ?? null,
  );
  const [owner = null] = owners;
  if (owner !== null && owners.every((one) => one === owner)) {
    return targetId === null || targetId === owner ? 'AS_ORDERED' : 'ELSEWHERE';
  }
  if (owners.some((one) => one !== null)) return 'SIMILAR_CANDIDATES_NOT_CONFIRMED';
  const running = import_requests.map((one) =>
    importRequestsOf(seller).requests.find(
      (request) => isOf(request, one) && isOpenImportRequest(request),
    ),
  );
  if (targetId !== null) {
    const isElsewhere = running.some((one) => one && one.linkTargetProductId !== targetId);
    return isElsewhere ? 'ELSEWHERE' : null;
  }
  const bundleIds = new Set(running.map((one) => one?.bundle?.bundleId ?? null));
  const isApart = import_requests.length > 1 && (bundleIds.size > 1 || bundleIds.has(null));
  return isApart && running.some(Boolean) ? 'SIMILAR_CANDIDATES_BEING_CHECKED' : null;
}

function declineReasonOf(
  seller: SellerState,
  item: ImportItem,
  snapshots: readonly (ListingSnapshot | null)[],
  isAlone: boolean,
  similar: SimilarListings,
): DeclineReason | null {
  const { selectedPlatforms } = sellerSettingsOf(seller);
  const accounts = item.import_requests.map((one) =>
    platformAccountOf(seller, one.platform_account_id),
  );
  if (accounts.some(({ releaseCause }) => releaseCause !== null)) return 'ACCOUNT_RELEASED';
  if (accounts.some(({ platformCode }) => !selectedPlatforms.includes(platformCode))) {
    return 'PLATFORM_NOT_SELECTED';
  }
  const links = item.import_requests.filter((one) => one.link_target_product_id !== null);
  if (links.length > 0) {
    const linkedIds = links.flatMap((one) => one.link_variations.map((link) => link.variation_id));
    const answeredIds = item.zero_stock_link_answers.map((one) => one.variation_id);
    const isUnanswered = links.some((link) =>
      seller.products
        .find(({ productId }) => productId === link.link_target_product_id)
        ?.variations.some(
          ({ stock, variationId }) =>
            stock === 0 && linkedIds.includes(variationId) && !answeredIds.includes(variationId),
        ),
    );
    return isUnanswered ? 'ZERO_STOCK_LINK_NOT_ANSWERED' : null;
  }
  const known = snapshots.filter((one) => one !== null);
  const isNewConfirmed = isAlone && item.is_new_product_confirmed;
  const wasLinked = known.some((one) => similar.previousProductOf(one) !== null);
  if (wasLinked && !item.is_previously_linked_listing_confirmed && !isNewConfirmed) {
    return isAlone
      ? 'PREVIOUSLY_LINKED_LISTING_NOT_CONFIRMED'
      : 'PREVIOUSLY_LINKED_LISTING_IN_BULK';
  }
  // Whoever puts listings together has looked at them.
  const isLookedAt = item.is_new_product_confirmed || item.import_requests.length > 1;
  const hasSimilar = known.some(
    (one) => similar.productsLike(one).length > 0 || similar.listingsLike(one).length > 0,
  );
  return hasSimilar && !isLookedAt ? 'SIMILAR_CANDIDATES_NOT_CONFIRMED' : null;
}

type ListingPlace = { readonly platform_account_id: number; readonly external_item_id: string };

function snapshotOf(seller: SellerState, place: ListingPlace | undefined): ListingSnapshot | null {
  return listingSnapshotsOf(seller).snapshots.find((one) => place && isOf(one, place)) ?? null;
}

function isOf(
  one: { readonly platformAccountId: number; readonly externalItemId: string },
  place: ListingPlace,
): boolean {
  return (
    one.platformAccountId === place.platform_account_id &&
    one.externalItemId === place.external_item_id
  );
}
