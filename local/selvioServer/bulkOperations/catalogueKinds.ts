import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { variationsInUse } from '../products/product.ts';
import { deleteProduct, restoreProduct, trashProduct } from '../products/productTrash.ts';
import { changeStock } from '../stock/changeStock.ts';
import { changeWhatIsSold } from '../stock/changeWhatIsSold.ts';
import {
  type BulkKind,
  bulkKind,
  DONE,
  declined,
  doneUnlessRefused,
  pageIdsToTellStockOf,
} from './bulkKind.ts';
import { settingOrReason } from './listingKinds.ts';

const MAX_STOCK = 2_147_483_647;

const adjustment = z
  .strictObject({ kind: z.enum(['PERCENT', 'YEN']), adjustment_value: z.string() })
  .nullable();

/** What changes in the seller's own catalogue. */
export const CATALOGUE_KINDS = {
  /** Which prices come out is decided where the item is done. */
  SET_PRICE: bulkKind(
    {
      base_price_change: z.strictObject({
        kind: z.enum(['UNCHANGED', 'SET_TO', 'ADJUST']),
        amount: z.int().min(1).nullable(),
        adjustment,
      }),
      platform_price_changes: z.partialRecord(
        platformCode,
        z.strictObject({
          kind: z.enum([
            'KEEP_CURRENT_DIFFERENCE',
            'ADJUST_FROM_BASE',
            'ADJUST_FROM_CURRENT',
            'KEEP_CURRENT_PRICE',
            'CLEAR',
          ]),
          adjustment,
        }),
      ),
      /** Of an operation that is sent again. */
      price_rounding_unit_yen: z.union([z.literal(1), z.literal(10), z.literal(100)]).optional(),
    },
    ({ base_price_change, platform_price_changes }) => {
      const codes = platformCode.options.filter((code) => platform_price_changes[code]);
      return ({ seller }, product) => {
        if (product.bundleComponents) return declined('PRICE_AGREED_FOR_BUNDLE');
        if (
          base_price_change.kind === 'UNCHANGED' &&
          codes.every((code) => typeof settingOrReason(seller, product, code) === 'string')
        ) {
          return declined('NO_LISTING_SETTING_ON_PLATFORM');
        }
        return { kind: 'LEFT_TO_MAIN_PC' };
      };
    },
    'PRICE_CHANGE_PRODUCT_ABSENT',
  ),

  SET_STOCK: bulkKind(
    {
      stock_change_method: z.enum(['SET_TO', 'INCREASE_BY', 'DECREASE_BY']),
      stock_quantity: z.int().min(0),
      page_ending_confirmed: z.literal(true),
    },
    ({ stock_change_method, stock_quantity }) =>
      (surroundings, product) => {
        if (product.isTrashed) return declined('STOCK_PRODUCT_TRASHED');
        if (product.bundleComponents) return declined('STOCK_BUNDLE_VARIATION');
        const [variation, second] = variationsInUse(product);
        if (!variation) return declined('STOCK_NO_VARIATION');
        if (second) return declined('STOCK_MULTIPLE_VARIATIONS');
        const { stock, variationId } = variation;
        const newStock = {
          SET_TO: stock_quantity,
          INCREASE_BY: stock + stock_quantity,
          DECREASE_BY: stock - stock_quantity,
        }[stock_change_method];
        if (newStock < 0) return declined('STOCK_WOULD_BE_NEGATIVE');
        if (newStock > MAX_STOCK) return declined('STOCK_WOULD_EXCEED_LIMIT');
        if (newStock === stock) return declined('STOCK_ALREADY_AS_REQUESTED');
        const confirmation = { errorNumber: 'E-PRODUCT-605', isConfirmed: true };
        changeWhatIsSold(surroundings, product, confirmation, () =>
          changeStock(product, variationId, newStock),
        );
        variation.stockChangedAt = surroundings.now.toISOString();
        const taskIds = pageIdsToTellStockOf(surroundings.seller, product);
        return { kind: 'DONE', taskIds };
      },
    'STOCK_NO_VARIATION',
  ),

  SET_TAGS_AND_MEMO: bulkKind(
    {
      tag_names_to_add: z.array(z.string().trim().min(1)),
      tag_names_to_remove: z.array(z.string()),
      memo_change_method: z.enum(['APPEND', 'REPLACE']).nullable(),
      memo_text: z.string().nullable(),
    },
    (change) => (_surroundings, product) => {
      if (product.isTrashed) return declined('TAGS_AND_MEMO_PRODUCT_TRASHED');
      const tagNames = [...new Set([...product.tagNames, ...change.tag_names_to_add])].filter(
        (name) => !change.tag_names_to_remove.includes(name),
      );
      const text = change.memo_text ?? '';
      const isAppended = change.memo_change_method === 'APPEND' && product.memo !== '';
      const changedMemo = isAppended ? `${product.memo}\n${text}` : text;
      const memo = change.memo_change_method === null ? product.memo : changedMemo;
      if (memo === product.memo && tagNames.join('\n') === product.tagNames.join('\n')) {
        return declined('TAGS_AND_MEMO_NOTHING_TO_CHANGE');
      }
      product.memo = memo;
      product.tagNames = tagNames;
      return DONE;
    },
    'TAGS_AND_MEMO_PRODUCT_ABSENT',
  ),

  TRASH: bulkKind(
    { page_ending_confirmed: z.literal(true) },
    () => (surroundings, product) => {
      const result = doneUnlessRefused(
        {
          PRODUCT_ALREADY_TRASHED: 'TRASHING_PRODUCT_ALREADY_TRASHED',
          LISTING_IN_PROGRESS: 'TRASHING_LISTING_IN_PROGRESS',
          LINK_REQUEST_PENDING: 'TRASHING_LISTING_IN_PROGRESS',
        },
        () => trashProduct(surroundings, product, true),
      );
      return result.kind === 'DONE'
        ? { ...result, taskIds: pageIdsToTellStockOf(surroundings.seller, product) }
        : result;
    },
    'TRASHING_PRODUCT_ABSENT',
  ),

  RESTORE_FROM_TRASH: bulkKind(
    {},
    () =>
      ({ seller }, product) =>
        doneUnlessRefused(
          {
            PRODUCT_NOT_IN_TRASH: 'RESTORING_PRODUCT_NOT_IN_TRASH',
            SKU_CODE_IN_USE: 'RESTORING_SKU_CODE_IN_USE',
          },
          () => restoreProduct(seller, product),
        ),
    'RESTORING_PRODUCT_ABSENT',
  ),

  DELETE_FROM_TRASH: bulkKind(
    { deletion_confirmed: z.literal(true) },
    () =>
      ({ seller }, product) =>
        doneUnlessRefused(
          {
            PRODUCT_NOT_IN_TRASH: 'DELETION_PRODUCT_NOT_IN_TRASH',
            PAGE_NOT_ENDED: 'DELETION_PAGE_NOT_ENDED',
            TASK_REMAINING: 'DELETION_TASK_REMAINING',
            LINK_REQUEST_PENDING: 'DELETION_LINK_REQUEST_PENDING',
            WAITING_COMMENT_TASK_COUNT_CHANGED: 'DELETION_COMMENT_TASKS_WAITING',
          },
          () => deleteProduct(seller, product, 0),
        ),
    'DELETION_PRODUCT_ABSENT',
  ),
} as const satisfies Record<string, BulkKind>;
