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

/** An item in one of these states tells why, and leads to its product. */
export const STATES_WITH_REASON: readonly string[] = [
  BulkOperationItemState.FAILED,
  BulkOperationItemState.DECLINED,
  BulkOperationItemState.DISMISSED,
];

type OtherItemState = (typeof OTHER_STATES_IN_SUMMARY_ORDER)[number];

export function itemStateSummaryOf(
  itemCountByState: Readonly<Record<BulkOperationItemState, number>>,
  operationKind: BulkOperationKind | null,
): string {
  const { FAILED: failedCount, SUCCEEDED: succeededCount } = itemCountByState;
  const otherStates = OTHER_STATES_IN_SUMMARY_ORDER.filter((state) => itemCountByState[state] > 0);
  if (failedCount === 0 && otherStates.length === 0) return `${succeededCount} 件すべてできました`;
  return [
    `${succeededCount} 件できました`,
    ...(failedCount > 0 ? [`${failedCount} 件できませんでした`] : []),
    ...otherStates.map((state) => {
      const text = isAwaitingImportAnswer(operationKind, state)
        ? `件は${AWAITING_IMPORT_ANSWER_TEXT}`
        : TEXT_BY_OTHER_STATE[state];
      return `${itemCountByState[state]} ${text}`;
    }),
  ].join('・');
}

/** For an import, `WARNING_HELD` means that Selvio itself asks, on the import screen. */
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
