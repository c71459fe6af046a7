import { z } from 'zod';
import { type SellerState, sellerPart } from './sellerState.ts';

const startsOf = sellerPart(
  'starts',
  z.object({ startedIds: z.record(z.string(), z.int()).default({}) }),
);

/** Whoever asks again, because an answer got lost, gets what the first request has started. */
export function startOnce(
  seller: SellerState,
  creatingRequestId: string,
  start: () => number,
): { readonly startedId: number; readonly isAlreadyStarted: boolean } {
  const { startedIds } = startsOf(seller);
  const earlierId = startedIds[creatingRequestId];
  if (earlierId !== undefined) return { startedId: earlierId, isAlreadyStarted: true };
  const startedId = start();
  startedIds[creatingRequestId] = startedId;
  return { startedId, isAlreadyStarted: false };
}
