import { NotificationKind } from '#screens/catalogue/notifications/notificationKinds.ts';

export enum NotificationMarkPicture {
  SHOPPING_BAG = 'shopping-bag',
  CAUTION_TRIANGLE = 'caution-triangle',
  RETURN_ARROW = 'return-arrow',
  CHAIN = 'chain',
  QUESTION = 'question',
  UPWARD_ARROW = 'upward-arrow',
  SLASHED_CIRCLE = 'slashed-circle',
  ENTRANCE_ARROW = 'entrance-arrow',
  REFRESH = 'refresh',
  BOXES = 'boxes',
  PARCEL = 'parcel',
  /** For a kind that this version doesn't know. */
  BELL = 'bell',
}

export function notificationMarkPictureOf(kind: NotificationKind | null): NotificationMarkPicture {
  return kind === null ? NotificationMarkPicture.BELL : PICTURE_BY_KIND[kind];
}

const PICTURE_BY_KIND: Readonly<Record<NotificationKind, NotificationMarkPicture>> = {
  [NotificationKind.SOLD]: NotificationMarkPicture.SHOPPING_BAG,
  [NotificationKind.PURCHASE_GREETING_NOT_SENT]: NotificationMarkPicture.SHOPPING_BAG,
  [NotificationKind.DOUBLE_SALE]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.LISTING_FAILED]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.LISTING_WARNING]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.LISTING_UNCERTAIN]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.PAGE_SYNC_WARNING]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.PAGE_PRICE_MISMATCH]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.PAGE_SYNC_FAILED]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.PAGE_LISTING_FIELD_MISMATCH]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.ONLY_NOTIFIED_FAILURES]: NotificationMarkPicture.CAUTION_TRIANGLE,
  [NotificationKind.SALE_CANCELLED]: NotificationMarkPicture.RETURN_ARROW,
  [NotificationKind.SALE_UNLINKED]: NotificationMarkPicture.CHAIN,
  [NotificationKind.SALE_UNCONFIRMED]: NotificationMarkPicture.QUESTION,
  [NotificationKind.LISTED]: NotificationMarkPicture.UPWARD_ARROW,
  [NotificationKind.PRODUCT_DELETION_AWAITING_TRADES]: NotificationMarkPicture.UPWARD_ARROW,
  [NotificationKind.VARIATION_REMOVAL_AWAITING_TRADES]: NotificationMarkPicture.UPWARD_ARROW,
  [NotificationKind.PRODUCT_RESTORED_FROM_TRASH_AT_MIGRATION]: NotificationMarkPicture.UPWARD_ARROW,
  [NotificationKind.LISTINGS_NOT_COPIED_AT_MIGRATION]: NotificationMarkPicture.UPWARD_ARROW,
  [NotificationKind.PAGE_STOPPED_EXTERNALLY]: NotificationMarkPicture.SLASHED_CIRCLE,
  [NotificationKind.CROSS_LISTING_WITHDRAWN]: NotificationMarkPicture.SLASHED_CIRCLE,
  [NotificationKind.RELIST_SKIPPED]: NotificationMarkPicture.SLASHED_CIRCLE,
  [NotificationKind.NOT_LOGGED_IN]: NotificationMarkPicture.ENTRANCE_ARROW,
  [NotificationKind.ACCOUNT_DELETED_AT_PROVIDER]: NotificationMarkPicture.ENTRANCE_ARROW,
  [NotificationKind.ACCOUNT_TAKEN_OVER]: NotificationMarkPicture.ENTRANCE_ARROW,
  [NotificationKind.UNREGISTERED_ACCOUNT_AT_MIGRATION]: NotificationMarkPicture.ENTRANCE_ARROW,
  [NotificationKind.SALES_LIST_STALLED]: NotificationMarkPicture.ENTRANCE_ARROW,
  [NotificationKind.APP_UPDATE_REQUIRED]: NotificationMarkPicture.REFRESH,
  [NotificationKind.PLATFORM_PRICES_FOLLOWED]: NotificationMarkPicture.REFRESH,
  [NotificationKind.PLATFORM_VALUES_ADOPTED]: NotificationMarkPicture.REFRESH,
  [NotificationKind.BULK_FINISHED]: NotificationMarkPicture.BOXES,
  [NotificationKind.BULK_STOPPED]: NotificationMarkPicture.BOXES,
  [NotificationKind.BUNDLE_CLOSED_UNSOLD]: NotificationMarkPicture.PARCEL,
  [NotificationKind.BUNDLE_REQUESTED]: NotificationMarkPicture.PARCEL,
  [NotificationKind.BUNDLE_MATCH_UNCONFIRMED]: NotificationMarkPicture.PARCEL,
  [NotificationKind.BUNDLE_SOURCE_REOPENED]: NotificationMarkPicture.PARCEL,
  [NotificationKind.BUNDLE_ACCEPT_FAILED]: NotificationMarkPicture.PARCEL,
  [NotificationKind.BUNDLE_ACCEPT_EXPIRED]: NotificationMarkPicture.PARCEL,
  [NotificationKind.BUNDLE_COMPONENT_NOT_SELLABLE]: NotificationMarkPicture.PARCEL,
};
