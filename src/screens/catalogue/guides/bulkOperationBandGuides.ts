import type { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';

type BulkOperationBandGuide = {
  readonly label: string;
  /** Stands before the count of what an aborted operation still finishes. */
  readonly continuingAfterAbortText: string;
  readonly abortHintText: string | null;
  /** The label as a part of a sentence. */
  readonly sentenceLabel: string;
};

type BulkOperationWording = Pick<BulkOperationBandGuide, 'label' | 'sentenceLabel'> & {
  readonly progressiveText: string;
};

const DEFAULT_ABORT_HINT_TEXT =
  'まだ始めていない商品は止めます。送っている商品は最後まで進めます。';

export const BULK_OPERATION_BAND_GUIDES: Readonly<
  Record<BulkOperationKind, BulkOperationBandGuide>
> = {
  RELIST: guideOf(
    '再出品',
    '再出品している',
    'まだ取り下げていない商品は、前の出品のまま止めます。取り下げが済んだ商品は再出品してから止め、新しい出品が済んだ商品はそのままです。',
  ),
  WITHDRAW: guideOf('出品の取り下げ', '取り下げている'),
  SET_PRICE: guideOf('価格の変更', '価格を変えている'),
  SET_AUTO_RELIST: guideOf('自動再出品の設定', '設定を変えている'),
  RESCHEDULE: guideOf('出品の予約の変更', '予約を変えている'),
  IMPORT: guideOf(
    '取り込み',
    '取り込んでいる',
    'まだ取り込んでいない商品は取り込みません。詳細を読んでいる商品は最後まで進めます。',
  ),
  SEND_COMMENT: guideOf(
    'コメントの送信',
    'コメントを送っている',
    'まだ送っていないコメントは送りません。送っているコメントは最後まで進めます。',
  ),
  SYNC_CURRENT_DEFAULTS: guideOf('既定の反映', '反映している'),
  SET_STOCK: guideOf('在庫の変更', '在庫を変えている'),
  COPY_LISTING: guideOf('複製', '複製している'),
  SET_CATEGORY: guideOf('カテゴリの変更', 'カテゴリを変えている'),
  SET_SHIPPING: guideOf('配送の変更', '配送を変えている'),
  SET_SHIPPING_METHOD: guideOf('配送方法の変更', '配送方法を変えている'),
  START_LISTING: guideOf(
    '出品',
    '出品している',
    'まだ出品していない商品は出品しません。出品を送っている商品は最後まで進めます。',
  ),
  TRASH: { ...guideOf('ゴミ箱に入れる', 'ゴミ箱に入れている'), sentenceLabel: 'ゴミ箱への移動' },
  RESTORE_FROM_TRASH: guideOf('ゴミ箱から元に戻す', '元に戻している'),
  DELETE_FROM_TRASH: guideOf('ゴミ箱から削除', '削除している'),
  SET_TAGS_AND_MEMO: guideOf('タグとメモの変更', 'タグとメモを変えている'),
  ADOPT_SUGGESTED_CATEGORY: guideOf('おすすめカテゴリの採用', 'カテゴリを変えている'),
  SET_APPARENT_STOCK_ALLOCATION: guideOf('見かけの在庫の振り分け', '在庫を振り分けている'),
};

const UNKNOWN_OPERATION_GUIDE = guideOf('そのほかの操作', '進めている', null);

/** Null is an operation that only the server knows yet. */
export function bulkOperationBandGuideOf(kind: BulkOperationKind | null): BulkOperationBandGuide {
  return kind === null ? UNKNOWN_OPERATION_GUIDE : BULK_OPERATION_BAND_GUIDES[kind];
}

export function bulkOperationLabelOf(kind: BulkOperationKind | null): string {
  return bulkOperationBandGuideOf(kind).label;
}

export function bulkOperationWordingOf(kind: BulkOperationKind | null): BulkOperationWording {
  const { continuingAfterAbortText, label, sentenceLabel } = bulkOperationBandGuideOf(kind);
  return {
    label,
    sentenceLabel,
    progressiveText: continuingAfterAbortText.replace(/いる$/, 'います'),
  };
}

function guideOf(
  label: string,
  continuingAfterAbortText: string,
  abortHintText: string | null = DEFAULT_ABORT_HINT_TEXT,
): BulkOperationBandGuide {
  return { label, continuingAfterAbortText, abortHintText, sentenceLabel: label };
}
