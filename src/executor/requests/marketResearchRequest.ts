import {
  asReceived,
  type Check,
  eitherOf,
  exactly,
  isAnyText,
  isCount,
  isNonEmptyText,
  isPositiveWholeNumber,
  isReadableTimeText,
  listOf,
  nullOr,
  oneOf,
  rebuilt,
  recordOf,
} from '#shared/relayedValues.ts';

export enum MarketResearchNotReadReason {
  PLATFORM_NOT_LOGGED_IN = 'PLATFORM_NOT_LOGGED_IN',
  LOGIN_BEING_CHECKED = 'LOGIN_BEING_CHECKED',
  MARKET_RESEARCH_ABSENT = 'MARKET_RESEARCH_ABSENT',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

const isImageType: Check<string> = (value): value is string =>
  typeof value === 'string' && value.startsWith('image/');

const photoFields = { photoBase64: isNonEmptyText, contentType: isImageType };
const photoOf = rebuilt(photoFields);

const requestValuesOf = rebuilt({
  platformCode: isNonEmptyText,
  photo: recordOf(photoFields),
  productCondition: nullOr(isAnyText),
});

export function marketResearchRequestValuesOf(value: unknown) {
  const values = requestValuesOf(value);
  const photo = photoOf(values?.photo);
  return values && photo ? { ...values, photo } : null;
}

export const marketResearchAnswerOf = asReceived(
  eitherOf(
    recordOf({
      isRead: exactly(true),
      soldListings: listOf(
        recordOf({
          externalItemId: isNonEmptyText,
          title: isAnyText,
          price: isCount,
          soldAt: nullOr(isReadableTimeText),
          thumbnailUrl: nullOr(isAnyText),
          pageUrl: isNonEmptyText,
        }),
      ),
    }),
    recordOf({
      isRead: exactly(false),
      notReadReason: oneOf(MarketResearchNotReadReason),
      errorNumber: isNonEmptyText,
      platformMessage: nullOr(isAnyText),
    }),
  ),
);

export const marketResearchPlatformsOf = asReceived(
  listOf(recordOf({ platformCode: isNonEmptyText, maxPhotoLongEdge: isPositiveWholeNumber })),
);
