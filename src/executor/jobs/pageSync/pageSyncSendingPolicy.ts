import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { isSameListingFieldValue } from '#executor/jobs/listingTasks/listingFieldChoice.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  ContentItem,
  type ContentItemValue,
  type ContentToSend,
  type ContentToSendOnPage,
  DesiredPageAction,
  type ListingFieldComparison,
  type PageReadingBeforeSending,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageSyncToSend,
  type PriceComparison,
  QuantityChange,
  type QuantityToSend,
  type VariationReading,
  type VariationToSync,
} from '../shared/pageSyncRecords.ts';

/** What one attempt sends. Whatever the reading shows, what protects from a double sale goes out. */
export function decidePageSyncSending(
  pageSyncToSend: PageSyncToSend,
  reading: PageReadingBeforeSending,
  isSellingSideLeftOut: boolean,
): PageSyncSendingPlan {
  checkEachVariationOnce(pageSyncToSend.variations);
  checkEachVariationReadOnce('decidePageSyncSending', '送る前の読み', reading.variationReadings);
  const { contentToSend, desiredPageAction, variations } = pageSyncToSend;
  const planWithoutContent: PageSyncSendingPlan = {
    hasProtectingSide: hasProtectingSide(pageSyncToSend),
    pageOperationToSend: null,
    quantitiesToSend: [],
    variationIdsToRemove: [],
    variationIdsToAdd: [],
    isContentSent: false,
    contentToSendOnPage: null,
    isSentAcceptingWarning: false,
    priceComparison: null,
    listingFieldComparison: null,
    keptListingFieldNamesNotObserved: [],
    contentRefusal: reading.contentRefusal ?? null,
    sendingSides: [],
  };
  if (desiredPageAction === DesiredPageAction.NONE) return planWithoutContent;
  if (desiredPageAction === DesiredPageAction.END) {
    return {
      ...planWithoutContent,
      pageOperationToSend: desiredPageAction,
      sendingSides: [PageSyncSendingSide.PROTECTING],
    };
  }

  const { observedListingFields } = reading;
  const priceComparison = contentToSend && comparePrices(variations, reading.variationReadings);
  const listingFieldComparison =
    contentToSend &&
    observedListingFields &&
    compareListingFields(
      observedListingFields,
      pageSyncToSend.lastSentListingFields,
      contentToSend,
    );
  const keptListingFieldNamesNotObserved = keptNamesNotObserved(
    contentToSend,
    observedListingFields,
  );
  const isSellingStopped =
    pageSyncToSend.isLowerOnly ||
    isSellingSideLeftOut ||
    (priceComparison?.hasPriceMismatch ?? false) ||
    (listingFieldComparison?.hasListingFieldMismatch ?? false) ||
    keptListingFieldNamesNotObserved.length > 0;

  const sentContent = isSellingStopped ? null : contentToSend;
  const variationsToAdd = sentContent
    ? variations.filter(
        ({ desiredQuantity, isKeptOnPage, isListedOnPage }) =>
          desiredQuantity !== null && !isListedOnPage && isKeptOnPage,
      )
    : [];
  if (sentContent) checkInContent(variationsToAdd, sentContent);
  const { variationIdsGone = [] } = reading;
  const variationsListed = variations.filter(
    ({ isListedOnPage, variationId }) => isListedOnPage && !variationIdsGone.includes(variationId),
  );
  const variationsOnPage = [
    ...variationsListed.filter(({ isKeptOnPage }) => isKeptOnPage),
    ...variationsToAdd,
  ];
  const variationsLeaving = variationsListed.filter(
    ({ desiredQuantity, isKeptOnPage }) => desiredQuantity !== null && !isKeptOnPage,
  );
  // A page is never without a variation: the last ones stay, with nothing to sell, until another joins.
  const isLeftEmpty = variationsOnPage.length === 0;
  const quantitiesToSend = (isLeftEmpty ? variationsLeaving : variationsOnPage).flatMap(
    (variation) => quantityToSendOf(variation, reading, isSellingStopped),
  );
  const variationIdsToRemove = [
    ...variationIdsGone,
    ...(isLeftEmpty ? [] : variationsLeaving.map(({ variationId }) => variationId)),
  ];
  const pageOperationToSend =
    desiredPageAction === DesiredPageAction.RESUME && !isSellingStopped ? desiredPageAction : null;
  const hasQuantityOn = (side: PageSyncSendingSide): boolean =>
    quantitiesToSend.some(({ sendingSide }) => sendingSide === side);
  const isProtecting =
    variationIdsToRemove.length > 0 || hasQuantityOn(PageSyncSendingSide.PROTECTING);
  const isSelling =
    pageOperationToSend !== null ||
    sentContent !== null ||
    hasQuantityOn(PageSyncSendingSide.SELLING);
  return {
    ...planWithoutContent,
    pageOperationToSend,
    quantitiesToSend,
    variationIdsToRemove,
    variationIdsToAdd: variationsToAdd.map(({ variationId }) => variationId),
    isContentSent: sentContent !== null,
    contentToSendOnPage:
      sentContent && contentOnPageOf(sentContent, variationsOnPage, observedListingFields),
    isSentAcceptingWarning: sentContent !== null && pageSyncToSend.isWarningAccepted,
    priceComparison,
    listingFieldComparison,
    keptListingFieldNamesNotObserved,
    sendingSides: [
      ...(isProtecting ? [PageSyncSendingSide.PROTECTING] : []),
      ...(isSelling ? [PageSyncSendingSide.SELLING] : []),
    ],
  };
}

