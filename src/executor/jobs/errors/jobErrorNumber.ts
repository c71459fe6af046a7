import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const JobErrorNumber = {
  KEPT_LISTING_FIELD_NOT_OBSERVED: {
    number: 'E-JOB-510',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'decidePageSyncSending: 出品中のページの値を残す項目を、送る直前の読みで読めなかったので、内容を反映しなかった（売れた後の取り下げなどは送る）',
    howToFix:
      'アダプタの送る直前の読み（observedListingFields）が、その項目を読んでいるかを確かめる',
    customerGuide:
      '設定されている配送方法を読み取れませんでした。\n商品ページで{フリマの名前}の配送方法を選択して保存してください。\n解決しない場合は、エラー番号（E-JOB-510）を添えてお問い合わせください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
