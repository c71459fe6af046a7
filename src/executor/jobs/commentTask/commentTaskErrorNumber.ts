import { PROGRAMMING_MISTAKE_GUIDE } from '#executor/jobs/errors/jobCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const CommentTaskJobErrorNumber = {
  LOGGED_OUT_BEFORE_SENDING_COMMENT: {
    number: 'E-JOB-110',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '送るために引き受けたコメントの仕事 {commentTaskId} のアカウント {platformAccountId} が、フリマを呼ぶ前にログアウトしていたので、送らずにログアウトとして返した（サーバの再試行の回数には数えない）',
    howToFix:
      'お客様がそのフリマに再ログインすると、次の確認の後に送る。続くときは、ログインの確認の記録と、ログアウトしたアカウントの仕事を待ち行列から外しているかを見る',
    customerGuide:
      '未確定: お客様の画面の文は、一括コメント送信の結果を画面に出す段で決める。そのフリマに再ログインすると、Selvio が残りのコメントを送るので、送り直しの操作は要らない（同じコメントを 2 回送らない）。続くと問い合わせを受けたら、そのフリマにログインしているかを確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す',
  },
  PUBLIC_COMMENT_PORT_ABSENT: {
    number: 'E-JOB-111',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'コメントの口が無いフリマ {platformCode} のコメントの仕事 {commentTaskId} を、サーバが渡した。サーバがコメントの仕事を作るのは、コメントがあると宣言したフリマだけなので、サーバの宣言とアダプタが食い違っている',
    howToFix:
      'そのフリマのアダプタにコメントの口を作るか、サーバの宣言を直す。口が無い間は、送る仕事は失敗、確かめる仕事は「見えない」と報告して終わらせる',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  COMMENT_SENDING_NOT_NOTED: {
    number: 'E-JOB-112',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'コメントの仕事 {commentTaskId} を送ることを、送る前にこの PC に控えられなかったので、送らずに返した（控えずに送ると、途中で止まった後に同じコメントを 2 回送りうる）',
    howToFix: 'その時刻の保存の失敗（空き）を見る。形の崩れた控えは開発が消す',
    customerGuide:
      '未確定: お客様の画面の文は、一括コメント送信の結果を画面に出す段で決める。Selvio が後で送り直すので、お客様の操作は要らない。続くと問い合わせを受けたら、PC の空き容量を確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const PublicCommentScreenJobErrorNumber = {
  DIRECT_WRITE_WITHOUT_WAITING_DELETION: {
    number: 'E-JOB-191',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '待ち行列が始めた書き込み {jobIdentity}（アカウント {platformAccountId}）に当たる、待っているコメントの削除が無い。何も削除していない',
    howToFix:
      'コメントの削除に渡すのは、その窓口が持つ書き込みだけ。取引メッセージの返信は、取引メッセージの窓口に渡す。削除の書き込みを待ち行列に入れるのは、削除の頼みだけ',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
