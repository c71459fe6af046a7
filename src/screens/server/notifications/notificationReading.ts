import { AttentionSubjectKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  FailureRetryOperationKind,
  NotificationKind,
  type ScreenNotification,
  type SoldNotice,
  SoldNoticePlatformState,
  unsellableBundleReasonOf,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import {
  type EveryFieldOf,
  isBodyObject,
  objectsOf,
} from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

/** A server that is newer than this version may name kinds, subjects and states that are unknown here. */
export const notificationOf: BodyReader<EveryFieldOf<ScreenNotification>> = (
  notification,
  reading,
) => {
  const notificationKind = reading.openChoiceOf(
    notification,
    'notification_kind',
    NotificationKind,
  );
  const product = reading.nullableObjectOf(notification, 'product');
  const platform = reading.nullableObjectOf(notification, 'platform');
  const soldNotice = reading.ifPresent(notification, 'sold_notice', reading.nullableObjectOf);
  return {
    notificationKind,
    notificationId: reading.integerOf(notification, 'notification_id'),
    isInformational: reading.booleanOf(notification, 'is_informational'),
    title: reading.textOf(notification, 'title'),
    bodyTexts: reading.textListOf(notification, 'body_texts'),
    createdAt: reading.timeOf(notification, 'created_at'),
    product: product && {
      productId: reading.integerOf(product, 'product_id'),
      productName: reading.textOf(product, 'product_name'),
      coverImageUrl: reading.nullableTextOf(product, 'cover_image_url'),
    },
    platform: platform && {
      platformCode: reading.textOf(platform, 'platform_code'),
      platformName: reading.textOf(platform, 'platform_name'),
    },
    platformAccountId: reading.nullableIntegerOf(notification, 'platform_account_id'),
    unresolvedShortage: reading.nullableIntegerOf(notification, 'unresolved_shortage'),
    unlinkedSaleCount: reading.nullableIntegerOf(notification, 'unlinked_sale_count'),
    answerSubject: answerSubjectOf(notification, reading),
    saleId: reading.ifPresent(notification, 'sale_id', reading.nullableIntegerOf) ?? null,
    soldNotice: soldNotice ? soldNoticeOf(soldNotice, reading) : null,
    unsellableBundleReason:
      notificationKind === NotificationKind.BUNDLE_COMPONENT_NOT_SELLABLE
        ? unsellableBundleReasonOf(
            isBodyObject(notification.display_values)
              ? notification.display_values.not_sellable_reason
              : null,
          )
        : undefined,
    bulkFailureRetries:
      notification.bulk_failure_retries === undefined
        ? []
        : bulkFailureRetriesOf(notification, reading),
  };
};

const answerSubjectOf: BodyReader<ScreenNotification['answerSubject']> = (
  notification,
  reading,
) => {
  const subject = reading.ifPresent(notification, 'answer_subject', reading.nullableObjectOf);
  if (!subject) return null;
  const subjectKind = reading.openChoiceOf(subject, 'subject_kind', ANSWERABLE_SUBJECTS);
  const subjectId = reading.integerOf(subject, 'subject_id');
  return subjectKind && { subjectKind, subjectId };
};

const { BULK_OPERATION, BUNDLE_REQUEST, LISTING_PAGE, LISTING_TASK, SALE_CANCELLATION } =
  AttentionSubjectKind;
const ANSWERABLE_SUBJECTS = {
  LISTING_TASK,
  LISTING_PAGE,
  SALE_CANCELLATION,
  BUNDLE_REQUEST,
  BULK_OPERATION,
};

const soldNoticeOf: BodyReader<EveryFieldOf<SoldNotice>> = (notice, reading) => ({
  soldPrice: reading.nullableIntegerOf(notice, 'sold_price'),
  currency: reading.nullableTextOf(notice, 'currency'),
  stockBeforeSale: reading.nullableIntegerOf(notice, 'stock_before_sale'),
  stockAfterSale: reading.nullableIntegerOf(notice, 'stock_after_sale'),
  platformStates: objectsOf(reading, notice, 'platform_states').flatMap((platform) => {
    const state = reading.openChoiceOf(platform, 'state', SoldNoticePlatformState);
    if (!state) return [];
    return {
      platformCode: reading.textOf(platform, 'platform_code'),
      platformName: reading.textOf(platform, 'platform_name'),
      state,
    };
  }),
});

const bulkFailureRetriesOf: BodyReader<ScreenNotification['bulkFailureRetries']> = (
  notification,
  reading,
) =>
  objectsOf(reading, notification, 'bulk_failure_retries').flatMap((retry) => {
    const operationKind = reading.openChoiceOf(retry, 'operation_kind', FailureRetryOperationKind);
    const errorNumbers = reading.textListOf(retry, 'error_numbers');
    const failureCount = reading.integerOf(retry, 'failure_count');
    return operationKind ? { operationKind, errorNumbers, failureCount } : [];
  });
