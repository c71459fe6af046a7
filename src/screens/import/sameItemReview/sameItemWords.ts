import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';

/** The words of the list, the questions and the confirmation around listings of one item. */
export const SAME_ITEM_WORDS = {
  tabBeforeImport: '取り込み前',
  tabImported: '取り込み済み',
  checkSectionHeading: '始める前に確かめる',
  plainSectionHeading: 'そのまま取り込める',
  checkSectionNote:
    '同じ商品名の商品か出品があります。「取り込む」を押した後に、同一商品かを確認します。',
  lineHasSameTitleProduct: 'Selvio に同じ商品名の商品があります',
  lineHasPreviouslyLinkedProduct: '前に紐付いていた商品があります',
  lineAnsweredNewProduct: '新しい商品として取り込みます',
  pairPageTitle: '同一商品の出品をまとめる',
  pairPageLead:
    '画像を見比べて、同一商品の組を選んでください。選ばなかった組は取り込まず、一覧に残ります。',
  pairPageLeadHint: '商品名と価格が同じで、ほかに同じ商品名の商品や出品が無い組を表示しています。',
  recheckLabel: '確認する',
  pairPageSelectAll: 'このページを全部選ぶ',
  pairPageUnselectAll: 'このページの選択を外す',
  pairPageBand: 'まとめた出品は在庫連動されます。',
  pairPageBandHint:
    'それぞれの出品の商品名・説明・画像は変わりません。Selvio の商品は、左の出品の内容で作成します。',
  pairPageSkip: 'このページをスキップ',
  pairPagePrevious: '前のページ',
  pairPageNothingSelected: 'まとめる組を選んでください。',
  questionTitle: 'この出品と同一商品ですか',
  questionListingHeading: '取り込む出品',
  questionProductHeading: 'Selvio の商品',
  sameItem: '同一商品です',
  differentItem: '別の商品です',
  skip: 'スキップ',
  skipAll: '全てスキップ',
  previousQuestion: '前の 1 件',
  differentFromAll: 'どれとも別の商品です',
  notListedAnywhere: '未出品',
  previouslyLinkedMark: '前に紐付いていた商品',
  titleSame: '商品名が同じ',
  titleHeadSame: '商品名が途中まで同じ',
  titleWordsContained: '商品名に語句が追加されています',
  priceSame: '価格も同じ',
  sameUnderProduct: 'この商品に紐付けます。新しい商品は作成しません。',
  sameUnderListing: '2 つの出品をまとめて、1 つの商品にします。',
  variationChosenNext: '種類は、次の画面で選びます。',
  priceChosenLater: '価格は、取り込んだ後に商品の画面で確かめてください。',
  differentLastListing: '別々の商品として取り込みます。',
  differentLastProduct: '新しい商品として取り込みます。',
  confirmBack: '戻る',
  confirmReadingTitle: '出品を取り込む',
  confirmReading: '出品を読み込み中…',
  confirmNothingToSend:
    'すべての出品をスキップしたため、取り込む出品がありません。取り込むときは「戻る」を押してください。',
  confirmNothingLeft:
    'ほかの画面で取り込みが済んだため、取り込む出品がありません。「やめる」を押してください。',
  deferredNote: '取り込まず、一覧の「始める前に確かめる」に残ります',
  contentKeptNote:
    'まとめる・紐付ける出品の商品名・説明・画像は変わりません。商品の状態が違うときは、Selvio の商品の状態に変わります。',
  followUpReading: '読み込んでいます…',
  importOneByOne: 'この出品だけを取り込む',
  clearAnswersConfirm: '取り消す',
  clearAnswersCancel: 'やめる',
} as const;

export const CONFIRM_LINE_LABELS = {
  bundle: 'まとめて 1 つの商品にする',
  link: 'すでにある商品に紐付ける',
  newProduct: '新しい商品として取り込む',
  deferred: 'スキップ',
} as const;

export const lineHasSameTitleListingText = (platformName: string) =>
  `${platformName}に同じ商品名の出品があります`;

export const lineAnsweredBundleText = (platformNames: string) =>
  `${platformNames}の出品とまとめます`;

export const lineAnsweredLinkText = (productName: string) => `「${productName}」に紐付けます`;

export const checkAfterPressText = (count: number) =>
  `${count} 件は、押した後に確認します。スキップもできます。`;

export const pairPageSelectionText = (selected: number, total: number) =>
  `選択中 ${selected} / ${total} 組`;

export const pairPageProgressText = (page: number, pageCount: number, pairCount: number) =>
  `${page} / ${pageCount} ページ（${pairCount} 組）`;

export const pairPageMergeText = (selected: number) => `選んだ ${selected} 組をまとめる`;

export const questionListingCounterpartHeading = (platformName: string) => `${platformName}の出品`;

export const priceDifferenceText = (difference: number) => `価格が ${formatYen(difference)} 違う`;

export const differentWithRemainingText = (remaining: number) =>
  `残りの ${remaining} 件も確認します。すべて別の商品なら、新しい商品として取り込みます。`;

export const differentFromAllNote = (count: number) =>
  `同じ商品名の ${count} 件すべてと別の、新しい商品として取り込みます。`;

export const alreadyListedText = (platformName: string) =>
  `この商品は、${platformName}で既に出品中です。どちらかの出品を終えてください。`;

export const questionProgressText = (
  listingOrdinal: number,
  listingCount: number,
  counterpart: { readonly ordinal: number; readonly count: number },
) =>
  `${listingOrdinal} 件目 / ${listingCount} 件${
    counterpart.count > 1 ? `・候補 ${counterpart.ordinal} / ${counterpart.count}` : ''
  }`;

export const confirmTitleText = (count: number) => `${count} 件の出品を取り込みます`;

export const confirmBundleCountText = (groups: number, listings: number) =>
  `${groups} 組（${listings} 件）`;

export const listingCountText = (count: number) => `${count} 件`;

export const createdProductCountText = (count: number) => `新しく作成する商品は ${count} 件です。`;

export const priceDifferingText = (count: number) =>
  `価格が違う ${count} 組は、取り込んだ後に商品の画面で価格を確かめてください。`;

export const priceDifferingNamesText = (names: readonly string[]) =>
  `価格が違う商品があります。商品の画面で価格を確かめてください: ${names.join('、')}`;

export const importCountText = (count: number) => `${count} 件を取り込む`;

export const importChosenCountText = (count: number) => `選んだ ${count} 件を取り込む`;

export const importSearchedCountText = (count: number) => `検索結果の ${count} 件を取り込む`;

export const removedByOtherDeviceText = (count: number) =>
  `取り込みが済んだ ${count} 件を、一覧から除きました。`;

export const newlyPendingText = (count: number) => `確認が必要な出品が ${count} 件増えました。`;

export const clearAnswersText = (count: number) => `決めた ${count} 件を取り消す`;

export const clearAnswersQuestionText = (count: number) =>
  `決めた ${count} 件の内容を取り消しますか。取り込みはまだ始まっていません。`;

export const importStartedText = (count: number) => `${count} 件の取り込みを始めました。`;
