import * as z from 'zod/mini';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

/** A buyer asks for several listings together. */
export const bundleRequestQuestion = record(
  {
    bundleRequestId: z.int(),
    platformAccountId: z.int(),
    /** In yen. */
    suggestedPrice: z.int(),
    /** The server's word; null while the request is open. */
    requestOutcome: z.nullable(z.string()),
    /** How far the acceptance is on its way to the marketplace. The server's word. */
    acceptTaskState: z.nullable(z.string()),
    requestedListings: listOf(
      record({
        externalItemId: z.string(),
        /** Null when the listing isn't imported, like the two below. */
        productName: z.nullable(z.string()),
        variationId: z.nullable(z.int()),
        variationName: z.nullable(z.string()),
        /** Why it can't be sold together with the others: the reason with which accepting is refused. */
        saleObstacle: z.nullish(z.string()),
      }),
    ),
    /** Any of them may be the listing under which the bundle is sold. */
    candidateListings: listOf(record({ externalItemId: z.string(), price: z.int() })),
  },
  { acceptTaskState: 'bundle_accept_task_state' },
);

export type BundleRequestQuestion = RecordOf<typeof bundleRequestQuestion>;
