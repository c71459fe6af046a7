import type {
  BulkOperationItem,
  BulkOperationItemsPage,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { reasonNoticeOf } from '#screens/catalogue/bulkOperations/bulkItemReasonNotice.ts';
import {
  AWAITING_IMPORT_ANSWER_TEXT,
  type BulkOperationItemState,
  isAwaitingImportAnswer,
  STATES_WITH_REASON,
} from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import { japanTimeTextOf } from '#screens/catalogue/fields/japanTimePolicy.ts';
import { bulkOperationLabelOf } from '#screens/catalogue/guides/bulkOperationBandGuides.ts';
import { withoutInquiryLine } from '#screens/catalogue/guides/inquiryLine.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { IMPORT_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';

export enum BulkOperationItemsTab {
  FAILED = 'FAILED',
  ALL = 'ALL',
}

export type BulkItemTone = 'neutral' | 'success' | 'warning' | 'danger';

export type BulkOperationDetailLine = {
  readonly bulkOperationItemId: string;
  readonly targetName: string;
  readonly tone: BulkItemTone;
  /** Why the item was not done. Null where the state says it all. */
  readonly notice: CustomerNotice | null;
  readonly stateLabel: string;
  /** Where the seller can do something about it. */
  readonly screenPath: string | null;
};

export type BulkOperationOverview = {
  readonly title: string;
  readonly startedAtText: string;
  /** Null where nothing failed. */
  readonly resultText: string | null;
  readonly tabs: readonly { readonly tabName: BulkOperationItemsTab; readonly label: string }[];
};

export type BulkOperationItemsView = {
  readonly lines: readonly BulkOperationDetailLine[];
  readonly emptyText: string | null;
  /** Shown once, instead of at the end of every line's reason. */
  readonly contactGuideText: string | null;
};

export function bulkOperationOverviewOf(
  {
    createdAt,
    failedItemCount,
    operationKind,
  }: Pick<BulkOperationItemsPage, 'createdAt' | 'failedItemCount' | 'operationKind'>,
  itemCount: number,
  selectedTab: BulkOperationItemsTab,
): BulkOperationOverview {
  const hasTabs = failedItemCount > 0 || selectedTab === BulkOperationItemsTab.FAILED;
  return {
    title: `${bulkOperationLabelOf(operationKind)}の結果`,
    startedAtText: japanTimeTextOf(createdAt),
    resultText:
      failedItemCount === 0 ? null : `${itemCount} 件のうち ${failedItemCount} 件できませんでした`,
    tabs: hasTabs
      ? [
          { tabName: BulkOperationItemsTab.FAILED, label: `できなかった ${failedItemCount}` },
          { tabName: BulkOperationItemsTab.ALL, label: `すべて ${itemCount}` },
        ]
      : [],
  };
}

export function bulkOperationItemsViewOf(
  { items, operationKind }: Pick<BulkOperationItemsPage, 'items' | 'operationKind'>,
  tab: BulkOperationItemsTab,
): BulkOperationItemsView {
  const lines = items.map((item) => lineOf(item, operationKind));
  return {
    lines: lines.map(({ line }) => line),
    emptyText: lines.length > 0 ? null : EMPTY_TEXT_BY_TAB[tab],
    contactGuideText: lines.some(({ isShortened }) => isShortened)
      ? '解決しない場合は、行のエラー番号を添えてお問い合わせください。'
      : null,
  };
}

const EMPTY_TEXT_BY_TAB: Readonly<Record<BulkOperationItemsTab, string>> = {
  FAILED: 'できなかった商品はありません',
  ALL: '明細はありません',
};

function lineOf(
  item: BulkOperationItem,
  operationKind: BulkOperationItemsPage['operationKind'],
): {
  readonly line: BulkOperationDetailLine;
  readonly isShortened: boolean;
} {
  const notice = reasonNoticeOf(item);
  const text = notice && withoutInquiryLine(notice);
  const isAwaitingAnswer = isAwaitingImportAnswer(operationKind, item.state);
  const { label, tone } = LOOK_BY_STATE.get(item.state) ?? LOOK_OF_UNKNOWN_STATE;
  return {
    line: {
      bulkOperationItemId: item.bulkOperationItemId,
      targetName: item.targetName,
      tone,
      notice: notice && { ...notice, text: text ?? notice.text },
      stateLabel: isAwaitingAnswer ? AWAITING_IMPORT_ANSWER_TEXT : label,
      screenPath: isAwaitingAnswer ? IMPORT_SCREEN_PATH_IN_FRAME : productPathOf(item),
    },
    isShortened: notice !== null && text !== notice.text,
  };
}

function productPathOf({ productId, state }: BulkOperationItem): string | null {
  // A marketplace's warning is answered on the product's page.
  return productId !== null && (STATES_WITH_REASON.includes(state) || state === 'WARNING_HELD')
    ? productScreenPathOf(productId)
    : null;
}

type StateLook = { readonly label: string; readonly tone: BulkItemTone };

const LOOK_BY_STATE: ReadonlyMap<string, StateLook> = new Map(
  Object.entries({
    PENDING: { label: '待ち', tone: 'neutral' },
    AWAITING_RESULT: { label: '結果待ち', tone: 'neutral' },
    SUCCEEDED: { label: '済み', tone: 'success' },
    FAILED: { label: '失敗', tone: 'danger' },
    SUPERSEDED: { label: '置き換わり', tone: 'neutral' },
    DECLINED: { label: '見送り', tone: 'warning' },
    ABORTED: { label: '中止', tone: 'neutral' },
    WARNING_HELD: { label: '警告で保留', tone: 'warning' },
    UNCERTAIN: { label: '結果不明', tone: 'warning' },
    DISMISSED: { label: '対応しない', tone: 'neutral' },
  } satisfies Record<BulkOperationItemState, StateLook>),
);

/** For a state that only the server knows yet. */
const LOOK_OF_UNKNOWN_STATE: StateLook = { label: 'そのほか', tone: 'neutral' };
