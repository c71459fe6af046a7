import { ErrorCategory, type ErrorNumberEntry } from './numberedError.ts';

export const DeviceErrorNumber = {
  EXECUTOR_REQUESTER_NOT_MAIN_WINDOW: {
    number: 'E-DEVICE-101',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'メインの画面でない所が、実行器に頼もうとした',
    howToFix: '実行器への頼みは、メインの画面から送る',
    customerGuide:
      'Selvio の誤りで、フリマの出品を読み込めませんでした。エラー番号をお知らせください。',
  },
  EXECUTOR_WINDOW_NOT_OPEN_FOR_REQUEST: {
    number: 'E-DEVICE-102',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '実行器の窓が開いていない',
    howToFix: '実行器の窓が開いてから、もう一度頼む',
    customerGuide: 'フリマの出品を読む準備ができていません。Selvio を起動し直してください。',
  },
  EXECUTOR_REQUEST_NOT_SENT: {
    number: 'E-DEVICE-103',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '実行器の窓へ頼みを送れなかった',
    howToFix: '時間をおいて、もう一度頼む',
    customerGuide: 'フリマの出品を読む準備ができていません。時間をおいてから、再度お試しください。',
  },
  EXECUTOR_WINDOW_GONE_BEFORE_ANSWER: {
    number: 'E-DEVICE-104',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '実行器の窓が、答える前になくなった',
    howToFix: '実行器の窓が開き直してから、もう一度頼む',
    customerGuide: 'フリマの出品を読む途中で止まりました。時間をおいてから、再度お試しください。',
  },
  EXECUTOR_REQUEST_NOT_ANSWERED: {
    number: 'E-DEVICE-105',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '実行器が、決めた時間のうちに答えなかった',
    howToFix: '時間をおいて、もう一度頼む',
    customerGuide: '時間内に答えが返りませんでした。時間をおいてから、再度お試しください。',
  },
  MERCARI_PROFILE_RECREATED: {
    number: 'E-DEVICE-201',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'メルカリの Chrome が続けて起動できず、新しいプロファイルに移った',
    howToFix: 'メルカリにログインし直してもらう',
    customerGuide:
      'Chrome が起動できない状態が続いたため、メルカリ用のログイン情報を作り直しました。メルカリに再ログインするまで、メルカリの出品と売れた商品の確認が止まります。設定の画面から、メルカリに再ログインしてください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
