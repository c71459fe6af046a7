import { reasonTextOf } from '../notices/operationResultPolicy.ts';

/** Why the preview of a bulk operation leaves a product out. */
export enum BulkTargetDeclineReason {
  NOTHING_TO_WITHDRAW = 'NOTHING_TO_WITHDRAW',
  NO_PLATFORM_TO_SELL = 'NO_PLATFORM_TO_SELL',
  NO_LISTING_SETTING_ON_PLATFORM = 'NO_LISTING_SETTING_ON_PLATFORM',
  AUTO_RELIST_NOT_ALLOWED_ON_PLATFORM = 'AUTO_RELIST_NOT_ALLOWED_ON_PLATFORM',
  SELLING_NOT_ALLOWED_ON_PLATFORM = 'SELLING_NOT_ALLOWED_ON_PLATFORM',
  PRODUCT_ON_SALE = 'PRODUCT_ON_SALE',
  NO_WAITING_LISTING_TASK = 'NO_WAITING_LISTING_TASK',
  TRASHING_PRODUCT_ALREADY_TRASHED = 'TRASHING_PRODUCT_ALREADY_TRASHED',
  TRASHING_LISTING_IN_PROGRESS = 'TRASHING_LISTING_IN_PROGRESS',
  TRASHING_PRODUCT_ABSENT = 'TRASHING_PRODUCT_ABSENT',
  TAGS_AND_MEMO_NOTHING_TO_CHANGE = 'TAGS_AND_MEMO_NOTHING_TO_CHANGE',
  TAGS_AND_MEMO_PRODUCT_TRASHED = 'TAGS_AND_MEMO_PRODUCT_TRASHED',
  TAGS_AND_MEMO_PRODUCT_ABSENT = 'TAGS_AND_MEMO_PRODUCT_ABSENT',
  STOCK_MULTIPLE_VARIATIONS = 'STOCK_MULTIPLE_VARIATIONS',
  STOCK_BUNDLE_VARIATION = 'STOCK_BUNDLE_VARIATION',
  STOCK_WOULD_BE_NEGATIVE = 'STOCK_WOULD_BE_NEGATIVE',
  STOCK_ALREADY_AS_REQUESTED = 'STOCK_ALREADY_AS_REQUESTED',
  STOCK_WOULD_EXCEED_LIMIT = 'STOCK_WOULD_EXCEED_LIMIT',
  STOCK_PRODUCT_TRASHED = 'STOCK_PRODUCT_TRASHED',
  STOCK_NO_VARIATION = 'STOCK_NO_VARIATION',
  CATEGORY_ALREADY_SET = 'CATEGORY_ALREADY_SET',
  NO_SUGGESTED_CATEGORY = 'NO_SUGGESTED_CATEGORY',
  PRICE_CHANGE_PRODUCT_ABSENT = 'PRICE_CHANGE_PRODUCT_ABSENT',
  PRICE_AGREED_FOR_BUNDLE = 'PRICE_AGREED_FOR_BUNDLE',
  RESTORING_PRODUCT_ABSENT = 'RESTORING_PRODUCT_ABSENT',
  RESTORING_PRODUCT_NOT_IN_TRASH = 'RESTORING_PRODUCT_NOT_IN_TRASH',
  RESTORING_SKU_CODE_IN_USE = 'RESTORING_SKU_CODE_IN_USE',
  DELETION_PRODUCT_ABSENT = 'DELETION_PRODUCT_ABSENT',
  DELETION_PRODUCT_NOT_IN_TRASH = 'DELETION_PRODUCT_NOT_IN_TRASH',
  DELETION_PAGE_NOT_ENDED = 'DELETION_PAGE_NOT_ENDED',
  DELETION_TASK_REMAINING = 'DELETION_TASK_REMAINING',
  DELETION_LINK_REQUEST_PENDING = 'DELETION_LINK_REQUEST_PENDING',
  DELETION_COMMENT_TASKS_WAITING = 'DELETION_COMMENT_TASKS_WAITING',
}

