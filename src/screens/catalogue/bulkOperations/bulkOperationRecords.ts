import * as z from 'zod/mini';
import type {
  AdjustingKind,
  BasePriceChangeKind,
  PlatformPriceChangeKind,
} from '#shared/priceChange/bulkPriceChangeParameters.ts';
import type { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import type { AutoRelistChoice } from '../product/autoRelist.ts';
import { productNameOnScreen } from '../product/productName.ts';
import {
  type BulkTargetSelectionKind,
  CommentSendingDeclineReason,
  type StartableBulkOperationKind,
} from '../productList/productListEnums.ts';
import type { ProductListQuery } from '../productList/productListQuery.ts';

/** One change to many products, as the server previews and starts it. */
export type BulkOperationTargets = TargetProducts & {
  readonly operationParameters: BulkOperationParameters;
};

export type RelistingTargets = TargetProducts & { readonly platformCodes: readonly string[] };

export type CommentSendingTargets = TargetProducts & {
  /** As typed. */
  readonly commentBody: string;
};

export type TargetProducts = {
  readonly productListQuery: ProductListQuery;
  readonly targetProducts:
    | { readonly kind: BulkTargetSelectionKind.ALL_MATCHING }
    | {
        readonly kind: BulkTargetSelectionKind.SELECTED;
        readonly productIds: readonly number[];
      };
};

/** What every preview of a change to many products tells, and every start once more. */
export type ProductsPlan = {
  readonly items: readonly {
    readonly productId: number;
    readonly targetName: string;
    /** Null when the change applies. */
    readonly declinedReason: string | null;
    readonly errorNumber: string | null;
    readonly relistTargets?: readonly {
      readonly listingPageId: number;
      readonly isRelisted: boolean;
    }[];
  }[];
  readonly productsWaitingInOtherBulkOperation: readonly NamedProduct[];
  /** Listings that a withdrawal leaves out. */
  readonly leftOutListingSwitches?: readonly { readonly listingSwitchId: number }[];
  readonly applicableItemCount: number;
};

/** What every start of a change to many products tells. */
export const STARTED_BULK_OPERATION = {
  bulkOperationId: z.int(),
  /** An earlier request with the same id has started it. */
  isAlreadyStarted: z.boolean(),
};
export const startedBulkOperation = record(STARTED_BULK_OPERATION);
export type StartedBulkOperation = RecordOf<typeof startedBulkOperation>;

/** A product that a plan doesn't change. */
const namedProduct = record({ productId: z.int(), productName: productNameOnScreen });
export type NamedProduct = RecordOf<typeof namedProduct>;

/** What the server's plan for many products tells, whatever is to change. */
export const PLAN = {
  /** Another bulk operation has yet to deal with them. */
  productsWaitingInOtherBulkOperation: listOf(namedProduct),
  /** Products that the operation would change. */
  applicableItemCount: z.int(),
};

/** One product of a plan. Reason and error number are null when the operation applies to it. */
export const planItemShapeOf = <Reason extends string>(
  declinedReasons: Readonly<Record<string, Reason>>,
) => ({
  productId: z.int(),
  targetName: productNameOnScreen,
  declinedReason: z.nullable(z.enum(declinedReasons)),
  errorNumber: z.nullable(z.string()),
});

export type BulkOperationParameters =
  | {
      readonly kind: StartableBulkOperationKind.WITHDRAW;
      readonly withdrawalTargets: {
        readonly platformCodes: readonly string[];
        readonly listingSwitchIds: readonly number[];
      };
    }
  | {
      readonly kind: StartableBulkOperationKind.START_LISTING;
      readonly platformCodes: readonly string[];
      /** Null to list at once. */
      readonly schedule: BulkListingSchedule | null;
    }
  | {
      readonly kind: StartableBulkOperationKind.RESCHEDULE;
      readonly platformCodes: readonly string[];
      readonly scheduledAt: Date;
    }
  | {
      readonly kind: StartableBulkOperationKind.SET_PRICE;
      readonly basePriceChange: BasePriceChange;
      /** By platform code. A marketplace without an entry keeps its current difference. */
      readonly platformPriceChanges: Readonly<Record<string, PlatformPriceChange>>;
    }
  | {
      readonly kind: StartableBulkOperationKind.SET_STOCK;
      readonly stockChange: StockChange;
      readonly pageEndingConfirmed: true;
    }
  | {
      readonly kind: StartableBulkOperationKind.SET_CATEGORY;
      readonly platformCode: string;
      readonly categoryId: string;
    }
  | {
      readonly kind: StartableBulkOperationKind.SET_SHIPPING;
      readonly shippingSettings: ShippingSettings;
    }
  | {
      readonly kind: StartableBulkOperationKind.SET_SHIPPING_METHOD;
      readonly platformCode: string;
      readonly shippingMethod: ShippingMethodChange;
    }
  | {
      readonly kind: StartableBulkOperationKind.SET_AUTO_RELIST;
      readonly platformCode: string;
      readonly autoRelistChoice: Exclude<AutoRelistChoice, AutoRelistChoice.INHERIT>;
    }
  | {
      readonly kind: StartableBulkOperationKind.ADOPT_SUGGESTED_CATEGORY;
      readonly platformCode: string;
    }
  | {
      readonly kind: StartableBulkOperationKind.SET_TAGS_AND_MEMO;
      readonly tagNamesToAdd: readonly string[];
      readonly tagNamesToRemove: readonly string[];
      readonly memoChange: MemoChange | null;
    }
  | { readonly kind: StartableBulkOperationKind.TRASH; readonly pageEndingConfirmed: true }
  | {
      readonly kind: StartableBulkOperationKind.DELETE_FROM_TRASH;
      readonly deletionConfirmed: true;
    }
  | {
      readonly kind:
        | StartableBulkOperationKind.COPY_LISTING
        | StartableBulkOperationKind.RESTORE_FROM_TRASH;
    };

export type BulkListingSchedule = {
  readonly firstScheduledAt: Date;
  /** Null to list all products at the first time. */
  readonly spreading: {
    readonly productsPerScheduledTime: number;
    readonly schedulingIntervalMinutes: number;
  } | null;
};

/** In yen. */
export type BasePriceChange =
  | {
      readonly kind: BasePriceChangeKind.UNCHANGED;
      readonly amount: null;
      readonly adjustment: null;
    }
  | {
      readonly kind: BasePriceChangeKind.SET_TO;
      readonly amount: number;
      readonly adjustment: null;
    }
  | {
      readonly kind: BasePriceChangeKind.ADJUST;
      readonly amount: null;
      readonly adjustment: EnteredPriceAdjustment;
    };

export type PlatformPriceChange =
  | { readonly kind: AdjustingKind; readonly adjustment: EnteredPriceAdjustment }
  | {
      readonly kind: Exclude<PlatformPriceChangeKind, AdjustingKind>;
      readonly adjustment: null;
    };

type EnteredPriceAdjustment = {
  readonly kind: PriceAdjustmentKind;
  /** A decimal text: no digit may get lost on the way. */
  readonly adjustmentValue: string;
};

export enum StockChangeMethod {
  SET_TO = 'SET_TO',
  INCREASE_BY = 'INCREASE_BY',
  DECREASE_BY = 'DECREASE_BY',
}

export type StockChange = { readonly method: StockChangeMethod; readonly quantity: number };

export enum MemoChangeMethod {
  APPEND = 'APPEND',
  REPLACE = 'REPLACE',
}

export type MemoChange = { readonly method: MemoChangeMethod; readonly text: string };

/** In the server's words. */
export enum ShippingMethodChoice {
  SPECIFIED_METHOD = 'VALUE',
  /** Back to the default. */
  INHERIT = 'INHERIT',
}

export type ShippingMethodChange =
  | { readonly choice: ShippingMethodChoice.SPECIFIED_METHOD; readonly method: string }
  | { readonly choice: ShippingMethodChoice.INHERIT };

/** What is absent is not changed. */
export type ShippingSettings = {
  readonly shippingPayer?: string;
  readonly shippingDuration?: string;
  readonly shippingOriginPrefecture?: string;
};

export const commentSendingPlan = record({
  ...PLAN,
  items: listOf(record(planItemShapeOf(CommentSendingDeclineReason))),
  exceededCommentLimits: listOf(
    record({ platformCode: z.string(), maxCommentLength: z.int(), commentBodyLength: z.int() }),
  ),
  /** Listings that get the comment. */
  targetPageCount: z.int(),
  targetPlatformCodes: listOf(z.string()),
});

export type CommentSendingPlan = RecordOf<typeof commentSendingPlan>;
