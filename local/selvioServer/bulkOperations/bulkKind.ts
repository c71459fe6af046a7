import { z } from 'zod';
import type { ListingSetting, PlatformCode } from '../listings/listing.ts';
import { shownHashOf } from '../listings/listingAttentions.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { isHeldByMismatch } from '../listings/mismatches.ts';
import { pageSyncsOf } from '../listings/pageSync.ts';
import type { excludedFromWithdrawal } from '../listings/withdrawalChoice.ts';
import type { Product } from '../products/product.ts';
import { notAccepted, Refusal } from '../routeAnswer.ts';
import { isReleased, settingsInUseOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { isToldOfStock } from './bulkProgress.ts';

/** Why a product is left out, which the seller hears before anything starts. */
export const DECLINE_ERROR_NUMBERS = {
  NOTHING_TO_WITHDRAW: 'E-BULK-201',
  NO_PLATFORM_TO_SELL: 'E-BULK-202',
  NO_LISTING_SETTING_ON_PLATFORM: 'E-BULK-203',
  AUTO_RELIST_NOT_ALLOWED_ON_PLATFORM: 'E-BULK-205',
  SELLING_NOT_ALLOWED_ON_PLATFORM: 'E-BULK-206',
  PRODUCT_ON_SALE: 'E-BULK-208',
  NO_WAITING_LISTING_TASK: 'E-BULK-211',
  TRASHING_PRODUCT_ALREADY_TRASHED: 'E-BULK-261',
  TRASHING_LISTING_IN_PROGRESS: 'E-BULK-262',
  TRASHING_PRODUCT_ABSENT: 'E-BULK-263',
  TAGS_AND_MEMO_NOTHING_TO_CHANGE: 'E-BULK-264',
  TAGS_AND_MEMO_PRODUCT_TRASHED: 'E-BULK-265',
  TAGS_AND_MEMO_PRODUCT_ABSENT: 'E-BULK-266',
  STOCK_MULTIPLE_VARIATIONS: 'E-BULK-500',
  STOCK_BUNDLE_VARIATION: 'E-BULK-501',
  STOCK_WOULD_BE_NEGATIVE: 'E-BULK-502',
  STOCK_ALREADY_AS_REQUESTED: 'E-BULK-503',
  STOCK_WOULD_EXCEED_LIMIT: 'E-BULK-504',
  STOCK_PRODUCT_TRASHED: 'E-BULK-505',
  STOCK_NO_VARIATION: 'E-BULK-506',
  CATEGORY_ALREADY_SET: 'E-BULK-507',
  NO_SUGGESTED_CATEGORY: 'E-BULK-508',
  PRICE_CHANGE_PRODUCT_ABSENT: 'E-BULK-509',
  PRICE_AGREED_FOR_BUNDLE: 'E-BULK-533',
  RESTORING_PRODUCT_ABSENT: 'E-BULK-510',
  RESTORING_PRODUCT_NOT_IN_TRASH: 'E-BULK-511',
  RESTORING_SKU_CODE_IN_USE: 'E-BULK-513',
  DELETION_PRODUCT_ABSENT: 'E-BULK-514',
  DELETION_PRODUCT_NOT_IN_TRASH: 'E-BULK-515',
  DELETION_PAGE_NOT_ENDED: 'E-BULK-516',
  DELETION_TASK_REMAINING: 'E-BULK-517',
  DELETION_LINK_REQUEST_PENDING: 'E-BULK-520',
  DELETION_COMMENT_TASKS_WAITING: 'E-BULK-530',
} as const;

export type DeclineReason = keyof typeof DECLINE_ERROR_NUMBERS;

export type WorkResult = Done | Declined | LeftUndone;

export type DoneWork = {
  /** What the marketplaces still have to do. */
  readonly taskIds?: readonly number[];
  readonly leftOutSwitches?: readonly z.infer<typeof excludedFromWithdrawal>[];
  /** The product is not sold there, though the seller has asked for it. */
  readonly excludedPlatformCodes?: readonly PlatformCode[];
  /** Marketplaces that the seller has asked for, left out as long as a setting or the login is missing. */
  readonly unreadyPlatformCodes?: readonly PlatformCode[];
};

export type Done = DoneWork & {
  readonly kind: 'DONE' | 'LEFT_TO_MAIN_PC';
  readonly adoptedCategory?: { readonly categoryId: string; readonly path: readonly string[] };
};

type Declined = {
  readonly kind: 'DECLINED';
  readonly reason: DeclineReason;
  readonly leftOutSwitches?: Done['leftOutSwitches'];
};

/** Applicable, as far as a preview can tell, and not done after all. With tasks, all else is done, and lasts. */
type LeftUndone = DoneWork & {
  readonly kind: 'LEFT_UNDONE';
  readonly reason: string;
  readonly errorNumber: string;
};

export const DONE: Done = { kind: 'DONE' };

export function declined(reason: DeclineReason): Declined {
  return { kind: 'DECLINED', reason };
}

/**
 * Does the work on one product at once. One that is declined, or wholly left undone, is afterwards as it was,
 * whatever the work has done to it.
 */
export type BulkWork = (
  surroundings: ListingSurroundings,
  product: Product,
  /** How many products have been done before it. */
  doneCount: number,
) => WorkResult;

export type BulkKind = {
  readonly absentReason?: DeclineReason;
  /** Throws where they are not the parameters of this kind. */
  readonly workOf: (parameters: unknown) => BulkWork;
};

export function bulkKind<Shape extends z.ZodRawShape>(
  shape: Shape,
  workOf: (parameters: z.infer<z.ZodObject<Shape>>) => BulkWork,
  absentReason?: DeclineReason,
): BulkKind {
  const record = z.strictObject(shape);
  return {
    ...(absentReason && { absentReason }),
    workOf: (parameters) => {
      const read = record.safeParse(parameters);
      if (read.success) return workOf(read.data as z.infer<z.ZodObject<Shape>>); // it was just read so
      throw notAccepted(400, 'E-SERVER-400', {
        malformed_parameters: ['operation_parameters'],
        detail: z.prettifyError(read.error),
      });
    },
  };
}

const refusalBody = z.object({ refusal_reason: z.string(), error_number: z.string() });

/** Does what can also be done to a single product, which says no by throwing. */
export function doneUnlessRefused(
  reasons: Readonly<Record<string, DeclineReason>>,
  work: () => void,
): WorkResult {
  try {
    work();
    return DONE;
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure;
    const { error_number, refusal_reason } = refusalBody.parse(failure.answer.body);
    const reason = reasons[refusal_reason];
    return reason
      ? declined(reason)
      : { kind: 'LEFT_UNDONE', reason: refusal_reason, errorNumber: error_number };
  }
}

/** The pages that have yet to be told how much there is to sell, or to end. */
export function pageIdsToTellStockOf(seller: SellerState, changed: Product): readonly number[] {
  return pageSyncsOf(settled(changed), sellerSettingsOf(seller))
    .filter((sync) => isToldOfStock(sync) && !isReleased(seller, sync))
    .map(({ page }) => page.listingPageId);
}

/**
 * The pages that don't say yet what has changed, also where it has to wait for the seller. What becomes of the
 * others later comes from another change.
 */
export function pageIdsBehindOf(
  seller: SellerState,
  changed: Product,
  /** Where only one has changed. */
  changedSetting: Pick<ListingSetting, 'listingSettingId'> | null = null,
): readonly number[] {
  const product = settled(changed);
  const settings = sellerSettingsOf(seller);
  return settingsInUseOf(seller, product)
    .filter(
      ({ listingSettingId }) =>
        changedSetting === null || listingSettingId === changedSetting.listingSettingId,
    )
    .flatMap((setting) =>
      setting.pages.filter(
        (page) =>
          page.state !== 'ENDED' &&
          // What was last sent may be what is wanted again, and the page still show somebody else's price.
          (page.lastSent?.contentHash !== shownHashOf(product, setting, page, settings) ||
            isHeldByMismatch(product, setting, page, settings)),
      ),
    )
    .map(({ listingPageId }) => listingPageId);
}

/**
 * Whoever takes a change back before a page was told of it leaves nothing to tell. Without this note, the earlier
 * change would wait for the page again as soon as a later one, or a sale, does.
 */
export function notePagesInStep(
  { now, seller }: { readonly now: Date; readonly seller: SellerState },
  product: Product,
): void {
  const behindIds = pageIdsBehindOf(seller, product);
  const idsToTellStock = pageIdsToTellStockOf(seller, product);
  for (const page of settingsInUseOf(seller, product).flatMap(({ pages }) => pages)) {
    if (page.state === 'ENDED' || behindIds.includes(page.listingPageId)) continue;
    page.contentTakenAt = now.toISOString();
    if (!idsToTellStock.includes(page.listingPageId)) page.toldAt = page.contentTakenAt;
  }
}
