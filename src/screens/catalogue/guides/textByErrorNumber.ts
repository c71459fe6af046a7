import { SELVIO_SITE_ORIGIN } from '#shared/serverClient/serverBaseUrl.ts';
import { platformFailureInquiryLineOf } from './inquiryLine.ts';

const SETTLEMENT_DETAILS_NOT_SAVED = [
  '{フリマの名前}の売上の明細の一部を保存できませんでした。',
  '保存できなかった明細は、まだ会計の数字に入っていません。',
  'こちらで直しているので、お客様の操作は要りません。',
  '直ったあとの取り込みで保存されます。',
];

const SKU_IN_USE = [
  'この SKU は商品「◯◯」で使っているので、保存できませんでした。',
  '別の SKU を入力してください。',
];

/** All lines but the last, which asks to contact Selvio with the number. */
const LINES_BY_ERROR_NUMBER: Readonly<Record<string, readonly string[]>> = {
  'E-ACCOUNTING-001': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-002': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-003': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-004': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-005': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-006': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-007': [
    '売上の明細のうち n 件を保存できませんでした。',
    'この分はまだ会計の数字に入っていません。',
    'こちらで直しています。',
    '数字を急いで確かめるときはフリマの画面でご確認ください。',
  ],
  'E-ACCOUNTING-015': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-202': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-220': SETTLEMENT_DETAILS_NOT_SAVED,
  'E-ACCOUNTING-326': [
    '{行の役目}の行の{欄}は、{申告ソフト}では {上限} 字までです。',
    '「CSV の科目と摘要」で短くしてから、再度「CSV を出力する」を押してください。',
  ],
  'E-API-102': [
    'このバージョンの Selvio はご利用いただけなくなりました。',
    `ダウンロードページ（${SELVIO_SITE_ORIGIN}/download/）から新しいバージョンを入れてください。`,
  ],
  'E-BULK-317': [
    '在庫不足のため、出品を待っています。',
    '在庫が空いたら自動で出品します。',
    'すぐ出すときは在庫を増やしてください。',
  ],
  'E-LISTINGTASK-605': [
    '{フリマの名前}に出品できたか分かりませんでした。',
    '二重に出さないよう、まだ出品し直していません。',
    '{フリマの名前}の出品中の一覧に同じ商品が無ければ「もう一度出品する」を、出ていれば「この出品と紐付ける」を押してください。',
  ],
  'E-PAGE-203': [
    'フリマでこの出品が見つかりませんでした。',
    'しばらくすると、Selvio が再度確認するので、操作は要りません。',
  ],
  'E-PLATFORM-001': [
    '{フリマの名前}で処理を完了できませんでした。',
    '時間をおいてから、再度お試しください。',
  ],
  'E-PLATFORM-107': [
    '{フリマの名前}に登録している発送元住所の氏名（姓・名）が長いため、出品できませんでした（Selvio のアカウント名ではありません）。',
    '{フリマの名前}の住所一覧でこの住所の氏名を短くしてから、再度出品してください。',
  ],
  'E-PLATFORM-205': [
    '{フリマの名前}の仕様の変更により、商品の画像を送信できなかったため、{フリマの名前}への出品や内容の反映ができませんでした。',
    'Selvio を最新のバージョンに更新してから、再度お試しください。',
  ],
  'E-PRODUCT-115': SKU_IN_USE,
  'E-PRODUCT-116': SKU_IN_USE,
  'E-PRODUCT-117': [...SKU_IN_USE, '入れ替えるときは 2 回に分けて保存してください。'],
  'E-PRODUCT-501': ['この商品は削除されています。'],
  'E-RELINK-109': [
    '紐付ける種類がなくなったか、このフリマですでに出品中です。',
    '出品中なら、2 回売れないように、どちらかの出品をフリマの画面で終了してください。',
  ],
  'E-RELIST-110': [
    'この出品は今は再出品できませんでした（理由: …）。',
    '理由を確かめて、商品の画面から操作してください。',
  ],
  'E-SELLER-001': [
    '運営がこのフリマの出品を止めているので、出品できませんでした。',
    '待っている出品の予定は消えず、再開したら出ます。',
    '売れたときの在庫の連動とほかのフリマの取り下げは続きます。',
    '再開までお待ちください。',
  ],
  // "{商品名}" is the code that the seller has to type, not a placeholder.
  'E-SELLER-711': [
    'タイトルの形に {商品名} が 1 つだけ入っていないので、保存できませんでした。',
    '{商品名} を 1 つだけ入力してください。',
  ],
  'E-SELLER-714': ['この商品テンプレートは消されています。'],
  'E-SIGNAL-001': [
    'メイン PC は「{メイン PC の名前}」です。',
    'この PC からはフリマへ送りませんが、画面は使えます。',
    'この PC からフリマへ送るときは「この PC をメイン PC にする」を押してください。',
  ],
  'E-SPLIT-111': [
    '紐付けを解除できませんでした。',
    'この出品は、Selvio から取り下げを送信した後、取り下げが完了していません。{フリマの名前}で出品の状態をご確認ください。「別の商品に紐付け直す」はご利用いただけます。',
  ],
};

/** Whole texts for the server's error numbers; each holds its own number in its last line. */
export const SERVER_MISTAKE_TEXT_BY_ERROR_NUMBER: ReadonlyMap<string, string> = new Map([
  ...Object.entries(LINES_BY_ERROR_NUMBER).map(
    ([errorNumber, lines]) =>
      [errorNumber, [...lines, platformFailureInquiryLineOf(errorNumber)].join('\n')] as const,
  ),
  // Without a registration, the seller can do nothing but ask.
  [
    'E-API-002',
    'このアカウントは、Selvio の利用の登録が済んでいません。\nお手数ですが、エラー番号（E-API-002）を添えてお問い合わせください。',
  ],
]);
