import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { LOGIN_PROGRAMMING_MISTAKE_GUIDE } from './jobCustomerGuides.ts';

export const LoginErrorNumber = {
  SESSION_ACCOUNT_ID_EMPTY: {
    number: 'E-LOGIN-001',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideLoginStateByCheck: ログインを確かめた結果の、アカウントの ID が空（表示名「{displayName}」）',
    howToFix:
      'アカウントの ID を読めないときは、確かめたとせず、意味が RESPONSE_CHANGED の失敗として返す',
    customerGuide: LOGIN_PROGRAMMING_MISTAKE_GUIDE,
  },
  TOKEN_REFRESH_INTERVAL_NOT_POSITIVE_INTEGER: {
    number: 'E-LOGIN-002',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '{functionName}: {platformCode} のトークンを更新する間隔が、1 以上の整数の秒でない（{tokenRefreshIntervalSeconds}）',
    howToFix:
      'サーバの宣言の値をそのまま渡す。更新しないフリマは 0 でなく値なしにする。単位は秒で、ミリ秒や分ではない',
    customerGuide: LOGIN_PROGRAMMING_MISTAKE_GUIDE,
  },
  LOGIN_DECLARATION_ABSENT: {
    number: 'E-LOGIN-003',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '{methodName}: {platformCode} のログインの宣言が無い（宣言のあるフリマ: {declaredPlatformCodes}）',
    howToFix:
      'サーバから受け取ったすべてのフリマの宣言を PlatformLoginStates に渡す。フリマのコードは受け取ったまま使う',
    customerGuide: LOGIN_PROGRAMMING_MISTAKE_GUIDE,
  },
  LOGIN_DECLARATION_REPEATED: {
    number: 'E-LOGIN-004',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{platformCode} のログインの宣言が 2 つ以上ある',
    howToFix: 'サーバの宣言をそのまま渡す',
    customerGuide: LOGIN_PROGRAMMING_MISTAKE_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
