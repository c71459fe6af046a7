import { BandOperationMark } from '../bands/operationBandPolicy.ts';
import { ScreenOperation } from '../operations/screenOperation.ts';
import type { ProductListTab } from '../productList/productListConditions.ts';

/** What the seller can do with many products of the list. */
export enum BulkOperationChoice {
  START_LISTING = 'START_LISTING',
  WITHDRAW = 'WITHDRAW',
  COPY_LISTING = 'COPY_LISTING',
  RELIST = 'RELIST',
  SEND_COMMENT = 'SEND_COMMENT',
  RESCHEDULE = 'RESCHEDULE',
  SET_PRICE = 'SET_PRICE',
  SET_STOCK = 'SET_STOCK',
  SET_CATEGORY = 'SET_CATEGORY',
  SET_SHIPPING = 'SET_SHIPPING',
  SET_SHIPPING_METHOD = 'SET_SHIPPING_METHOD',
  SET_AUTO_RELIST = 'SET_AUTO_RELIST',
  ADOPT_SUGGESTED_CATEGORY = 'ADOPT_SUGGESTED_CATEGORY',
  SET_TAGS_AND_MEMO = 'SET_TAGS_AND_MEMO',
  TRASH = 'TRASH',
  RESTORE_FROM_TRASH = 'RESTORE_FROM_TRASH',
  DELETE_FROM_TRASH = 'DELETE_FROM_TRASH',
}

type ChoiceWithOwnWindow = BulkOperationChoice.RELIST | BulkOperationChoice.SEND_COMMENT;

type OperationsOfWindow = { readonly opening: ScreenOperation; readonly starting: ScreenOperation };

const COMMON_CHOICES = [
  BulkOperationChoice.SET_PRICE,
  BulkOperationChoice.SET_STOCK,
  BulkOperationChoice.SET_CATEGORY,
  BulkOperationChoice.SET_SHIPPING,
  BulkOperationChoice.SET_SHIPPING_METHOD,
  BulkOperationChoice.SET_AUTO_RELIST,
  BulkOperationChoice.ADOPT_SUGGESTED_CATEGORY,
  BulkOperationChoice.SET_TAGS_AND_MEMO,
  BulkOperationChoice.TRASH,
];

const CHOICES_BY_TAB: Readonly<Record<ProductListTab, readonly BulkOperationChoice[]>> = {
  ALL: [BulkOperationChoice.START_LISTING, BulkOperationChoice.WITHDRAW, ...COMMON_CHOICES],
  UNLISTED: [BulkOperationChoice.START_LISTING, BulkOperationChoice.RESCHEDULE, ...COMMON_CHOICES],
  RESERVED: [BulkOperationChoice.START_LISTING, BulkOperationChoice.RESCHEDULE, ...COMMON_CHOICES],
  ON_SALE: [
    BulkOperationChoice.WITHDRAW,
    BulkOperationChoice.RELIST,
    BulkOperationChoice.SEND_COMMENT,
    ...COMMON_CHOICES,
  ],
  OUT_OF_STOCK: [BulkOperationChoice.COPY_LISTING, ...COMMON_CHOICES],
  TRASH: [BulkOperationChoice.RESTORE_FROM_TRASH, BulkOperationChoice.DELETE_FROM_TRASH],
};

const MARK_BY_CHOICE: Readonly<Partial<Record<BulkOperationChoice, BandOperationMark>>> = {
  START_LISTING: BandOperationMark.LISTING,
  WITHDRAW: BandOperationMark.WITHDRAWAL,
  SET_PRICE: BandOperationMark.PRICE,
  RESCHEDULE: BandOperationMark.SCHEDULE,
  RELIST: BandOperationMark.RELISTING,
  SEND_COMMENT: BandOperationMark.COMMENT,
  COPY_LISTING: BandOperationMark.COPY,
  SET_STOCK: BandOperationMark.STOCK,
  RESTORE_FROM_TRASH: BandOperationMark.RESTORATION,
  DELETE_FROM_TRASH: BandOperationMark.DELETION,
};