/** Has a text for every reason, also for one that only the server knows yet. */
export function declinedReasonTextOf(reason: string): string {
  return knownDeclinedReasonTextOf(reason) ?? UNKNOWN_DECLINED_REASON_TEXT;
}

export function knownDeclinedReasonTextOf(reason: string): string | null {
  return reasonTextOf(TEXT_BY_PREVIEW_REASON, reason) ?? reasonTextOf(TEXT_BY_ITEM_REASON, reason);
}

/** For a reason that this version does not know. */
export const UNKNOWN_DECLINED_REASON_TEXT = 'この操作の対象外です。';

const TEXT_BY_PREVIEW_REASON: Readonly<Record<BulkTargetDeclineReason, string>> = {
  NOTHING_TO_WITHDRAW: '取り下げる出品がありません。',
  NO_PLATFORM_TO_SELL:
    '選んだフリマのどれにも出品できません。在庫がない、設定が足りないなどの理由は、商品の画面で確かめてください。',
  NO_LISTING_SETTING_ON_PLATFORM: 'このフリマの出品の設定がない商品です。',
  AUTO_RELIST_NOT_ALLOWED_ON_PLATFORM: 'このフリマには自動再出品がありません。',
  SELLING_NOT_ALLOWED_ON_PLATFORM: 'このフリマでは出品できません。',
  PRODUCT_ON_SALE: '出品中の商品です。',
  NO_WAITING_LISTING_TASK: '予約時刻を変えられる出品の予定がありません。',
  TRASHING_PRODUCT_ALREADY_TRASHED: 'すでにゴミ箱に入っています。',
  TRASHING_LISTING_IN_PROGRESS: '出品の処理中です。処理が終わってから操作してください。',
  TRASHING_PRODUCT_ABSENT: 'この商品は見つかりません。',
  TAGS_AND_MEMO_NOTHING_TO_CHANGE: '変えるタグやメモがありません。',
  TAGS_AND_MEMO_PRODUCT_TRASHED: 'ゴミ箱にある商品は変えられません。',
  TAGS_AND_MEMO_PRODUCT_ABSENT: 'この商品は見つかりません。',
  STOCK_MULTIPLE_VARIATIONS:
    '種類が複数あるため、一括では在庫を変えられません。商品の画面で種類ごとに変えてください。',
  STOCK_BUNDLE_VARIATION:
    'まとめ商品の在庫は直接変えられません。中身の商品の在庫を変えてください。',
  STOCK_WOULD_BE_NEGATIVE: '在庫が足りないため、減らせません。',
  STOCK_ALREADY_AS_REQUESTED: 'すでに指定の在庫です。',
  STOCK_WOULD_EXCEED_LIMIT: '在庫が多すぎるため、増やせません。',
  STOCK_PRODUCT_TRASHED: 'ゴミ箱の商品の在庫は変えられません。',
  STOCK_NO_VARIATION: '在庫を変える商品が見つかりません。',
  CATEGORY_ALREADY_SET: 'カテゴリが既に入っている商品です。',
  NO_SUGGESTED_CATEGORY: 'おすすめのカテゴリがない商品です。',
  PRICE_CHANGE_PRODUCT_ABSENT: 'この商品は見つかりません。',
  PRICE_AGREED_FOR_BUNDLE:
    'まとめ商品の価格は、買い手に承諾した価格のままにします。変えるときは、商品の画面で変えてください。',
  RESTORING_PRODUCT_ABSENT: 'この商品は見つかりません。',
  RESTORING_PRODUCT_NOT_IN_TRASH: 'この商品はゴミ箱にありません。',
  RESTORING_SKU_CODE_IN_USE:
    '同じ SKU を使っている商品があるため、元に戻せません。SKU を変更してから元に戻してください。',
  DELETION_PRODUCT_ABSENT: 'この商品は見つかりません。',
  DELETION_PRODUCT_NOT_IN_TRASH: 'この商品はゴミ箱にありません。',
  DELETION_PAGE_NOT_ENDED:
    '出品中のフリマがあるため、削除できません。先に出品を取り下げてください。',
  DELETION_TASK_REMAINING:
    '出品やフリマへの反映の処理が残っているため、削除できません。処理が終わってから削除してください。',
  DELETION_LINK_REQUEST_PENDING: '取り込みの紐付けが残っているため、削除できません。',
  DELETION_COMMENT_TASKS_WAITING:
    '送信を待っているコメントがあるため、まとめて削除できません。商品の画面から削除してください。',
};

