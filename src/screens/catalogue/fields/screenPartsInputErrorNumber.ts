import {
  ErrorCategory,
  type ErrorMessageValues,
  type ErrorNumberEntry,
} from '#shared/errors/numberedError.ts';

/** Why a rule doesn't take what the seller typed. */
export type InputRefusal = {
  readonly errorDescription: ErrorNumberEntry;
  /** They fill the entry's developer texts. */
  readonly messageValues: ErrorMessageValues;
};

export const ScreenPartsInputErrorNumber = {
  PRICE_TEXT_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-261',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'decidePriceCommit: 価格の欄の文字 enteredText={enteredText} が、半角か全角の数字（桁区切りのカンマと先頭の円記号は読む）だけの 0 以上の整数でない',
    howToFix: 'Selvio の誤りではない（入力の事情）。お客様に価格を数字だけで入れ直してもらう',
    customerGuide: '価格は数字で入力してください。',
  },
  PRICE_ABOVE_LIMIT: {
    number: 'E-SCREEN-262',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'decidePriceCommit: 価格の欄の文字 enteredText={enteredText} が、受け口の価格の器（2147483647 円）を超える',
    howToFix: 'Selvio の誤りではない（入力の事情）。お客様に価格を小さくしてもらう',
    customerGuide: '価格が大きすぎます。',
  },
  STOCK_TEXT_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-263',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'decideStockChange: 在庫の欄の文字 enteredText={enteredText} が、半角か全角の数字（桁区切りのカンマは読む）だけの 0 以上の整数でない',
    howToFix: 'Selvio の誤りではない（入力の事情）。お客様に在庫を数字だけで入れ直してもらう',
    customerGuide: '在庫は数字で入力してください。',
  },
  STOCK_ABOVE_LIMIT: {
    number: 'E-SCREEN-264',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'decideStockChange: 在庫の欄の文字 enteredText={enteredText} が、在庫を変える受け口の stock_after の器（2147483647）を超える',
    howToFix: 'Selvio の誤りではない（入力の事情）。お客様に在庫を小さくしてもらう',
    customerGuide: '在庫が大きすぎます。',
  },
  OVERRIDE_TEXT_TOO_LONG: {
    number: 'E-SCREEN-265',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'decideOverrideSave: 上書きの欄の文字が {enteredLength} 文字（コードポイントで数えた）で、上書きの器 {maximumLength} 文字を超える（タイトルの上書きは受け口の title_override の 130 文字）',
    howToFix: 'Selvio の誤りではない（入力の事情）。お客様に文を上限の文字数以下に縮めてもらう',
    customerGuide: '文字数が多すぎます。上限の文字数以下にしてください。',
  },
  NEW_CHOICE_NAME_TOO_LONG: {
    number: 'E-SCREEN-266',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'decideNewChoiceName: 新しく登録する名前（前後の空白を取った後）が {enteredLength} 文字（コードポイントで数えた）で、呼び元が渡した上限 maxLength={maxLength} 文字を超える（申告ソフトの名前の上限。サーバの TAX_CSV_NAME_MAX_LENGTHS と同じ値）',
    howToFix:
      'Selvio の誤りではない（入力の事情）。お客様に名前を上限の文字数以下に縮めてもらう。送らずに断っている（サーバの E-ACCOUNTING-465 の前に止める）',
    customerGuide: '名前の文字数が多すぎます。上限の文字数以下にしてください。',
  },
  NEW_CHOICE_REGISTRATION_UNANSWERED: {
    number: 'E-SCREEN-267',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'NewChoiceRegistrationLine: 呼び元の onRegister（名前を登録する口）が断りの文か null を返さずに失敗した（Promise が reject した）。登録できたかが分からない',
    howToFix:
      '呼び元の onRegister は、サーバの断りと届かなかった失敗を文にして返す約束（_g/taxcsv/contract/CONTRACT.md の 4-3）。投げた経路を探して文で返す形に直す。お客様にはもう一度押してもらう（同じ名前の登録はサーバが DONE で答えるので二重にならない）',
    customerGuide: '登録できませんでした。時間をおいてから、再度お試しください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
