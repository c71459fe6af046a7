import { PROGRAMMING_MISTAKE_GUIDE } from '#executor/jobs/errors/jobCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const BundleAcceptJobErrorNumber = {
  BUNDLE_ACCEPT_PORT_ABSENT: {
    number: 'E-BUNDLEACCEPT-001',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'まとめ買いの依頼を受け付ける口が無いフリマ {platformCode} の受け付け {bundleRequestId} を、サーバが渡した。サーバが受け付けを作るのは、まとめ買いの依頼を取るフリマだけなので、サーバの宣言とアダプタが食い違っている',
    howToFix:
      'アダプタの bundleAccept に BundleAcceptPort を付けるか、そのフリマのまとめ買いの依頼を取るのをやめる。口が無い間は、フリマを呼ばずに失敗として報告する（何も受け付けていないので、2 度受け付けることは無い）',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  BUNDLE_ACCEPT_NOT_NOTED: {
    number: 'E-BUNDLEACCEPT-002',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'まとめ買いの依頼の受け付け {bundleRequestId} を、送る前にこの PC に控えられなかったので、送らずに返した（控えずに送ると、途中で止まった後に、受け付けたかどうかが分からなくなる）',
    howToFix:
      '端末の保存の空きと、保存した値 perhapsDoneTasks.v1 の形を確かめる。サーバが同じ仕事をまた渡すので、書けるようになれば送られる',
    customerGuide:
      '未確定: お客様の画面には出さない（Selvio がまた試すので、お客様の操作は要らない）。続くと問い合わせを受けたら、PC の空き容量を確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
