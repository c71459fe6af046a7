import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const SettingsScreenErrorNumber = {
  DEVICE_SETTINGS_NOT_CONNECTED: {
    number: 'E-SCREEN-651',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'この PC の設定を読む口が無いか、読み込みが失敗した',
    howToFix:
      '起動する側が設定の読み書きの口を出し、窓の橋がそれをメインの画面に渡しているかを確かめる',
    customerGuide: 'この PC の設定を読み込めませんでした。Selvio を起動し直してください。',
  },
  SLEEP_PREVENTION_NOT_SAVED: {
    number: 'E-SCREEN-652',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'スリープさせない設定を {requestedKeepsPcAwake} に変えたが、読み直すと {readBackKeepsPcAwake} だった',
    howToFix:
      '起動する側の記録で、設定のファイルを書けなかった理由（フォルダの権限、空き容量）を見る',
    customerGuide: 'PC をスリープさせない設定を保存できませんでした。再度お試しください。',
  },
  CATEGORY_ATTRIBUTE_MASTER_UNREADABLE: {
    number: 'E-SCREEN-653',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '{platformCode} の宣言か、カテゴリの属性の一覧を読めなかった（答えが 200 でない、形が違う、選択肢が無い）',
    howToFix:
      'サーバのフリマの宣言に属性の一覧の名前があり、一覧が置かれているかを確かめる。形が変わったなら、読む側を合わせる',
    customerGuide: '既定の項目の一覧を読み込めませんでした。時間をおいてから、開き直してください。',
  },
  PLATFORM_LOGIN_BRIDGE_ABSENT: {
    number: 'E-SCREEN-654',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '{platformCode} のログインが押されたが、窓の橋にログインを開く口が無い',
    howToFix: '窓の橋に口があり、メインの画面がそれを読み込んで始まっているかを確かめる',
    customerGuide: 'ログインの画面を開けませんでした。Selvio を起動し直してください。',
  },
  PLATFORM_LOGIN_OPENING_FAILED: {
    number: 'E-SCREEN-655',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '{platformCode} のログインの画面を開けなかった（{failureDetail}）',
    howToFix: 'メルカリは起動する側の Chrome の記録を、ほかのフリマは開いた答えの理由を見る',
    customerGuide: 'ログインの画面を開けませんでした。再度お試しください。',
  },
  PLATFORM_LOGOUT_BRIDGE_ABSENT: {
    number: 'E-SCREEN-656',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '{platformCode} のログアウトが押されたが、窓の橋にログインを消す口が無い',
    howToFix: '窓の橋に口があり、メインの画面がそれを読み込んで始まっているかを確かめる',
    customerGuide: 'ログアウトできませんでした。Selvio を起動し直してください。',
  },
  PLATFORM_LOGOUT_CLEARING_FAILED: {
    number: 'E-SCREEN-657',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '{platformCode} のログインを消せなかった（{failureDetail}）',
    howToFix:
      'メルカリはプロファイルの削除の記録を、ほかのフリマは消せなかった Cookie の数を見る。消す物の宣言が無いなら、フリマの登録に Cookie のドメインを足す',
    customerGuide:
      'ログアウトできませんでした。ログインが残っている可能性があります。再度お試しください。',
  },
  UNADDED_LOGGED_IN_ACCOUNT_WARNING: {
    number: 'E-SCREEN-658',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'ログイン中のアカウントが、使っているアカウントに無い（失敗ではなく、追加を頼む注意の文）',
    howToFix:
      '直す所は無い。番号は出さない。出品者が帯のボタンで追加するか、利用するフリマから外す',
    customerGuide:
      '未確定: {platformName}へのログインはできています。追加するまで、このフリマへの出品と売れた商品の確認が止まり、二重に購入されるおそれがあります。',
  },
  INITIAL_PRICE_ADJUSTMENT_UNREADABLE: {
    number: 'E-SCREEN-660',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '最初の価格の「{enteredText}」を、決め方 {initialPriceWay}・向き {initialPriceDirection} の値として読めない',
    howToFix: '整数の部分は 7 桁まで、% は小数 2 桁まで、円は整数、安くする割合は 100 未満で入れる',
    customerGuide:
      '0 より大きい数を入力してください（% は小数 2 桁まで、円は整数、安くする割合は 100% 未満です）。',
  },
  STALE_LOGIN_NOT_CLEARED: {
    number: 'E-SCREEN-661',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'メルカリの前回のログインの情報が Chrome に残っていて、消せなかった（{logoutKind}）',
    howToFix:
      '起動する側のプロファイルの削除の記録を見る。Selvio を起動し直してから、もう一度ログインする',
    customerGuide:
      '{platformName}の前回のログインの情報が残っていて、消すことができませんでした。このままではログインできません。Selvio を起動し直してから、再度「ログイン」を押してください。',
  },
  LOGIN_NOT_CONFIRMED_IN_VISIBLE_CHROME: {
    number: 'E-SCREEN-662',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '見える Chrome でのメルカリのログインを、決めた時間のうちに確かめられなかった',
    howToFix:
      '起動する側の、ログインの窓の見張りと断りの記録を見る。Selvio を起動し直してから、もう一度ログインする',
    customerGuide:
      '{platformName}のログインを確かめることができませんでした。Selvio を起動し直してから、再度「ログイン」を押してください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
