import type {
  AcceptedBundleListing,
  BundleAcceptToSend,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { QueuedReportsReading } from '../listingReports/listingReportDelivery.ts';
import {
  ReconcileListKind,
  ReconcileServerAnswerKind,
  type ShippingRead,
} from '../shared/reconcileRecords.ts';

export type AcceptedBundleSearchPorts = Pick<JobPorts, 'platformAdapters'> & {
  readonly listingSuccessReports: {
    readonly readQueuedReports: () => Promise<QueuedReportsReading>;
  };
  readonly reconcileServer: {
    readonly readPagesToReconcile: (
      platformAccountId: string,
      reconcileListKinds: readonly ReconcileListKind[],
    ) => Promise<
      | {
          readonly kind: ReconcileServerAnswerKind.ANSWERED;
          readonly pagesOfAccount: {
            readonly pagesToReconcile: readonly { readonly externalItemId: string }[];
          };
        }
      | {
          readonly kind: Exclude<ReconcileServerAnswerKind, ReconcileServerAnswerKind.ANSWERED>;
        }
    >;
  };
};

/** The PC's clock may be ahead of the marketplace's. */
const CLOCK_MARGIN_MILLISECONDS = 10 * 60 * 1000;

/**
 * The listing that an unanswered accept has made: the only one since then that Selvio doesn't know and that
 * is sold and sent as agreed. Null when there is none, or when it can't be told.
 */
export async function findAcceptedBundle(
  { listingSuccessReports, platformAdapters, reconcileServer }: AcceptedBundleSearchPorts,
  platformCode: string,
  {
    agreed: { price, shipping },
    platformAccountId,
    sentSince,
  }: {
    readonly agreed: Pick<BundleAcceptToSend, 'price' | 'shipping'>;
    readonly platformAccountId: string;
    readonly sentSince: Date;
  },
): Promise<AcceptedBundleListing | null> {
  const { importDetailReading, ownListingReading } = platformAdapters.get(platformCode) ?? {};
  if (!importDetailReading || !ownListingReading) return null;
  // The queued reports are read before the server's pages: a listing that is reported in between
  // then stands in both, and isn't taken for the bundle.
  const queued = await listingSuccessReports.readQueuedReports();
  const pages = await reconcileServer.readPagesToReconcile(platformAccountId, [
    ReconcileListKind.SELLING,
  ]);
  if (!queued.isRead || pages.kind !== ReconcileServerAnswerKind.ANSWERED) return null;
  const knownItemIds = new Set(
    [...queued.queuedReports, ...queued.takenReports, ...pages.pagesOfAccount.pagesToReconcile].map(
      ({ externalItemId }) => externalItemId,
    ),
  );

  const boundary = new Date(sentSince.getTime() - CLOCK_MARGIN_MILLISECONDS);
  const own = await ownListingReading.readOwnListingsSince(boundary);
  if (!own.isSucceeded) return null;
  const bundles: AcceptedBundleListing[] = [];
  for (const { externalItemId, listedTimeRange, urlId } of own.succeededValue.listingsSeen) {
    const isNew = listedTimeRange !== null && listedTimeRange.latestListedAt >= boundary;
    if (!isNew || knownItemIds.has(externalItemId)) continue;
    const detail = await importDetailReading.readImportDetail({
      externalItemId,
      urlId,
      shouldReadPrice: true,
    });
    if (!detail.isSucceeded) return null;
    if (!('listingDetails' in detail.succeededValue)) continue;
    const { condition, description, listingFields, title, ...read } =
      detail.succeededValue.listingDetails;
    // The seller may have listed something else by hand in the same minutes.
    if (read.price !== price || !isSentAs(shipping, read.shipping)) continue;
    bundles.push({
      externalItemId,
      title,
      description: description ?? '',
      price,
      condition,
      listingFields,
    });
  }
  const [bundle, ...others] = bundles;
  return bundle && others.length === 0 ? bundle : null;
}

/** A value that was not read counts as agreed. */
const isSentAs = (
  { duration, originPrefecture, payer }: BundleAcceptToSend['shipping'],
  read: ShippingRead,
): boolean =>
  (read.payer ?? payer) === payer &&
  (read.duration ?? duration) === duration &&
  (read.originPrefecture ?? originPrefecture) === originPrefecture;
