import * as z from 'zod/mini';
import { positiveWholeNumber, readAs } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';

const productListOpening = z.object({ selectedProductIds: listOf(positiveWholeNumber) });

/** The route's state with which another screen opens the list, so that it selects these products. */
export type ProductListOpening = z.infer<typeof productListOpening>;

/** Null where the list is opened as the seller left it. */
export const productListOpeningOf = readAs(productListOpening);
