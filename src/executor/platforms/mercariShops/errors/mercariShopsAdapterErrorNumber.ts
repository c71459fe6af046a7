import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const MERCARI_SHOPS_PROGRAM_FAULT_GUIDE =
  '未確定: お客様の画面の文は、フリマの操作の失敗を画面に出す段で決める。Selvio のプログラムの誤りなので、お客様に直してもらうことは無い。エラー番号と、メルカリShopsで操作した商品と、起きた日時を聞いて開発に渡す';

const programFault = <Number extends string>(
  number: Number,
  whatHappened: string,
  howToFix: string,
) => ({
  number,
  category: ErrorCategory.CALLER_MISTAKE,
  whatHappened,
  howToFix,
  customerGuide: MERCARI_SHOPS_PROGRAM_FAULT_GUIDE,
});

export const MercariShopsAdapterErrorNumber = {
  SHOPS_PAGE_RESUME_NOT_AVAILABLE: programFault(
    'E-ADAPTER-201',
    'ページの再開を頼まれた（{externalItemId}）。メルカリShopsのページは在庫を 0 にして終え、公開のままなので、再開は無い',
    '送る計画か、サーバの求めるページの状態が、在庫のあるページに再開を頼んでいる。バリエーションごとに在庫を増やす',
  ),
  /** Retired: never raised, and its number is not used again. */
  SHOPS_CONTENT_SENDING_NOT_BUILT: programFault(
    'E-ADAPTER-202',
    '廃止した番号（ページの内容を送れなかった）',
    '内容は、ページの更新で送る',
  ),
  SHOPS_VARIANT_PRICES_NOT_SAME: programFault(
    'E-ADAPTER-203',
    '出品する商品にバリエーションが無いか、価格がそろっていない（{variantPrices}）',
    'メルカリShopsの価格は商品に 1 つ。サーバの内容で、すべてのバリエーションを同じ価格にする',
  ),
  SHOPS_SHIPPING_ORIGIN_NOT_SENDABLE: programFault(
    'E-ADAPTER-204',
    '出品する商品の発送元が 47 都道府県のどれでもない（{originPrefecture}）',
    'サーバは、未定の発送元をメルカリShopsでは断り、都道府県を HOKKAIDO から OKINAWA の名前で渡す',
  ),
  /** Retired: never raised, and its number is not used again. */
  SHOPS_VARIATION_REMOVAL_NOT_BUILT: programFault(
    'E-ADAPTER-205',
    '廃止した番号（ページのバリエーションを消せなかった）',
    'バリエーションは、ページの更新で消す',
  ),
  /** Retired: never raised, and its number is not used again. */
  SHOPS_IMAGE_SENDING_ON_PAGE_NOT_BUILT: programFault(
    'E-ADAPTER-206',
    '廃止した番号（ページの画像を送れなかった）',
    '画像は、ページの更新で送る',
  ),
  SHOPS_PAGE_CONTENT_VALUE_NOT_SENDABLE: programFault(
    'E-ADAPTER-207',
    'ページに送る {contentItemName} の値 {contentValue} に当たるメルカリShopsの値が無い',
    '状態は未設定を除く 6 つ、送料の負担は SELLER か BUYER、発送までの日数は 3 つ、発送元は 47 都道府県のどれかにする。出品項目には文字の category_id と ship_method が要る',
  ),
  SHOPS_PAGE_VARIATION_PRICES_NOT_SAME: programFault(
    'E-ADAPTER-208',
    'ページに送るバリエーションの価格がそろっていない（{variationPrices}）',
    'メルカリShopsの価格は商品に 1 つ。サーバの内容で、すべてのバリエーションを同じ価格にする',
  ),
  SHOPS_VARIATION_TO_ADD_WITHOUT_QUANTITY: programFault(
    'E-ADAPTER-209',
    '足すバリエーションに送る在庫が無い（{variationId}）',
    '送る計画に、足すすべてのバリエーションの在庫を入れる',
  ),
  SHOPS_PRODUCT_DELETION_WITHOUT_PAGE_END: programFault(
    'E-ADAPTER-210',
    'ページを終えない計画で、商品の削除を頼まれた（{externalItemId} の {pageOperation}）。メルカリShopsには何も送っていない',
    '削除は、在庫のあるページを終えるときだけ頼む',
  ),
  SHOPS_PRODUCT_UPDATE_NOT_REFLECTED: {
    number: 'E-ADAPTER-211',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'UpdateProductV2 は成功と答えたが、確かめの読み取りで、バリエーションか在庫が送ったものと違うか、商品に新しい注文がある',
    howToFix:
      '読んでから送るまでに在庫の版が（売れたなどで）進み、更新が黙って捨てられた見込み。VERSION_CHANGED として返し、注文も含めて読み直してすぐに送り直す。同じ出品で繰り返すなら、記録で、確かめた在庫と送った在庫を比べる',
    customerGuide:
      'メルカリShopsに商品の変更が反映されませんでした。\nSelvio がもう一度送ります。\n解決しない場合は、メルカリShopsの商品の画面で在庫数を確かめ、エラー番号（E-ADAPTER-211）を添えてお問い合わせください。',
  },
} as const satisfies Readonly<Record<string, ErrorNumberEntry>>;
