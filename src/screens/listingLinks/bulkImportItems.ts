import { knownDeclinedReasonTextOf } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import { BulkOperationItemState } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import { serverMistakeGuideOf } from '#screens/catalogue/guides/customerGuide.ts';
import { withoutInquiryLine } from '#screens/catalogue/guides/inquiryLine.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  BulkImportDeclineReason,
  type BulkImportItems,
  type BulkImportStarted,
} from '#screens/server/imports/importRecords.ts';

type BulkImportDescription = {
  readonly headline: string;
  /** What hasn't been imported, or not yet. */
  readonly itemViews: readonly {
    readonly bulkOperationItemId: number;
    readonly targetName: string;
    readonly stateLabel: string;
    readonly notice: CustomerNotice | null;
  }[];
};

export const IMPORT_ALREADY_STARTED_TEXT = 'この取り込みは、前に押したときに始まっています。';

export function noticeOfDeclinedImportItem({
  declineReason,
  errorNumber,
}: BulkImportStarted['declinedItems'][number]): CustomerNotice {
  return { text: declineTextOf(declineReason), errorNumber };
}

/** The server takes an import that waits for the seller's answer for finished. */
export function isBulkImportGoingOn({
  importItems,
  isFinished,
  wasAborted,
}: BulkImportItems): boolean {
  return !isFinished || (!wasAborted && !importItems.every(hasEnded));
}

export function describeBulkImportItems(bulkImport: BulkImportItems): BulkImportDescription {
  return {
    headline: headlineOf(bulkImport),
    itemViews: bulkImport.importItems
      .filter(({ state }) => state !== BulkOperationItemState.SUCCEEDED)
      .map((item) => ({
        bulkOperationItemId: item.bulkOperationItemId,
        targetName: item.targetName,
        stateLabel: STATE_LABELS[item.state],
        notice: noticeOfItem(item),
      })),
  };
}

function headlineOf(bulkImport: BulkImportItems): string {
  const { importItems, wasAborted } = bulkImport;
  const total = importItems.length;
  if (isBulkImportGoingOn(bulkImport)) {
    return `取り込み中です（${importItems.filter(hasEnded).length} / ${total} 件）`;
  }
  const succeededCount = importItems.filter(
    ({ state }) => state === BulkOperationItemState.SUCCEEDED,
  ).length;
  const restCount = total - succeededCount;
  const rest = restCount > 0 ? `・${restCount} 件は取り込めませんでした` : '';
  const end = wasAborted ? '取り込みを中止しました' : '取り込みが終わりました';
  return `${end}（${succeededCount} 件を取り込みました${rest}）`;
}

function noticeOfItem({
  errorNumber,
  worstOutcome,
  worstOutcomeReason,
}: BulkImportItems['importItems'][number]): CustomerNotice | null {
  if (errorNumber === null) return null;
  if (worstOutcome !== BulkOperationItemState.DECLINED) {
    const text =
      serverMistakeGuideOf({ errorNumber }) ??
      'この出品を取り込めませんでした。出品が残っていれば、再度取り込んでください。';
    return { text: withoutInquiryLine({ errorNumber, text }), errorNumber };
  }
  return { text: declineTextOf(worstOutcomeReason ?? ''), errorNumber };
}

const hasEnded = ({ state }: Pick<BulkImportItems['importItems'][number], 'state'>): boolean =>
  !UNFINISHED_STATES.has(state);

const UNFINISHED_STATES: ReadonlySet<BulkOperationItemState> = new Set([
  BulkOperationItemState.PENDING,
  BulkOperationItemState.AWAITING_RESULT,
  BulkOperationItemState.WARNING_HELD,
  BulkOperationItemState.UNCERTAIN,
]);

const STATE_LABELS: Readonly<Record<BulkOperationItemState, string>> = {
  [BulkOperationItemState.PENDING]: '取り込み待ち',
  [BulkOperationItemState.AWAITING_RESULT]: '取り込み中',
  [BulkOperationItemState.SUCCEEDED]: '取り込みました',
  [BulkOperationItemState.FAILED]: '取り込めませんでした',
  [BulkOperationItemState.SUPERSEDED]: 'ほかの操作に置き換わりました',
  [BulkOperationItemState.DECLINED]: '取り込みませんでした',
  [BulkOperationItemState.ABORTED]: '中止しました',
  [BulkOperationItemState.WARNING_HELD]: '確認を待っています',
  [BulkOperationItemState.UNCERTAIN]: '結果を確かめています',
  [BulkOperationItemState.DISMISSED]: '見送りました',
};

function declineTextOf(reason: string): string {
  return (
    TEXT_OF_LISTING_BY_REASON.get(reason) ??
    knownDeclinedReasonTextOf(reason) ??
    'この出品は取り込みませんでした。'
  );
}

/** Other screens tell these reasons of a product, not of a listing. */
const TEXT_OF_LISTING_BY_REASON: ReadonlyMap<string, string> = new Map([
  [BulkImportDeclineReason.PLATFORM_UNAVAILABLE, 'このフリマは、いま出品を受け付けていません。'],
  [BulkImportDeclineReason.PLATFORM_NOT_SELECTED, '利用するフリマに選んでいないフリマの出品です。'],
  [BulkImportDeclineReason.ACCOUNT_RELEASED, 'アカウントを解除したフリマの出品です。'],
]);
