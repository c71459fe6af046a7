import { z } from 'zod';
import { type ListingSetting, platformCode, variationIdsOn } from '../listings/listing.ts';
import { type ListingSurroundings, unmetConditionsOf } from '../listings/listSwitches.ts';
import { relist, relistablePagesOf, relistRefusalOf, sellingPagesOf } from '../listings/relist.ts';
import type { Product } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { tryOut } from './bulkPlan.ts';
import {
  type BulkTargets,
  bulkTargetsOf,
  namedProducts,
  namedProductsOf,
  targetFields,
} from './bulkTargets.ts';
import { startBulkOperation } from './startBulkOperation.ts';

const ERROR_NUMBERS = {
  PLATFORM_HAS_QUANTITY: 'E-RELIST-104',
  PAGE_NOT_ON_SALE_NOR_EXPIRED: 'E-RELIST-107',
  LISTING_IN_PROGRESS: 'E-RELIST-109',
  LISTING_TASK_REMAINING: 'E-RELIST-112',
  LISTED_ON_OTHER_PAGE: 'E-RELIST-114',
  LISTING_TASK_CANNOT_EXIST: 'E-RELIST-110',
  NO_PAGE_TO_RELIST: 'E-RELIST-106',
} as const;

type ExclusionReason = keyof typeof ERROR_NUMBERS;

const exclusionReason = z.enum(Object.keys(ERROR_NUMBERS) as ExclusionReason[]); // it names each once

const relistTarget = z.strictObject({
  listing_page_id: z.int(),
  platform_code: platformCode,
  listing_switch_id: z.int().nullable(),
  is_relisted: z.boolean(),
  exclusion_reason: exclusionReason.nullable(),
  error_number: z.string().nullable(),
  unmet_existence_conditions: z.array(z.string()),
});

const relistingPlan = z.strictObject({
  items: z.array(
    z.strictObject({
      product_id: z.int(),
      target_name: z.string(),
      declined_reason: exclusionReason.nullable(),
      error_number: z.string().nullable(),
      relist_targets: z.array(relistTarget),
    }),
  ),
  products_waiting_in_other_bulk_operation: namedProducts,
  applicable_item_count: z.int(),
  relisted_page_count: z.int(),
});

const orderFields = { ...targetFields, platform_codes: z.array(platformCode) };

type Order = z.infer<z.ZodObject<typeof orderFields>>;

/** Ends listings and makes them anew. */
export const relistingRoutes: readonly Route[] = [
  route(
    'POST api/bulk-operations/preview-relisting/',
    { body: orderFields, answer: { relisting_plan: relistingPlan.nullable() } },
    ({ body, ...surroundings }) => ({
      relisting_plan: tryOut(surroundings, (tried) => relistAll(tried, body).plan),
    }),
  ),

  route(
    'POST api/bulk-operations/start-relisting/',
    {
      body: { ...orderFields, creating_request_id: z.string().min(1) },
      answer: {
        bulk_operation_id: z.int(),
        is_already_started: z.boolean(),
        relisting_plan: relistingPlan.nullable(),
      },
      refusal: { relisting_plan: relistingPlan.nullable() },
    },
    ({ body, ...surroundings }) => {
      let relisting_plan: z.infer<typeof relistingPlan> | null = null;
      const { bulkOperationId, isAlreadyStarted } = startBulkOperation(surroundings, {
        kind: 'RELIST',
        creatingRequestId: body.creating_request_id,
        parameters: { platform_codes: body.platform_codes },
        items: () => {
          const { plan, taskIds } = relistAll(surroundings, body);
          relisting_plan = plan;
          if (plan.applicable_item_count === 0) {
            throw refused('NO_APPLICABLE_PRODUCTS', 'E-RELIST-150', { relisting_plan });
          }
          return plan.items.map((item) => ({
            productId: item.product_id,
            targetName: item.target_name,
            outcome: item.declined_reason ? ('DECLINED' as const) : ('DONE' as const),
            reason: item.declined_reason,
            errorNumber: item.error_number,
            taskIds: [...(taskIds.get(item.product_id) ?? [])],
          }));
        },
      });
      return {
        bulk_operation_id: bulkOperationId,
        is_already_started: isAlreadyStarted,
        relisting_plan,
      };
    },
  ),
];