/** Why an item was declined while the operation was carried out, in the server's words. */
const TEXT_BY_ITEM_REASON: Readonly<Record<string, string>> = {
  ACCOUNT_CANNOT_SELL: 'このフリマでは出品できません。',
  ACCOUNT_RELEASED: 'このフリマのアカウントは解除されています。',
  ALREADY_ON_SALE: 'すでに出品中です。',
  AUTO_RELIST_DISABLED: '自動再出品が OFF のため、出品しませんでした。',
  AWAITING_STOCK: '在庫が足りないため、在庫待ちにしました。',
  BULK_OPERATION_ABORTED: '一括操作を中止したため、送りませんでした。',
  BUNDLE_PRODUCT: 'まとめ商品は一括では出品できません。',
  CANCELLED_BY_SELLER: '出品の予定を取り消しました。',
  CODE_CLEARING_NOT_CONFIRMED: 'SKU・JAN が消えることを確かめていないため、変えませんでした。',
  ENTERED_ZERO: '在庫の割り当てで、このフリマの数が 0 です。',
  FINAL_PRICE_OUTSIDE_PLATFORM_RANGE: '価格がフリマで出品できる範囲の外になります。',
  IMAGE_SELECTION_NOT_ALLOWED: 'このフリマでは画像を選べません。',
  LISTED_ON_OTHER_PAGE: 'ほかの出品で販売中です。',
  LISTING_AWAITING_ITEM_ID: 'フリマの出品と紐付けている途中のため、出品しませんでした。',
  LISTING_IN_PROGRESS: '出品の処理中です。処理が終わってから操作してください。',
  LISTING_PAGE_ENDED: 'この出品は終わっています。',
  LISTING_SETTING_ABSENT: 'このフリマの出品の設定がない商品です。',
  LISTING_SOLD_OR_ENDED:
    'この出品は売れた（終わった）ので、取り込めません。売れた出品は、未取り込みの出品の売却の一覧の「商品に紐付ける」から商品に紐付けると、在庫に反映されます。',
  LISTING_STATE_CHANGED: '出品の状態が変わったため、送りませんでした。',
  LISTING_SWITCH_ABSENT: 'このフリマの出品が見つかりません。',
  LISTING_SWITCH_NOT_OF_PRODUCT: 'このフリマの出品が見つかりません。',
  LISTING_TASK_CANNOT_EXIST: '出品の条件を満たさないため、再出品できません。',
  LISTING_TASK_DELETED: '出品の予定が取り消されました。',
  LISTING_TASK_REMAINING: '出品の予定がすでにあります。',
  LISTING_TRACKED_AS_OTHER_PRODUCT:
    'この商品と同じ出品が、ほかの商品の出品として記録されているため、出品しませんでした。',
  NOT_IN_PRIORITY_ORDER: '在庫の割り当てで、このフリマに出さない設定です。',
  NO_LISTED_VARIATION_ON_PAGE: '販売中の出品がありません。',
  NO_PAGE_ON_PLATFORM_WITH_PUBLIC_COMMENTS: 'コメント欄のあるフリマに出品がありません。',
  NO_PAGE_TO_RELIST: '再出品する出品がありません。',
  OUT_OF_STOCK: '在庫が 0 のため、出品しませんでした。',
  PAGE_NOT_ON_SALE_NOR_EXPIRED: '出品中でも期間切れでもない出品です。',
  PAGE_TO_REPLACE_ENDED_EXTERNALLY: '再出品する前の出品が、フリマですでに終わっていました。',
  PLATFORM_ACCOUNT_RELEASED: 'このフリマのアカウントは解除されています。',
  PLATFORM_HAS_QUANTITY: '数量を持つフリマの出品は再出品しません。',
  PLATFORM_NOT_SELECTED: 'このフリマは利用するフリマに選ばれていません。',
  PLATFORM_PRICE_NOT_ENABLED: 'フリマ別の価格を使う設定になっていません。',
  PLATFORM_UNAVAILABLE: 'このフリマは今は使えません。',
  PREVIOUSLY_LINKED_LISTING_IN_BULK: '前に紐付いていた商品があります。1 件ずつ取り込んでください。',
  PREVIOUSLY_LINKED_LISTING_NOT_CONFIRMED:
    '前に紐付いていた商品があります。新しい商品にするかを選んでから取り込んでください。',
  PRODUCT_ABSENT: 'この商品は見つかりません。',
  PRODUCT_DELETED: 'この商品は削除されています。',
  PRODUCT_DELETING_PAGE_COUNT_CHANGED:
    '削除になる出品の数が変わりました。商品の画面で確かめ直してください。',
  PRODUCT_DELETION_NOT_CONFIRMED:
    '商品ごと削除になる出品のため、一括では取り下げませんでした。商品の画面で確かめてから取り下げてください。',
  PRODUCT_IMAGE_ABSENT: '選んだ画像が見つかりません。',
  PRODUCT_IMAGE_NOT_OF_PRODUCT: '選んだ画像が見つかりません。',
  PRODUCT_NOT_ACTIVE: 'ゴミ箱にある商品です。',
  PRODUCT_TRASHED: 'ゴミ箱にある商品です。',
  REQUIRED_VARIATION_NAME_REMOVED: '種類名が要るフリマで、種類名が空になります。',
  SHIPPING_METHOD_NOT_USABLE_WITH_PAYER:
    'この商品のこのフリマだけの送料の負担では使えない配送方法のため、変更しませんでした。',
  SHIPPING_VALUE_NOT_ACCEPTED: 'このフリマで使えない配送の設定です。',
  SIMILAR_CANDIDATES_BEING_CHECKED:
    '同一商品がないか確認中です。確認が終わってから、再度取り込んでください。',
  SIMILAR_CANDIDATES_NOT_CONFIRMED:
    '似ている商品があります。紐付けるか、新しい商品にするかを選んでから取り込んでください。',
  SKU_CODE_IN_USE: 'この SKU はほかの商品で使われています。',
  SOURCE_PRODUCT_ABSENT: 'コピー元の商品が見つかりません。',
  SWITCH_OFF: 'このフリマの出品が OFF のため、出品しませんでした。',
  TOO_MANY_SELECTED_IMAGES: '選んだ画像が多すぎます。',
  UNENDED_PAGE_ON_LISTING_SETTING: 'すでに出品中のページがあります。',
  UNENDED_PAGE_ON_PLATFORM: 'このフリマにこの商品の出品がまだあるため、出品しませんでした。',
  VARIATION_ABSENT: 'この商品の種類が見つかりません。',
  VARIATION_DELETED: '種類が削除されたため、出品しませんでした。',
  VARIATION_NAME_ABSENT: '種類名の無い種類があるため、出品できません。',
  VARIATION_NOT_OF_PRODUCT: 'この商品の種類が見つかりません。',
  ZERO_STOCK_LINK_NOT_ANSWERED:
    '紐付ける種類の在庫が 0 です。在庫を入れるかを選んでから紐付けてください。',
};