/** In the order of the selection band. */
export function bulkOperationChoicesOf(tab: ProductListTab): readonly BulkOperationChoice[] {
  return CHOICES_BY_TAB[tab];
}

export function isBulkOperationChoosable(selectedCount: number): boolean {
  return selectedCount > 0;
}

export function isDangerousBulkOperation(choice: BulkOperationChoice): boolean {
  return [
    BulkOperationChoice.WITHDRAW,
    BulkOperationChoice.TRASH,
    BulkOperationChoice.DELETE_FROM_TRASH,
  ].includes(choice);
}

export function bandOperationMarkOf(choice: BulkOperationChoice): BandOperationMark | null {
  return MARK_BY_CHOICE[choice] ?? null;
}

export const BULK_OPERATION_SCREEN_OPERATIONS: Readonly<
  Record<Exclude<BulkOperationChoice, ChoiceWithOwnWindow>, OperationsOfWindow>
> = {
  START_LISTING: {
    opening: ScreenOperation.OPEN_BULK_START_LISTING,
    starting: ScreenOperation.START_BULK_START_LISTING,
  },
  WITHDRAW: {
    opening: ScreenOperation.OPEN_BULK_WITHDRAW,
    starting: ScreenOperation.START_BULK_WITHDRAW,
  },
  COPY_LISTING: {
    opening: ScreenOperation.OPEN_BULK_COPY_LISTING,
    starting: ScreenOperation.START_BULK_COPY_LISTING,
  },
  RESCHEDULE: {
    opening: ScreenOperation.OPEN_BULK_RESCHEDULE,
    starting: ScreenOperation.START_BULK_RESCHEDULE,
  },
  SET_PRICE: {
    opening: ScreenOperation.OPEN_BULK_SET_PRICE,
    starting: ScreenOperation.START_BULK_SET_PRICE,
  },
  SET_STOCK: {
    opening: ScreenOperation.OPEN_BULK_SET_STOCK,
    starting: ScreenOperation.START_BULK_SET_STOCK,
  },
  SET_CATEGORY: {
    opening: ScreenOperation.OPEN_BULK_SET_CATEGORY,
    starting: ScreenOperation.START_BULK_SET_CATEGORY,
  },
  SET_SHIPPING: {
    opening: ScreenOperation.OPEN_BULK_SET_SHIPPING,
    starting: ScreenOperation.START_BULK_SET_SHIPPING,
  },
  SET_SHIPPING_METHOD: {
    opening: ScreenOperation.OPEN_BULK_SET_SHIPPING_METHOD,
    starting: ScreenOperation.START_BULK_SET_SHIPPING_METHOD,
  },
  SET_AUTO_RELIST: {
    opening: ScreenOperation.OPEN_BULK_SET_AUTO_RELIST,
    starting: ScreenOperation.START_BULK_SET_AUTO_RELIST,
  },
  ADOPT_SUGGESTED_CATEGORY: {
    opening: ScreenOperation.OPEN_BULK_ADOPT_SUGGESTED_CATEGORY,
    starting: ScreenOperation.START_BULK_ADOPT_SUGGESTED_CATEGORY,
  },
  SET_TAGS_AND_MEMO: {
    opening: ScreenOperation.OPEN_BULK_SET_TAGS_AND_MEMO,
    starting: ScreenOperation.START_BULK_SET_TAGS_AND_MEMO,
  },
  TRASH: {
    opening: ScreenOperation.OPEN_BULK_TRASH,
    starting: ScreenOperation.START_BULK_TRASH,
  },
  RESTORE_FROM_TRASH: {
    opening: ScreenOperation.OPEN_BULK_RESTORE_FROM_TRASH,
    starting: ScreenOperation.START_BULK_RESTORE_FROM_TRASH,
  },
  DELETE_FROM_TRASH: {
    opening: ScreenOperation.OPEN_BULK_DELETE_FROM_TRASH,
    starting: ScreenOperation.START_BULK_DELETE_FROM_TRASH,
  },
};
