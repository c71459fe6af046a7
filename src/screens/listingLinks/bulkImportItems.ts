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
  return { text: DECLINE_TEXTS[declineReason], errorNumber };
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

/** Null for a reason of another kind. */
export function declineTextOfStartReason(reason: string | null): string | null {
  const known = Object.values(BulkImportDeclineReason).find((one) => one === reason);
  return known ? DECLINE_TEXTS[known] : null;
}

/** Counts products: several listings of one thing are one. */
function headlineOf(bulkImport: BulkImportItems): string {
  const { importItems, wasAborted } = bulkImport;
  const total = importItems.length;
  if (isBulkImportGoingOn(bulkImport)) {
    return `取り込み中です（商品 ${importItems.filter(hasEnded).length} / ${total} 件）`;
  }
  const succeededCount = importItems.filter(
    ({ state }) => state === BulkOperationItemState.SUCCEEDED,
  ).length;
  const restCount = total - succeededCount;
  const rest = restCount > 0 ? `・${restCount} 件は取り込めませんでした` : '';
  const end = wasAborted ? '取り込みを中止しました' : '取り込みが終わりました';
  return `${end}（商品 ${succeededCount} 件を取り込みました${rest}）`;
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
  const text =
    worstOutcomeReason === 'LISTING_SOLD_OR_ENDED'
      ? 'この出品は売れた（終わった）ので、取り込めません。売れた出品は、未取り込みの出品の売却の一覧の「商品に紐付ける」から商品に紐付けると、在庫に反映されます。'
      : (declineTextOfStartReason(worstOutcomeReason) ?? 'この出品は取り込みませんでした。');
  return { text, errorNumber };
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

const DECLINE_TEXTS: Readonly<Record<BulkImportDeclineReason, string>> = {
  [BulkImportDeclineReason.PLATFORM_UNAVAILABLE]: 'このフリマは、いま出品を受け付けていません。',
  [BulkImportDeclineReason.PLATFORM_NOT_SELECTED]: '利用するフリマに選んでいないフリマの出品です。',
  [BulkImportDeclineReason.ACCOUNT_RELEASED]: 'アカウントを解除したフリマの出品です。',
  [BulkImportDeclineReason.PREVIOUSLY_LINKED_LISTING_IN_BULK]:
    '前に紐付いていた商品があります。1 件ずつ取り込んでください。',
  [BulkImportDeclineReason.PREVIOUSLY_LINKED_LISTING_NOT_CONFIRMED]:
    '前に紐付いていた商品があります。新しい商品にするかを選んでから取り込んでください。',
  [BulkImportDeclineReason.ZERO_STOCK_LINK_NOT_ANSWERED]:
    '紐付ける種類の在庫が 0 です。在庫を入れるかを選んでから紐付けてください。',
  [BulkImportDeclineReason.SIMILAR_CANDIDATES_BEING_CHECKED]:
    '同一商品がないか確認中です。確認が終わってから、再度取り込んでください。',
  [BulkImportDeclineReason.SIMILAR_CANDIDATES_NOT_CONFIRMED]:
    '似ている商品があります。紐付けるか、新しい商品にするかを選んでから取り込んでください。',
};
