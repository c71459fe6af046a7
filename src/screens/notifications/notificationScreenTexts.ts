export const NOTIFICATION_GROUP_NAMES = { attention: '要対応', fresh: '新着' } as const;

export const FRESH_NOTIFICATIONS_FOOTNOTE =
  '新着の通知は、開いて見ると一覧から消えます。売れた取引は「売却」に残ります。';

export const SEEN_NOTIFICATIONS_TEXTS = {
  groupName: '既読の通知',
  showLabel: '既読の通知を表示',
  hideLabel: '既読の通知を閉じる',
  loadingLabel: '既読の通知を読み込み中',
  emptyText: 'まだ既読の通知はありません。',
  footnote: '既読の通知と対応済みの要対応を、新しい順に 50 件まで表示しています。',
  settledMark: '対応済み',
} as const;

export const NO_ATTENTION_TEXT = '対応が必要なことはありません';

export const EMPTY_NOTIFICATIONS_TEXTS = {
  title: '通知はありません',
  description: '売れた取引は「売却」に残ります。',
  openSalesLabel: '売却を開く',
} as const;

export const NOTIFICATIONS_LOADING_LABEL = '通知を読み込み中';

export const PLATFORM_LOGIN_PLACE_TEXT = 'ログインは、メイン PC の Selvio で行います。';