function relistAll(surroundings: ListingSurroundings, order: Order) {
  const found: BulkTargets = bulkTargetsOf(surroundings.seller, order, surroundings.now);
  const taskIds = new Map<number, readonly number[]>();
  const items = found.targets.map(({ name, product: seen, productId }) => {
    const settings = seen?.listingSettings.filter((one) =>
      order.platform_codes.includes(one.platformCode),
    );
    const relisted = settings?.some(({ pages }) => pages.length > 0)
      ? relistProduct(surroundings, productOf(surroundings.seller, productId), order)
      : { refusal: null, targets: [], taskIds: [] };
    taskIds.set(productId, relisted.taskIds);
    const { targets } = relisted;
    const declinedReason = targets.some(({ is_relisted }) => is_relisted)
      ? null
      : (targets[0]?.exclusion_reason ?? relisted.refusal ?? 'NO_PAGE_TO_RELIST');
    return {
      product_id: productId,
      target_name: name,
      declined_reason: declinedReason,
      error_number: declinedReason && ERROR_NUMBERS[declinedReason],
      relist_targets: targets,
    };
  });
  const plan: z.infer<typeof relistingPlan> = {
    items,
    products_waiting_in_other_bulk_operation: namedProductsOf(found.waiting),
    applicable_item_count: items.filter(({ declined_reason }) => !declined_reason).length,
    relisted_page_count: items
      .flatMap(({ relist_targets }) => relist_targets)
      .filter(({ is_relisted }) => is_relisted).length,
  };
  return { plan, taskIds };
}

function relistProduct(
  surroundings: ListingSurroundings,
  product: Product,
  { platform_codes }: Order,
): {
  readonly targets: z.infer<typeof relistTarget>[];
  readonly taskIds: readonly number[];
  /** Why nothing is relisted, where there is no page that could carry the reason. */
  readonly refusal: ExclusionReason | null;
} {
  const taskIds: number[] = [];
  const refusals: ExclusionReason[] = [];
  const targets = product.listingSettings
    .filter((setting) => platform_codes.includes(setting.platformCode))
    .flatMap((setting) => {
      const refusal = relistRefusalOf(surroundings, product, setting);
      if (refusal) refusals.push(refusal);
      const relistable = relistablePagesOf(setting.pages);
      const pages = setting.pages.filter(
        (page) =>
          (page.state !== 'ENDED' && page.endingCause === null) || relistable.includes(page),
      );
      const tasks = refusal ? [] : relist(surroundings, setting, sellingPagesOf(product, setting));
      taskIds.push(...tasks.map(({ listingTaskId }) => listingTaskId));
      return pages.map((page) => {
        const ownSwitch = setting.switches.find((one) =>
          variationIdsOn(page).includes(one.variationId),
        );
        const isRelisted = page.endingCause === 'RELIST';
        const reason = isRelisted ? null : (refusal ?? reasonOf(page, relistable));
        return {
          listing_page_id: page.listingPageId,
          platform_code: setting.platformCode,
          listing_switch_id: ownSwitch?.listingSwitchId ?? null,
          is_relisted: isRelisted,
          exclusion_reason: reason,
          error_number: reason && ERROR_NUMBERS[reason],
          unmet_existence_conditions:
            reason === 'LISTING_TASK_CANNOT_EXIST' && ownSwitch
              ? unmetConditionsOf(surroundings.seller, product, setting, ownSwitch).filter(
                  // The unended page is the very one that would be replaced.
                  (condition) => condition !== 'UNENDED_PAGE_ON_LISTING_SETTING',
                )
              : [],
        };
      });
    });
  return { refusal: refusals[0] ?? null, targets, taskIds };
}

/** Of a page that stays although others of the marketplace are made anew. */
function reasonOf(
  page: ListingSetting['pages'][number],
  relistable: ListingSetting['pages'],
): ExclusionReason {
  return relistable.includes(page) ? 'LISTING_TASK_CANNOT_EXIST' : 'PAGE_NOT_ON_SALE_NOR_EXPIRED';
}
