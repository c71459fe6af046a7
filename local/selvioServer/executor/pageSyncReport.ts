import { z } from 'zod';
import {
  type ListingPage,
  listingFieldValues,
  onlyVariationIdOn,
  type ShownContent,
  variationIdsOn,
} from '../listings/listing.ts';
import type { findPage } from '../listings/listingLookup.ts';
import { dropTasksOfPage } from '../listings/listingTasks.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { keepLinkedPrices } from '../listings/mismatches.ts';
import { pageNeedsSettingReasonsOf } from '../listings/needsSettings.ts';
import { canBeStopped } from '../listings/pageSync.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { notify } from '../notifications/notify.ts';
import { settleSalesOf } from '../sales/saleIntakes.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId } from '../sellerState.ts';
import { retryTimeAfter } from './listingTaskSendingRoutes.ts';
import {
  freePagesOfBundle,
  listAnewWhatIsBack,
  observeContent,
  takePageAsGone,
  takePageAsHeld,
  takePageAsSold,
} from './pageObservation.ts';

const pageOperation = z.enum(['END', 'RESUME']).nullable();

const finished = z.strictObject({
  kind: z.literal('FINISHED'),
  should_send_again: z.boolean(),
  sent_page_operation: pageOperation,
  sent_quantities: z.array(z.strictObject({ variation_id: z.int(), quantity: z.int() })),
  is_content_sent: z.boolean(),
  content_issue: z
    .strictObject({
      state: z.enum(['AWAITING_REPLY', 'REJECTED_BY_PLATFORM']),
      error_number: z.string(),
      platform_error_code: z.string().nullable(),
      platform_message: z.string().nullable(),
    })
    .nullable(),
  prices_read_before_sending: z
    .array(z.strictObject({ variation_id: z.int(), price: z.int() }))
    .optional(),
  added_variations: z.array(
    z.strictObject({ variation_id: z.int(), external_variant_id: z.string() }),
  ),
  removed_variation_ids: z.array(z.int()),
  listing_fields_read_before_sending: listingFieldValues.optional(),
});

const released = z.strictObject({
  kind: z.literal('RELEASED'),
  release_reason: z.enum(['LOGGED_OUT', 'TRANSIENT_FAILURE', 'AUTHENTICATION_FAILURE']),
  last_failure: z
    .strictObject({
      failure_kind: z.enum(['TRANSIENT', 'AUTHENTICATION']),
      error_number: z.string(),
      platform_message: z.string().nullable(),
    })
    .nullable(),
  sent_page_operation: pageOperation.optional(),
});

const observed = z.strictObject({
  kind: z.literal('PAGE_OBSERVED'),
  observation_kind: z.enum(['ABSENT', 'SOLD', 'HELD_FOR_BUNDLE']),
  bundle_hold: z
    .strictObject({
      bundle_listing_external_item_id: z.string(),
      is_bundle_listing_sold: z.boolean(),
    })
    .optional(),
});

export const pageSyncReport = z.discriminatedUnion('kind', [finished, released, observed]);

type PagePlace = NonNullable<ReturnType<typeof findPage>>;

/** What was sent becomes what the page is known to show. */
export function takePageSyncReport(
  surroundings: ListingSurroundings,
  place: PagePlace,
  report: z.infer<typeof pageSyncReport>,
): void {
  const { page } = place;
  if (report.kind !== 'PAGE_OBSERVED' && report.sent_page_operation) {
    takePageOperation(page, report.sent_page_operation, surroundings.now);
    listAnewWhatIsBack(surroundings, place);
    page.lastOnSaleAt = surroundings.now.toISOString();
  }
  switch (report.kind) {
    case 'FINISHED':
      takeFinishedSync(surroundings, place, report);
      if (report.added_variations.length > 0) settleSalesOf(surroundings, place);
      break;
    case 'RELEASED':
      // A shop keeps a product with open orders: it goes on in place of the one that was to follow it by now.
      if (
        page.endingCause &&
        PLATFORMS[place.setting.platformCode].hasQuantity &&
        place.setting.tasks.some(({ scheduledAt }) => new Date(scheduledAt) <= surroundings.now)
      ) {
        dropTasksOfPage(place.setting, page);
      }
      page.retry =
        report.release_reason === 'LOGGED_OUT' ? null : retryAfter(surroundings, place, report);
      break;
    case 'PAGE_OBSERVED':
      if (report.observation_kind === 'SOLD') takePageAsSold(surroundings, place, 'WITHDRAWAL');
      if (report.observation_kind === 'ABSENT') takePageAsGone(surroundings, place, 'EXTERNAL');
      if (report.observation_kind === 'HELD_FOR_BUNDLE') {
        takePageAsHeld(surroundings, place, report.bundle_hold);
      }
  }
  if (page.state === 'ENDED' && page.stopCause !== 'SOLD') freePagesOfBundle(surroundings, place);
  keepLinkedPrices(place, sellerSettingsOf(surroundings.seller));
  page.claimedContent = null;
  page.claimedEnding = null;
}

function retryAfter(
  { now }: ListingSurroundings,
  { page, setting }: PagePlace,
  { last_failure }: z.infer<typeof released>,
): ListingPage['retry'] {
  const retry = {
    side: page.claimedSide,
    isEndingRefused: page.claimedEnding !== null && last_failure !== null,
  };
  // Nothing has failed before the page can't be stopped either.
  if (page.claimedEnding?.isForGood && canBeStopped(setting, page)) {
    return { ...retry, from: now.toISOString(), failure: null };
  }
  const failure = last_failure && {
    errorNumber: last_failure.error_number,
    platformMessage: last_failure.platform_message,
  };
  return { ...retry, from: retryTimeAfter(now), failure };
}