export function hasProtectingSide({ desiredPageAction, variations }: PageSyncToSend): boolean {
  return (
    desiredPageAction === DesiredPageAction.END ||
    variations.some(({ quantityChange }) => quantityChange === QuantityChange.LOWER)
  );
}

export function shouldGiveBackAsLoggedOut({
  hasAuthenticationFailureInClaim,
  isAccountLoggedIn,
}: {
  readonly isAccountLoggedIn: boolean;
  readonly hasAuthenticationFailureInClaim: boolean;
}): boolean {
  return !isAccountLoggedIn || hasAuthenticationFailureInClaim;
}

export function checkEachVariationReadOnce(
  functionName: string,
  readingName: string,
  variationReadings: readonly VariationReading[],
): void {
  const repeated = repeatedVariationOf(variationReadings);
  if (!repeated) return;
  throw new CallerMistakeError(JobErrorNumber.VARIATION_READ_TWICE, {
    functionName,
    readingName,
    ...repeated,
  });
}

function checkEachVariationOnce(variations: readonly VariationToSync[]): void {
  const repeated = repeatedVariationOf(variations);
  if (!repeated) return;
  throw new CallerMistakeError(JobErrorNumber.VARIATION_TO_SYNC_APPEARS_TWICE, repeated);
}

function repeatedVariationOf(
  variations: readonly { readonly variationId: string }[],
): { readonly variationId: string; readonly appearanceCount: number } | null {
  const ids = variations.map(({ variationId }) => variationId);
  const variationId = ids.find((id, index) => ids.indexOf(id) !== index);
  return variationId === undefined
    ? null
    : { variationId, appearanceCount: ids.filter((id) => id === variationId).length };
}

function checkInContent(
  variationsToAdd: readonly VariationToSync[],
  contentToSend: ContentToSend,
): void {
  const known = new Set(contentToSend.variations.map(({ variationId }) => variationId));
  const missing = variationsToAdd.filter(({ variationId }) => !known.has(variationId));
  if (missing.length === 0) return;
  throw new CallerMistakeError(JobErrorNumber.VARIATION_TO_ADD_NOT_IN_CONTENT, {
    variationIds: missing.map(({ variationId }) => variationId).join('・'),
  });
}

function comparePrices(
  variations: readonly VariationToSync[],
  variationReadings: readonly VariationReading[],
): PriceComparison {
  const read = variations.flatMap(({ lastSentPrice, priceToSend, variationId }) => {
    const price = variationReadings.find((one) => one.variationId === variationId)?.price ?? null;
    return price === null ? [] : [{ variationId, price, lastSentPrice, priceToSend }];
  });
  return {
    pricesReadBeforeSending: read.map(({ price, variationId }) => ({ variationId, price })),
    // Somebody changed a price on the marketplace.
    hasPriceMismatch: read.some(
      ({ lastSentPrice, price, priceToSend }) =>
        (lastSentPrice ?? priceToSend) !== null && price !== lastSentPrice && price !== priceToSend,
    ),
  };
}

type Fields = Readonly<Record<string, unknown>>;

function compareListingFields(
  observed: Fields,
  lastSent: Fields,
  { listingFields }: ContentToSend,
): ListingFieldComparison {
  return {
    listingFieldsReadBeforeSending: observed,
    hasListingFieldMismatch: Object.entries(observed).some(
      ([fieldName, value]) =>
        Object.hasOwn(lastSent, fieldName) &&
        !isSameListingFieldValue(value, lastSent[fieldName]) &&
        !isSameListingFieldValue(value, listingFields?.[fieldName]),
    ),
  };
}

