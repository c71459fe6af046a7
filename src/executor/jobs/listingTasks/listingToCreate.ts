import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  CrossListingCheck,
  type ListingSuccessReport,
} from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import {
  type ClaimedListingTask,
  type ConditionToSend,
  type CreatedListing,
  ListingFieldValueKind,
  type ListingTaskFailure,
  ListingTaskFailureKind,
  type ListingToCreate,
  type RequiredListingField,
  type SentImage,
  type ShippingToSend,
} from '../shared/listingTaskRecords.ts';
import { listingFieldsWithoutNoneChosen } from './listingFieldChoice.ts';

type ListingPreparation =
  | { readonly isReady: true; readonly listingToCreate: ListingToCreate }
  | {
      readonly isReady: false;
      readonly lastFailure: ListingTaskFailure<ListingTaskFailureKind.TERMINAL>;
      readonly notSendableFields: readonly string[];
    };

const CONDITIONS: readonly string[] = [
  'NEW',
  'LIKE_NEW',
  'NO_VISIBLE_DAMAGE',
  'SLIGHT_DAMAGE',
  'DAMAGE',
  'POOR',
] satisfies ConditionToSend[];
const PAYERS: readonly string[] = ['SELLER', 'BUYER'] satisfies ShippingToSend['payer'][];
const DURATIONS: readonly string[] = [
  'WITHIN_1_2_DAYS',
  'WITHIN_2_3_DAYS',
  'WITHIN_4_7_DAYS',
] satisfies ShippingToSend['duration'][];

export function decideListingToCreate(
  { claimedAt, claimedTask, contentToSend }: ClaimedListingTask,
  sentImages: readonly SentImage[],
  sending: Pick<
    ListingToCreate,
    'shouldAcceptWarnings' | 'previouslySentTitle' | 'isStillToCreate'
  >,
  requiredListingFields: readonly RequiredListingField[],
): ListingPreparation {
  const { condition, description, title, variants } = contentToSend;
  const listingFields = listingFieldsWithoutNoneChosen(contentToSend.listingFields);
  const pricedVariants = variants.flatMap(({ listingSwitchId: _, price, ...variant }) =>
    price === null ? [] : [{ ...variant, price }],
  );
  const checks: readonly (readonly [string, boolean])[] = [
    ['title', title !== null && title !== ''],
    ['condition', condition !== null && CONDITIONS.includes(condition)],
    ['variants', variants.length > 0 && pricedVariants.length === variants.length],
    ['shippingPayer', PAYERS.includes(contentToSend.shippingPayer)],
    ['shippingDuration', DURATIONS.includes(contentToSend.shippingDuration)],
    ['shippingOriginPrefecture', contentToSend.shippingOriginPrefecture !== ''],
    ...requiredListingFields.map(
      ({ fieldName, valueKind }) =>
        [`listingFields.${fieldName}`, isOfKind(listingFields[fieldName], valueKind)] as const,
    ),
  ];
  const notSendableFields = checks.flatMap(([name, isSendable]) => (isSendable ? [] : [name]));
  if (notSendableFields.length > 0 || title === null) {
    return {
      isReady: false,
      lastFailure: {
        kind: ListingTaskFailureKind.TERMINAL,
        errorNumber: JobErrorNumber.LISTING_CONTENT_NOT_SENDABLE.number,
        platformMessage: null,
      },
      notSendableFields,
    };
  }
  return {
    isReady: true,
    listingToCreate: {
      listingTaskId: claimedTask.taskId,
      platformAccountId: claimedTask.platformAccountId,
      title,
      description: description ?? '',
      condition: condition as ConditionToSend, // as checked above
      shipping: {
        payer: contentToSend.shippingPayer,
        duration: contentToSend.shippingDuration,
        originPrefecture: contentToSend.shippingOriginPrefecture,
      } as ShippingToSend, // as checked above
      listingFields,
      variants: pricedVariants,
      sentImages,
      claimedAt: new Date(claimedAt),
      ...sending,
    },
  };
}

export function listingSuccessReportOf(
  { claimedAt, claimedTask, contentToSend }: ClaimedListingTask,
  { externalItemId, listedVariantsOnPlatform, urlId }: CreatedListing,
  crossListingCheck: CrossListingCheck | null,
): ListingSuccessReport {
  return {
    listingTaskId: claimedTask.taskId,
    claimId: claimedTask.claimId,
    claimedAt,
    externalItemId,
    urlId,
    listedVariations: contentToSend.variants.map(({ listingSwitchId, variationId }) => ({
      listingSwitchId,
      externalVariantId:
        listedVariantsOnPlatform?.find((variant) => variant.variationId === variationId)
          ?.externalVariantId ?? null,
    })),
    crossListingCheck,
  };
}

export function crossListingCheckOfMarkReading(
  reading: PlatformCallOutcome<boolean>,
): CrossListingCheck {
  if (!reading.isSucceeded) return CrossListingCheck.UNKNOWN;
  return reading.succeededValue
    ? CrossListingCheck.CROSS_LISTED
    : CrossListingCheck.NOT_CROSS_LISTED;
}

function isOfKind(value: unknown, valueKind: ListingFieldValueKind): boolean {
  const isText = typeof value === 'string' && value !== '';
  const isNumber = Number.isFinite(value);
  switch (valueKind) {
    case ListingFieldValueKind.TEXT:
      return isText;
    case ListingFieldValueKind.NUMBER:
      return isNumber;
    case ListingFieldValueKind.TEXT_OR_NUMBER:
      return isText || isNumber;
  }
}