function takePageOperation(
  page: ListingPage,
  operation: NonNullable<z.infer<typeof pageOperation>>,
  now: Date,
): void {
  if (operation === 'RESUME') {
    page.state = 'OPEN';
    page.stopCause = 'NONE';
  }
  if (operation === 'END' && page.claimedEnding) {
    page.state = page.claimedEnding.isForGood ? 'ENDED' : 'PAUSED';
    page.stopCause = page.claimedEnding.cause;
    page.endedAt = page.claimedEnding.isForGood ? now.toISOString() : null;
    if (page.state === 'PAUSED' && page.lastSent) {
      page.lastSent.variations = page.lastSent.variations.map((one) => ({ ...one, quantity: 0 }));
    }
  }
}

function takeFinishedSync(
  surroundings: ListingSurroundings,
  place: PagePlace,
  report: z.infer<typeof finished>,
): void {
  const { page, product, setting } = place;
  page.retry = null;
  if (!report.should_send_again) page.toldAt = page.claim?.claimedAt ?? null;
  // Until content is sent or refused, variations that were to join under an earlier claim may be on the page.
  const isSettled =
    report.is_content_sent || report.content_issue || report.sent_page_operation === 'END';
  const onPage = variationIdsOn(page);
  page.quantitiesGivenOut = page.quantitiesGivenOut.filter(
    ({ variationId }) => !isSettled && !onPage.includes(variationId),
  );
  if (page.state === 'PAUSED' && report.sent_quantities.some(({ quantity }) => quantity > 0)) {
    page.state = 'OPEN';
    page.stopCause = 'NONE';
  }
  const seenPrices = (report.prices_read_before_sending ?? []).map((one) => ({
    variationId: one.variation_id,
    price: one.price,
  }));
  const fields = report.listing_fields_read_before_sending;
  observeContent(surroundings, place, { prices: seenPrices, fields });
  if (report.is_content_sent) {
    page.pricesGivenOut = [];
    if (page.contentAfterMove) page.contentAfterMove = 'REPLACED';
  }
  for (const added of report.added_variations) {
    page.listedVariations.push({
      listedVariationId: newId(surroundings.state),
      variationId: added.variation_id,
      externalVariantId: added.external_variant_id,
      isRemoved: false,
    });
  }
  for (const one of page.listedVariations) {
    if (report.removed_variation_ids.includes(one.variationId)) one.isRemoved = true;
  }

  const { claimedContent } = page;
  if (!claimedContent) return;
  const { changesOnlyPriceWhileOpen } = PLATFORMS[setting.platformCode];
  const shown = shownAfter(page.lastSent, claimedContent, report);
  const { textHashes = null, listingFields = shown.listingFields } = page.lastSent ?? {};
  page.lastSent = changesOnlyPriceWhileOpen ? { ...shown, textHashes, listingFields } : shown;
  const settings = sellerSettingsOf(surroundings.seller);
  // Where something is missing, the price has gone out alone.
  const isPriceAlone =
    report.is_content_sent &&
    pageNeedsSettingReasonsOf(product, setting, page, settings).length > 0;
  if (isPriceAlone) page.lastSent.contentHash = '';
  const isShown = page.lastSent.contentHash === claimedContent.contentHash;
  if (isShown && !report.should_send_again) page.contentTakenAt = page.toldAt;
  if (report.content_issue) {
    page.contentIssue = {
      state: report.content_issue.state,
      errorNumber: report.content_issue.error_number,
      platformErrorCode: report.content_issue.platform_error_code,
      platformMessage: report.content_issue.platform_message,
      contentHash: claimedContent.contentHash,
    };
    const isQuestion = report.content_issue.state === 'AWAITING_REPLY';
    notify(surroundings, {
      kind: isQuestion ? 'PAGE_SYNC_WARNING' : 'PAGE_SYNC_FAILED',
      title: isQuestion ? '内容の反映に警告がありました' : '内容を反映できませんでした',
      productId: product.productId,
      variationId: onlyVariationIdOn(page),
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
      answerSubject: { subjectKind: 'LISTING_PAGE', subjectId: page.listingPageId },
    });
  } else if (report.is_content_sent) page.contentIssue = null;
}

/** What the page is known to show after the report. Nobody knows quantities that are to be sent again. */
function shownAfter(
  before: ShownContent | null,
  claimed: ShownContent,
  report: z.infer<typeof finished>,
): ShownContent {
  const told = report.is_content_sent ? claimed : before;
  // Also the variations that are to leave the page, and still stand on it.
  const ids = new Set([
    ...claimed.variations.map(({ variationId }) => variationId),
    ...report.sent_quantities.map((one) => one.variation_id),
  ]);
  return {
    contentHash: told?.contentHash ?? '',
    textHashes: told?.textHashes ?? null,
    listingFields: told?.listingFields ?? {},
    variations: [
      ...[...ids].map((variationId) => {
        const sent = report.sent_quantities.find((one) => one.variation_id === variationId);
        const earlier = before?.variations.find((one) => one.variationId === variationId);
        const quantity = sent ? sent.quantity : (earlier?.quantity ?? null);
        return {
          variationId,
          price: told?.variations.find((one) => one.variationId === variationId)?.price ?? null,
          quantity: report.should_send_again ? null : quantity,
        };
      }),
      // A page that sells nothing for a while goes on with the price that it had.
      ...(before?.variations.filter(({ variationId }) => !ids.has(variationId)) ?? []),
    ],
  };
}