const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === '';

function keptNamesNotObserved(
  contentToSend: ContentToSend | null,
  observed: Fields | null,
): readonly string[] {
  const listingFields = contentToSend?.listingFields;
  if (!contentToSend || !listingFields) return [];
  return contentToSend.listingFieldNamesKeptFromOpenPage.filter(
    (fieldName) => isEmpty(listingFields[fieldName]) && isEmpty(observed?.[fieldName]),
  );
}

function quantityToSendOf(
  { desiredQuantity, isRaiseAllowed, variationId }: VariationToSync,
  { quantitiesInOrdersNotYetApplied, variationReadings }: PageReadingBeforeSending,
  isSellingStopped: boolean,
): readonly QuantityToSend[] {
  if (desiredQuantity === null) return [];
  const read = variationReadings.find((one) => one.variationId === variationId);
  const current = read ? read.quantity : 0;
  if (current === null) {
    throw new CallerMistakeError(JobErrorNumber.QUANTITY_NOT_READ_ON_PAGE_WITH_QUANTITY, {
      variationId,
    });
  }
  const pending =
    quantitiesInOrdersNotYetApplied.find((one) => one.variationId === variationId)?.quantity ?? 0;
  const target = Math.max(0, desiredQuantity - pending);
  const mayRaise = isRaiseAllowed && !isSellingStopped && pending === 0;
  const quantity = mayRaise ? target : Math.min(current, target);
  return [{ variationId, quantity, sendingSide: sideOfChange(current, quantity) }];
}

function sideOfChange(current: number, quantity: number): PageSyncSendingSide | null {
  if (quantity === current) return null;
  return quantity < current ? PageSyncSendingSide.PROTECTING : PageSyncSendingSide.SELLING;
}

function contentOnPageOf(
  content: ContentToSend,
  variationsOnPage: readonly VariationToSync[],
  observed: Fields | null,
): ContentToSendOnPage {
  const onPage = new Set(variationsOnPage.map(({ variationId }) => variationId));
  return {
    pageItemValues: pageItemValuesOf(content, observed),
    variations: content.variations
      .filter(({ variationId }) => onPage.has(variationId))
      .map((variation) => ({
        variationId: variation.variationId,
        itemValues: variationItemValuesOf(variation, content),
      })),
  };
}

function pageItemValuesOf(
  { condition, description, imagePaths, shipping, title, ...content }: ContentToSend,
  observed: Fields | null,
): readonly ContentItemValue[] {
  const listingFields = content.listingFields && {
    ...content.listingFields,
    ...Object.fromEntries(
      content.listingFieldNamesKeptFromOpenPage
        .filter((fieldName) => isEmpty(content.listingFields?.[fieldName]))
        .map((fieldName) => [fieldName, observed?.[fieldName]]),
    ),
  };
  return [
    ...(title === null ? [] : [{ item: ContentItem.TITLE, title } as const]),
    ...(description === null ? [] : [{ item: ContentItem.DESCRIPTION, description } as const]),
    ...(imagePaths ? [{ item: ContentItem.IMAGES, imagePaths } as const] : []),
    ...(condition === null ? [] : [{ item: ContentItem.CONDITION, condition } as const]),
    ...(listingFields ? [{ item: ContentItem.LISTING_FIELDS, listingFields } as const] : []),
    ...(shipping ? [{ item: ContentItem.SHIPPING, shipping } as const] : []),
  ];
}

function variationItemValuesOf(
  { janCode, price, skuCode, variationName }: ContentToSend['variations'][number],
  { itemsNotReflected, itemsSentToPlatform }: ContentToSend,
): readonly ContentItemValue[] {
  // A code that was taken off the product is cleared on the page.
  const isOnPage = (item: ContentItem): boolean =>
    itemsSentToPlatform.includes(item) && !itemsNotReflected.includes(item);
  return [
    ...(variationName === null
      ? []
      : [{ item: ContentItem.VARIATION_NAME, variationName } as const]),
    ...(price === null ? [] : [{ item: ContentItem.PRICE, price } as const]),
    ...(skuCode !== null || isOnPage(ContentItem.SKU_CODE)
      ? [{ item: ContentItem.SKU_CODE, skuCode } as const]
      : []),
    ...(janCode !== null || isOnPage(ContentItem.JAN_CODE)
      ? [{ item: ContentItem.JAN_CODE, janCode } as const]
      : []),
  ];
}
