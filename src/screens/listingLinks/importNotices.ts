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
  isContentReplaced,
}: {
  readonly platformName: string;
  /** The marketplace keeps a quantity. */
  readonly hasQuantity: boolean;
  /** One page shows all variations of the product. */
  readonly isContentReplaced: boolean;
}): readonly NoticeWithHint[] {
  const overrideName = `「${platformName}だけのタイトル・説明」`;
  return [
    isContentReplaced
      ? {
          text: 'この商品には種類が 2 つ以上あるため、この出品の商品名・説明は Selvio の商品の内容に変わります。画像は変わりません。',
          hint: null,
        }
      : {
          text: `紐付けても、この出品の商品名・説明・画像・種類名は変わりません。Selvio の商品と違う商品名・説明は、${overrideName}に保存します。`,
          hint: `${overrideName}がある出品には、あとで Selvio の商品名・説明を変更しても反映されません。反映するときは、商品の画面でこの欄を空にしてください。画像は、あとで Selvio の商品の画像を変更したときに、${platformName}の画像も変わります。`,
        },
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

export function noticesBeforeBundling(): readonly NoticeWithHint[] {
  return [
    {
      text: 'まとめても、それぞれの出品の商品名・説明・画像は変わりません。Selvio の商品は、選んだ出品の内容で作成します。',
      hint: 'Selvio の商品と違う商品名・説明は、フリマごとの「フリマだけのタイトル・説明」に保存します。あとで Selvio の商品名・説明を変更しても、この欄がある出品には反映されません。反映するときは、商品の画面でこの欄を空にしてください。',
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
