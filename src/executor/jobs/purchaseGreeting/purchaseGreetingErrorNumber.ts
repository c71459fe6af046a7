import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const PurchaseGreetingJobErrorNumber = {
  TRADE_MESSAGE_PORT_ABSENT: {
    number: 'E-GREETING-001',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '取引メッセージを送れないフリマ {platformCode} の購入のあいさつ {purchaseGreetingTaskId} を、サーバが渡した（サーバの宣言とアダプタが食い違っている）。フリマを呼ばずに、送らなかったと知らせた',
    howToFix:
      'そのフリマの TradeMessagePort を作ってアダプタの tradeMessage に渡すか、サーバで取引メッセージを送れないフリマと宣言する。それまでは、サーバがその送信をやめて、お客様に知らせる',
    customerGuide:
      '未確定: お客様の画面の文は、配る前に見てもらう一覧で決める。このフリマでは Selvio から購入のあいさつを送れないので、フリマの取引の画面からあいさつを送ってもらう。エラー番号と起きた日時を聞いて開発に渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
