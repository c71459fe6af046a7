import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** Retired numbers stay and are never reused. */
export const SalesScreenErrorNumber = {
  BUNDLE_LINKING_NOT_CONNECTED: {
    number: 'E-SCREEN-981',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '廃止: 売却の画面に、まとめ商品の出品を読む口が無かった（今は口を渡しているので、無い画面では E-SCREEN-991 を出す）',
    howToFix: '廃止した番号。使い回さない',
    customerGuide:
      'まとめ商品として紐付けるのは、この画面ではまだ使えません。商品に紐付けるか、対象外にしてください。',
  },
  LINK_TARGET_WITHOUT_VARIATION: {
    number: 'E-SCREEN-982',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'planSaleIntakeLinkVariation: 紐付ける先に選んだ商品 {productId} に、削除していない種類が無い',
    howToFix:
      'アプリの誤りではない。種類のある商品を選んでもらうか、種類を足してから紐付けてもらう',
    customerGuide: 'この商品には紐付けられる種類がありません。ほかの商品を選んでください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
