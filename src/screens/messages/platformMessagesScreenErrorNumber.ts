import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const PlatformMessagesScreenErrorNumber = {
  TRADE_MESSAGE_SENDING_STILL_WAITING: {
    number: 'E-SCREEN-824',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'ExecutorPlatformMessagesScreenPort.sendTradeMessage: 受け付けた送信が、状態を {readingCount} 回読んでも待ちのままだった（列に並んでいるか、同じアカウントの長い仕事の間に送っている）',
    howToFix:
      '時間をおいて、同じ文で再度「送る」を押してもらう。同じ送信の ID で尋ねるので、2 回は送らず、結果を読む。続くなら、仕事をする窓の記録で、そのアカウントの仕事の長さを見る',
    customerGuide:
      '送信している途中です。時間をおいてから、同じ文で「送る」を押すと、送信できたかを確認します（2 回は送信しません）。',
  },
  PLATFORM_MESSAGES_ONLY_ON_PC: {
    number: 'E-SCREEN-825',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'createPlatformMessagesScreenPorts: 仕事をする窓に頼めない所（ブラウザの画面）で、メッセージの画面が開かれた。取引メッセージをフリマから読むのはアプリだけ',
    howToFix: '枠の画面の登録が、ブラウザの画面にメッセージの画面を出していないかを確かめる',
    customerGuide: '取引メッセージは、メイン PC の Selvio で読めます。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const PLATFORM_MESSAGES_ONLY_ON_PC_NOTICE: CustomerNotice = {
  text: PlatformMessagesScreenErrorNumber.PLATFORM_MESSAGES_ONLY_ON_PC.customerGuide,
  errorNumber: PlatformMessagesScreenErrorNumber.PLATFORM_MESSAGES_ONLY_ON_PC.number,
};
