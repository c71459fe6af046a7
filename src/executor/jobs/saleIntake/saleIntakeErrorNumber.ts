import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

const PROGRAM_ERROR_GUIDE =
  '未確定: お客様の画面の文は、受付の二次確認の仕事を組み立てるときに決める。Selvio のプログラムの誤りなので、お客様に直してもらうことは無い。エラー番号と、売れた商品と、起きた日時を聞いて開発に渡す';

export const SaleIntakeErrorNumber = {
  SALE_READING_UNDETERMINED: {
    number: 'E-SALEINTAKE-001',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '売れたかを見る答えは読めたが、アダプタの売れた読みの表が「分からない」とした。答えの値が、売れた・売れていないのどちらの行にも当たらない',
    howToFix:
      '本物の答えで測った値の行をアダプタの表に足す（測っていない値は足さない）。サーバは分からない確かめを数え、5 回目で受付を確かめられない（UNCONFIRMED）とし、お客様が「売れた」か「売れていない」を選ぶまでそのままにする',
    customerGuide:
      '未確定: お客様の画面の文は、確かめられない売却の知らせを作るときに決める。Selvio がフリマの画面から売れたかを読み取れなかったので（5 回続くと確かめられないの知らせが出る）、フリマの取引の画面で売れたかを確かめてもらい、売れていれば「売れた」、売れていなければ「売れていない」を選んでもらう',
  },
  SALE_INTAKE_NOT_NEEDING_CONFIRMATION: {
    number: 'E-SALEINTAKE-002',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '二次確認の要らない受付 {saleIntakeId} が渡された（detectedVia={detectedVia}、platformHasVariants={platformHasVariants}）。確かめるのは、種類の無いフリマの売れた一覧で見つけた受付だけ',
    howToFix:
      'サーバの受け取りが、種類のあるフリマの受付や、突き合わせ・取り下げで見つけた受付を渡していないかを見る。端末では、受け取りの答えの写しを見る',
    customerGuide: PROGRAM_ERROR_GUIDE,
  },
  EXTERNAL_SALE_ID_EMPTY_IN_SALE_READING: {
    number: 'E-SALEINTAKE-003',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '受付 {saleIntakeId} の読みが、空の文字の externalSaleId で SOLD とした（ID は読めた文字か、読めないときの null）',
    howToFix:
      'アダプタは、取引の ID を読めないときに空の文字でなく null を返す（サーバは空の ID を断る）',
    customerGuide: PROGRAM_ERROR_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
