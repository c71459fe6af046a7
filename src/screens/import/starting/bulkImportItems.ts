import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { BulkImportDeclineReason, type BulkImportStarted } from '../importRecords.ts';

export function noticeOfDeclinedImportItem({
  declineReason,
  errorNumber,
}: BulkImportStarted['declinedItems'][number]): CustomerNotice {
  return { text: DECLINE_TEXTS[declineReason], errorNumber };
}

const DECLINE_TEXTS: Readonly<Record<BulkImportDeclineReason, string>> = {
  [BulkImportDeclineReason.PLATFORM_UNAVAILABLE]: 'このフリマは、いま出品を受け付けていません。',
  [BulkImportDeclineReason.PLATFORM_NOT_SELECTED]: '利用するフリマに選んでいないフリマの出品です。',
  [BulkImportDeclineReason.ACCOUNT_RELEASED]: 'アカウントを解除したフリマの出品です。',
  [BulkImportDeclineReason.PREVIOUSLY_LINKED_LISTING_IN_BULK]:
    '前に紐付いていた商品があります。1 件ずつ取り込んでください。',
  [BulkImportDeclineReason.PREVIOUSLY_LINKED_LISTING_NOT_CONFIRMED]:
    '前に紐付いていた商品があります。新しい商品にするかを選んでから取り込んでください。',
  [BulkImportDeclineReason.ZERO_STOCK_LINK_NOT_ANSWERED]:
    '紐付ける種類の在庫が 0 です。在庫を入れるかを選んでから紐付けてください。',
  [BulkImportDeclineReason.SIMILAR_CANDIDATES_BEING_CHECKED]:
    '同一商品がないか確認中です。確認が終わってから、再度取り込んでください。',
  [BulkImportDeclineReason.SIMILAR_CANDIDATES_NOT_CONFIRMED]:
    '似ている商品があります。紐付けるか、新しい商品にするかを選んでから取り込んでください。',
};
