import {
  asReceived,
  exactly,
  isAnyText,
  isNonEmptyText,
  listOf,
  nullOr,
  oneOf,
  rebuilt,
  recordOf,
} from '#shared/relayedValues.ts';

export enum PlatformBrandsNotReadReason {
  PLATFORM_NOT_LOGGED_IN = 'PLATFORM_NOT_LOGGED_IN',
  BRAND_LIST_READING_ABSENT = 'BRAND_LIST_READING_ABSENT',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

export const platformBrandsRequestValuesOf = rebuilt({ platformCode: isNonEmptyText });

const readBrandsOf = asReceived(
  recordOf({
    isRead: exactly(true),
    platformBrands: listOf(
      recordOf({
        externalBrandId: isNonEmptyText,
        brandName: isNonEmptyText,
        brandNameKana: nullOr(isAnyText),
        brandNameEnglish: nullOr(isAnyText),
      }),
    ),
  }),
);

const notReadBrandsOf = rebuilt({
  isRead: exactly(false),
  notReadReason: oneOf(PlatformBrandsNotReadReason),
  errorNumber: isNonEmptyText,
});

export function platformBrandsAnswerOf(value: unknown) {
  return readBrandsOf(value) ?? notReadBrandsOf(value);
}
