import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';

export type NoticeWithHint = { readonly text: string; readonly hint: string | null };

/** Why nothing can be imported or linked; null when it can. */
export function describeImportStarting(arePlatformTraitsRead: boolean): CustomerNotice | null {
  return arePlatformTraitsRead
    ? null
    : noticeOfError(ImportScreenErrorNumber.IMPORT_STARTING_NOT_CONNECTED);
}

/** What changes on the marketplace when a listing is linked to a product. */
export function noticesBeforeLinking({
  platformName,
  hasQuantity,
  hasVariants,
  hasSeveralVariations,
}: {
  readonly platformName: string;
  /** The marketplace keeps a quantity. */
  readonly hasQuantity: boolean;
  /** One page of the marketplace shows all variations. */
  readonly hasVariants: boolean;
  /** Of the product. */
  readonly hasSeveralVariations: boolean;
}): readonly NoticeWithHint[] {
  return [
    hasSeveralVariations
      ? CONTENT_NOTICES_OF_SEVERAL_VARIATIONS[hasVariants ? 'onOnePage' : 'apart']
      : contentNoticeOf(platformName),
    ...CONDITION_AND_PRICE_NOTICES,
    ...(hasQuantity
      ? [
          {
            text: '在庫と数量が違うときは、出品の詳細を読み込んだ後に、どちらにするかを選びます。',
            hint: null,
          },
        ]
      : []),
  ];
}

const CONTENT_NOTICES_OF_SEVERAL_VARIATIONS = {
  onOnePage: {
    text: 'この商品には種類が 2 つ以上あるため、この出品の商品名・説明は Selvio の商品の内容に変わります。画像は変わりません。',
    hint: null,
  },
  apart: {
    text: '紐付けても、この出品の商品名・説明・画像は変わりません。Selvio の商品と違う商品名・説明は、選んだ種類の「タイトルと説明」に保存します。',
    hint: '選んだ種類がほかのフリマで出品中のときは、保存しません。あとで Selvio の商品を変更したときに、この出品の商品名・説明も Selvio の内容に変わります。',
  },
} satisfies Record<string, NoticeWithHint>;

function contentNoticeOf(platformName: string): NoticeWithHint {
  const overrideName = `「${platformName}だけのタイトル・説明」`;
  return {
    text: `紐付けても、この出品の商品名・説明・画像・種類名は変わりません。Selvio の商品と違う商品名・説明は、${overrideName}に保存します。`,
    hint: `${overrideName}がある出品には、あとで Selvio の商品名・説明を変更しても反映されません。反映するときは、商品の画面でこの欄を空にしてください。画像は、あとで Selvio の商品の画像を変更したときに、${platformName}の画像も変わります。`,
  };
}

export function noticesBeforeBundling(): readonly NoticeWithHint[] {
  return [
    {
      text: 'まとめても、それぞれの出品の商品名・説明・画像は変わりません。Selvio の商品は、選んだ出品の内容で作成します。',
      hint: 'Selvio の商品と違う商品名・説明は、フリマごとの「フリマだけのタイトル・説明」に（種類が 2 つ以上ある商品では、種類の「タイトルと説明」に）保存します。あとで Selvio の商品名・説明を変更しても、この欄がある出品には反映されません。反映するときは、商品の画面でこの欄を空にしてください。',
    },
    ...CONDITION_AND_PRICE_NOTICES,
  ];
}

const CONDITION_AND_PRICE_NOTICES: readonly NoticeWithHint[] = [
  {
    text: '商品の状態が違うときは、Selvio の商品の状態に変わります。',
    hint: 'SKU・JAN コードも Selvio の商品の内容になります。',
  },
  { text: '価格が違うときは、どちらにするかを後で選びます。', hint: null },
];
