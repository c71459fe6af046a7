import { z } from 'zod';
import { type Route, route } from '../route.ts';
import type { SellerState } from '../sellerState.ts';
import { type ClaimableTask, renewLease } from '../taskClaim.ts';
import { requireMainPc } from './mainPc.ts';

/** The executor asks whether a task that it has claimed is still its own. */
export function leaseExtensionRoute(
  path: string,
  claimedTaskOf: (seller: SellerState, id: number) => ClaimableTask,
): Route {
  return route(
    `POST api/${path}/{task_id}/extend-lease/`,
    {
      body: { claim_id: z.string(), device_id: z.string() },
      answer: { lease_duration_seconds: z.int() },
    },
    ({ body, now, seller, slots }) => {
      requireMainPc(seller, body.device_id);
      return renewLease(claimedTaskOf(seller, slots.task_id), body.claim_id, now);
    },
  );
}
