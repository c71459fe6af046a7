import { z } from 'zod';
import { leaseExtensionRoute } from '../executor/leaseExtensionRoute.ts';
import { requireMainPc } from '../executor/mainPc.ts';
import { finishImportOfSold } from '../imports/finishImport.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { skipped } from '../routeAnswer.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { claimTask, endClaim, isDue } from '../taskClaim.ts';
import {
  forgetSaleIntake,
  leaveToSeller,
  type SaleIntake,
  saleIntakesOf,
  settleSale,
} from './saleIntakes.ts';

const MAX_CLAIMED = 10;
const FAILED_LOOKS_BEFORE_ASKING = 5;
const MILLISECONDS_BEFORE_NEXT_LOOK = 60_000;

export const saleIntakeRoutes: readonly Route[] = [
  route(
    'POST api/sale-intakes/claim/',
    {
      body: { platform_account_id: z.int(), device_id: z.string() },
      answer: {
        claimed_sale_intakes: z.array(
          z.strictObject({
            sale_intake_id: z.int(),
            claim_id: z.string(),
            platform_account_id: z.int(),
            external_item_id: z.string(),
            url_id: z.string(),
            detected_via: z.enum(['SALES_LIST', 'RECONCILE', 'WITHDRAWAL', 'MIGRATED']),
            platform_has_variants: z.boolean(),
            platform_external_sale_id_source: z.enum(['SOLD_LISTING', 'ITEM_LOOKUP', 'NONE']),
          }),
        ),
      },
    },
    ({ body, now, seller, state }) => {
      requireMainPc(seller, body.device_id);
      const { platformCode } = platformAccountOf(seller, body.platform_account_id);
      const due = saleIntakesOf(seller)
        .intakes.filter(
          (one) => one.platformAccountId === body.platform_account_id && isDue(one, now),
        )
        .slice(0, MAX_CLAIMED);
      return {
        claimed_sale_intakes: due.map((intake) => ({
          sale_intake_id: intake.saleIntakeId,
          claim_id: claimTask(intake, String(newId(state)), body.device_id, now).claim_id,
          platform_account_id: intake.platformAccountId,
          external_item_id: intake.externalItemId,
          url_id: intake.urlId ?? intake.externalItemId,
          detected_via: intake.detectedVia,
          platform_has_variants: PLATFORMS[platformCode].hasVariants,
          platform_external_sale_id_source: intake.externalSaleId
            ? ('SOLD_LISTING' as const)
            : ('ITEM_LOOKUP' as const),
        })),
      };
    },
  ),

  leaseExtensionRoute('sale-intakes', claimedIntakeOf),

  route(
    'POST api/sale-intakes/{sale_intake_id}/register-confirmation/',
    {
      body: {
        claim_id: z.string(),
        report_kind: z.enum(['SOLD', 'NOT_SOLD', 'LOGGED_OUT', 'UNDETERMINED']),
        is_trade_cancelled: z.boolean(),
        is_listing_open: z.boolean(),
        external_sale_id: z.string().nullable().default(null),
        last_failure: z
          .strictObject({ error_number: z.string(), platform_message: z.string().nullable() })
          .optional(),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller } = surroundings;
      const intake = claimedIntakeOf(seller, slots.sale_intake_id);
      endClaim(intake, body.claim_id);
      const nextLookAt = new Date(now.getTime() + MILLISECONDS_BEFORE_NEXT_LOOK).toISOString();
      switch (body.report_kind) {
        case 'SOLD':
          intake.externalSaleId ??= body.external_sale_id;
          if (body.is_trade_cancelled) intake.tradeState = 'CANCELLED';
          settleSale(surroundings, intake);
          finishImportOfSold(surroundings, intake);
          break;
        case 'NOT_SOLD':
          forgetSaleIntake(seller, intake);
          break;
        case 'LOGGED_OUT':
          intake.retriedFrom = nextLookAt;
          break;
        case 'UNDETERMINED':
          intake.retriedFrom = nextLookAt;
          intake.failedLookCount += 1;
          if (intake.failedLookCount >= FAILED_LOOKS_BEFORE_ASKING) {
            leaveToSeller(surroundings, intake, 'UNCONFIRMED');
          }
          break;
      }
      return {};
    },
  ),
];

/** A sale that waits no more was settled by somebody else. */
function claimedIntakeOf(seller: SellerState, id: number): SaleIntake {
  const intake = saleIntakesOf(seller).intakes.find(({ saleIntakeId }) => saleIntakeId === id);
  if (intake?.state !== 'WAITING') throw skipped();
  return intake;
}
