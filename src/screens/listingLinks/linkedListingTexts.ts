export const LINKED_LISTING_MENU_TEXTS = {
  menuTitleOf: (platform: string) => `${platform}の出品の操作`,
  linkedListingHeading: '紐付いている出品',
  openOnPlatformOf: (platform: string) => `${platform}で開く`,
  relinkLabel: '別の商品に紐付け直す',
  relinkHint: 'この出品の紐付け先を、別の商品に変更します',
  splitLabel: '紐付けを解除する',
  splitHint: '出品された状態のまま、別の商品として作成します',
} as const;

export const SPLIT_CONFIRMATION_TEXTS = {
  titleOf: (platform: string) => `${platform}の出品の紐付けを解除しますか`,
  listingStaysOf: (platform: string) =>
    `${platform}の出品は出品された状態のまま残り、別の商品として作成します。`,
  newProductWithStockOne:
    '新しい商品は、この出品の現在の商品名・説明・価格で作成します。在庫は 1 です。',
  newProductWithEnteredStock:
    '新しい商品は、この出品の現在の商品名・説明・価格で作成します。在庫は、下の「新しい商品の在庫」の数量です。',
  imageCopied: '画像は、この商品の画像をコピーします。',
  imageCopiedHintOf: (platform: string) =>
    `${platform}の出品の画像と違うときは、解除の後に新しい商品の画面で修正してください。バージョン 5.0.5 より前に紐付けた出品は、紐付けたときに${platform}の商品名・説明・画像がこの商品の内容に変更されています。新しい商品もその内容で作成します。`,
  stockNotLinked: '紐付けを解除した商品は在庫連動されません。',
  sourceStockUnchanged: 'この商品の在庫は変わりません。',
  sourceStockWithSales:
    'この出品で売れた分をこの商品の在庫に戻すときは、下の「この商品の在庫」を修正してください。',
  zeroStockOf: (platform: string) =>
    `${platform}の出品は売り切れのため、新しい商品は在庫 0 で作成します。販売を再開するときは、新しい商品の在庫を入力してください。`,
  crossListingRelistedOf: (platform: string) =>
    `解除すると、Selvio がこの商品を${platform}に再出品します。`,
  newProductStockLegend: '新しい商品の在庫',
  newProductStockHintOf: (platform: string) => `${platform}に出品中の数量を入力済みです。`,
  sourceProductStockLegend: 'この商品の在庫',
  sourceProductStockHint: '現在の在庫を入力済みです。',
  stocksChanged: '在庫が変わりました。数量をご確認のうえ、再度お試しください。',
  unnamedVariation: '名前の無い種類',
  confirmLabel: '紐付けを解除する',
  sendingLabel: '送信中…',
} as const;

export const SPLIT_DONE_TEXTS = {
  splitOf: (platform: string) =>
    `紐付けを解除し、${platform}の出品を別の商品として作成しました。商品名・説明・画像をご確認ください。`,
  movedElsewhereOf: (platform: string) =>
    `${platform}の出品は、すでに別の商品に移っています。その商品の在庫をご確認ください。`,
  openSourceProductLabel: '元の商品を開く',
} as const;

export const BUNDLE_AS_LINK_TARGET_TEXT =
  'まとめ商品には、ほかの出品を紐付けられません。まとめる前の商品に紐付けてください。';

export const RELINK_TEXTS = {
  windowTitle: '別の商品に紐付け直す',
  targetProductLegend: '紐付け先の商品',
  variationTargetLegend: '種類の紐付け先',
  variationTargetOf: (rowLabel: string) => `${rowLabel}の紐付け先`,
  descriptionOf: (platform: string, from: string, to: string) =>
    `${platform}の出品を「${from}」から「${to}」に紐付け直します。`,
  zeroStockQuestion: '紐付け直すと在庫が 0 になる種類があります。種類ごとに選んでください。',
  emptiedSourceTrashedOf: (product: string) =>
    `紐付け直した後、「${product}」に出品も売れた記録も残らないときは、ゴミ箱に移します。`,
  confirmLabel: '紐付け直す',
  movedListing: '今から紐付け直す出品',
  relinkedOf: (platform: string, product: string) =>
    `${platform}の出品を「${product}」に紐付け直しました。`,
  sourceTrashedOf: (product: string) =>
    `出品が無くなった「${product}」は、ゴミ箱に移しました。ゴミ箱から元に戻せます。`,
  otherProductListingsHeading: 'ほかの商品に紐付いた出品',
  currentLinkTargetOf: (product: string) => `現在の紐付け先: ${product}`,
  otherListingRelinkLabel: '紐付け直す',
  otherListingRelinkAccessibleName: 'この商品に紐付け直す',
  noOtherProductListings: '紐付け直せる出品がありません',
} as const;
