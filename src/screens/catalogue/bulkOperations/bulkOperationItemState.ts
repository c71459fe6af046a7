import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';

export enum BulkOperationItemState {
  PENDING = 'PENDING',
  AWAITING_RESULT = 'AWAITING_RESULT',
  SUCCEEDED = 'SUCCEEDED',
  FAILED = 'FAILED',
  /** Another operation took its place. */
  SUPERSEDED = 'SUPERSEDED',
  DECLINED = 'DECLINED',
  ABORTED = 'ABORTED',
  WARNING_HELD = 'WARNING_HELD',
  UNCERTAIN = 'UNCERTAIN',
  /** The seller chose to do nothing about it. */
  DISMISSED = 'DISMISSED',
}

/** In the order of the summary, after what was done and what was not. */
const OTHER_STATES_IN_SUMMARY_ORDER = [
  BulkOperationItemState.DECLINED,
  BulkOperationItemState.DISMISSED,
  BulkOperationItemState.UNCERTAIN,
  BulkOperationItemState.WARNING_HELD,
  BulkOperationItemState.ABORTED,
  BulkOperationItemState.SUPERSEDED,
  BulkOperationItemState.AWAITING_RESULT,
  BulkOperationItemState.PENDING,
] as const;

/** The product of such an item can be opened, too. */
export const STATES_WITH_REASON: readonly string[] = [
  BulkOperationItemState.FAILED,
  BulkOperationItemState.DECLINED,
  BulkOperationItemState.DISMISSED,
];

type OtherItemState = (typeof OTHER_STATES_IN_SUMMARY_ORDER)[number];

type ItemCounts = {
  readonly itemCountByState: Readonly<Record<BulkOperationItemState, number>>;
  readonly declinedReasonCounts: readonly {
    readonly reason: string;
    readonly itemCount: number;
  }[];
};

export function itemStateSummaryOf(
  itemCounts: ItemCounts,
  operationKind: BulkOperationKind | null,
): string {
  const leftOnSaleCount = leftOnSaleCountOf(itemCounts, operationKind);
  const countByState = {
    ...itemCounts.itemCountByState,
    DECLINED: itemCounts.itemCountByState.DECLINED - leftOnSaleCount,
  };
  const { FAILED: failedCount, SUCCEEDED: succeededCount } = countByState;
  // The seller has ordered listings there, and several may become one product.
  const counted = operationKind === BulkOperationKind.IMPORT ? '商品 ' : '';
  const otherStates = OTHER_STATES_IN_SUMMARY_ORDER.filter((state) => countByState[state] > 0);
  if (failedCount + leftOnSaleCount === 0 && otherStates.length === 0) {
    return `${counted}${succeededCount} 件すべてできました`;
  }
  return [
    // "0" would deny what was withdrawn.
    ...(succeededCount > 0 || leftOnSaleCount === 0
      ? [`${counted}${succeededCount} 件できました`]
      : []),
    ...(leftOnSaleCount > 0 ? [`${leftOnSaleCount} ${LEFT_ON_SALE_TEXT}`] : []),
    ...(failedCount > 0 ? [`${failedCount} 件できませんでした`] : []),
    ...otherStates.map((state) => {
      const text = isAwaitingImportAnswer(operationKind, state)
        ? `件は${AWAITING_IMPORT_ANSWER_TEXT}`
        : TEXT_BY_OTHER_STATE[state];
      return `${countByState[state]} ${text}`;
    }),
  ].join('・');
}

/** Products of which a withdrawal has left a listing on sale. It has withdrawn their others. */
function leftOnSaleCountOf(
  { declinedReasonCounts }: Pick<ItemCounts, 'declinedReasonCounts'>,
  operationKind: BulkOperationKind | null,
): number {
  return declinedReasonCounts
    .filter(({ reason }) => isLeftOnSale(operationKind, reason))
    .reduce((sum, { itemCount }) => sum + itemCount, 0);
}

export function isLeftOnSale(
  operationKind: BulkOperationKind | null,
  reason: string | null,
): boolean {
  return (
    operationKind === BulkOperationKind.WITHDRAW &&
    (reason === 'PRODUCT_DELETION_NOT_CONFIRMED' || reason === 'LISTING_IN_PROGRESS')
  );
}

const LEFT_ON_SALE_TEXT = '件は出品が残っています';

/** No warning holds an import: Selvio itself asks, on the import screen. */
export function isAwaitingImportAnswer(
  operationKind: BulkOperationKind | null,
  state: string,
): boolean {
  return (
    operationKind === BulkOperationKind.IMPORT && state === BulkOperationItemState.WARNING_HELD
  );
}

export const AWAITING_IMPORT_ANSWER_TEXT = '確認を待っています';

const TEXT_BY_OTHER_STATE: Readonly<Record<OtherItemState, string>> = {
  DECLINED: '件は見送りました',
  DISMISSED: '件は対応しないことにしました',
  UNCERTAIN: '件は結果を確かめています',
  WARNING_HELD: '件は警告で保留しています',
  ABORTED: '件は中止しました',
  SUPERSEDED: '件は別の操作に置き換わりました',
  AWAITING_RESULT: '件は結果を待っています',
  PENDING: '件は待っています',
};
