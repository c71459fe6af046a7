import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** Thrown before anything is sent. */
export const MercariCommentErrorNumber = {
  COMMENT_BODY_NOT_SENDABLE: {
    number: 'E-ADAPTER-111',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'コメントの本文が空白だけか、1000 文字より長い（{codePointCount} 文字）。長い本文には、メルカリが「空」と誤って答える',
    howToFix: '本文を 1 〜 1000 文字にして渡す（サーバも同じ上限で確かめる）',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  COMMENT_ID_NOT_DELETABLE: {
    number: 'E-ADAPTER-112',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '消すコメントの ID {externalCommentId} が数字だけでない',
    howToFix: '読んだ ID を文字のまま渡す。19 桁の ID は、数値にすると別のコメントを指す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
