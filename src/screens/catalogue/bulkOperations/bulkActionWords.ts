import type { OperationResultPhrasing } from '#screens/catalogue/notices/operationResultPolicy.ts';
import type { BulkOperationChoice } from './bulkOperationChoices.ts';

type ActionWords = {
  /** Follows the count on the start button. */
  readonly confirmRest: string;
  /** Ends the sentence that tells how many products are changed. */
  readonly plannedRest: string;
  readonly includedLabel: string;
  readonly excludedLabel: string;
  /** On the start button while the start is being sent. */
  readonly busyLabel: string;
};

type ResultCounts = {
  readonly includedCount: number;
  readonly excludedCount: number;
  /** Products that are left out beside those of the summary. */
  readonly waitingProductCount?: number;
};

export function confirmLabelOf(
  choice: BulkOperationChoice,
  {
    applicableCount,
    isSending,
    fallbackLabel,
  }: {
    readonly applicableCount: number | null;
    readonly isSending: boolean;
    readonly fallbackLabel: string;
  },
): string {
  const { busyLabel, confirmRest } = BULK_OPERATION_ACTION_WORDS[choice];
  if (isSending) return busyLabel;
  return applicableCount === null || applicableCount < 1
    ? fallbackLabel
    : `${applicableCount} 件${confirmRest}`;
}

export function countSentencePartsOf(
  choice: BulkOperationChoice,
  counts: ResultCounts,
): { readonly before: string; readonly figure: string; readonly after: string } {
  return {
    before: `選んだ ${counts.includedCount + setAsideCountOf(counts)} 件のうち `,
    figure: `${counts.includedCount} 件`,
    after: BULK_OPERATION_ACTION_WORDS[choice].plannedRest,
  };
}

export function resultPhrasingOf(
  choice: BulkOperationChoice,
  counts: ResultCounts,
): OperationResultPhrasing {
  const { before, figure, after } = countSentencePartsOf(choice, counts);
  const { includedLabel, excludedLabel } = BULK_OPERATION_ACTION_WORDS[choice];
  return {
    countSentence: `${before}${figure}${after}`,
    includedNamesLabel: `${includedLabel} ${counts.includedCount} 件の名前を見る`,
    excludedCountLabel: `${excludedLabel} ${setAsideCountOf(counts)} 件`,
  };
}

/** Heads single listings that are left out, while the operation changes other listings of their products. */
export function setAsideListingsLabelOf(choice: BulkOperationChoice): string {
  return `このほか、${BULK_OPERATION_ACTION_WORDS[choice].excludedLabel}出品`;
}

function setAsideCountOf({ excludedCount, waitingProductCount = 0 }: ResultCounts): number {
  return excludedCount + waitingProductCount;
}

export const BULK_OPERATION_ACTION_WORDS: Readonly<Record<BulkOperationChoice, ActionWords>> = {
  START_LISTING: {
    confirmRest: 'を出品する',
    plannedRest: 'を出品します',
    includedLabel: '出品する',
    excludedLabel: '出品しない',
    busyLabel: '出品しています…',
  },
  WITHDRAW: {
    confirmRest: 'を取り下げる',
    plannedRest: 'を取り下げます',
    includedLabel: '取り下げる',
    excludedLabel: '取り下げない',
    busyLabel: '取り下げています…',
  },
  COPY_LISTING: {
    confirmRest: 'を複製する',
    plannedRest: 'を複製します',
    includedLabel: '複製する',
    excludedLabel: '複製しない',
    busyLabel: '複製しています…',
  },
  RELIST: {
    confirmRest: 'を再出品する',
    plannedRest: 'を再出品します',
    includedLabel: '再出品する',
    excludedLabel: '再出品しない',
    busyLabel: '再出品しています…',
  },
  SEND_COMMENT: {
    confirmRest: 'に送信する',
    plannedRest: 'にコメントを送ります',
    includedLabel: 'コメントを送る',
    excludedLabel: 'コメントを送らない',
    busyLabel: '送信しています…',
  },
  RESCHEDULE: {
    confirmRest: 'の予約時刻を変更する',
    plannedRest: 'の予約時刻を変更します',
    includedLabel: '予約時刻を変える',
    excludedLabel: '予約時刻を変えない',
    busyLabel: '予約時刻を変更しています…',
  },
  SET_PRICE: {
    confirmRest: 'の価格を変更する',
    plannedRest: 'の価格を変更します',
    includedLabel: '価格を変える',
    excludedLabel: '価格を変えない',
    busyLabel: '価格を変更しています…',
  },
  SET_STOCK: {
    confirmRest: 'の在庫を変更する',
    plannedRest: 'の在庫を変更します',
    includedLabel: '在庫を変える',
    excludedLabel: '在庫を変えない',
    busyLabel: '在庫を変更しています…',
  },
  SET_CATEGORY: {
    confirmRest: 'のカテゴリを設定する',
    plannedRest: 'のカテゴリを設定します',
    includedLabel: 'カテゴリを設定する',
    excludedLabel: 'カテゴリを設定しない',
    busyLabel: 'カテゴリを設定しています…',
  },
  SET_SHIPPING: {
    confirmRest: 'の配送を変更する',
    plannedRest: 'の配送を変更します',
    includedLabel: '配送を変える',
    excludedLabel: '配送を変えない',
    busyLabel: '配送を変更しています…',
  },
  SET_SHIPPING_METHOD: {
    confirmRest: 'の配送方法を変更する',
    plannedRest: 'の配送方法を変更します',
    includedLabel: '配送方法を変える',
    excludedLabel: '配送方法を変えない',
    busyLabel: '配送方法を変更しています…',
  },
  SET_AUTO_RELIST: {
    confirmRest: 'の自動再出品を設定する',
    plannedRest: 'の自動再出品を設定します',
    includedLabel: '自動再出品を設定する',
    excludedLabel: '自動再出品を設定しない',
    busyLabel: '自動再出品を設定しています…',
  },
  ADOPT_SUGGESTED_CATEGORY: {
    confirmRest: 'にカテゴリを入れる',
    plannedRest: 'にカテゴリを入れます',
    includedLabel: 'カテゴリを入れる',
    excludedLabel: 'カテゴリを入れない',
    busyLabel: 'カテゴリを入れています…',
  },
  SET_TAGS_AND_MEMO: {
    confirmRest: 'のタグ・メモを変更する',
    plannedRest: 'のタグ・メモを変更します',
    includedLabel: 'タグ・メモを変える',
    excludedLabel: 'タグ・メモを変えない',
    busyLabel: 'タグ・メモを変更しています…',
  },
  TRASH: {
    confirmRest: 'をゴミ箱に入れる',
    plannedRest: 'をゴミ箱に入れます',
    includedLabel: 'ゴミ箱に入れる',
    excludedLabel: 'ゴミ箱に入れない',
    busyLabel: 'ゴミ箱に入れています…',
  },
  RESTORE_FROM_TRASH: {
    confirmRest: 'を元に戻す',
    plannedRest: 'を元に戻します',
    includedLabel: '元に戻す',
    excludedLabel: '元に戻さない',
    busyLabel: '元に戻しています…',
  },
  DELETE_FROM_TRASH: {
    confirmRest: 'を削除する',
    plannedRest: 'を削除します',
    includedLabel: '削除する',
    excludedLabel: '削除しない',
    busyLabel: '削除しています…',
  },
};
