import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { bulkTaskIdsOf } from '../bulkOperations/startBulkOperation.ts';
import { dueListingTasksOf } from '../listings/dueListingTasks.ts';
import {
  type ListingTask,
  listingFieldValues,
  platformCode,
  type ShownContent,
} from '../listings/listing.ts';
import { findTask } from '../listings/listingLookup.ts';
import {
  dropTasksWithoutReason,
  hasReason,
  isSilent,
  isUnattended,
  variationIdsToList,
} from '../listings/listingTasks.ts';
import { keepPricesGivenOut } from '../listings/mismatches.ts';
import { pageContentOf, shownContentOf } from '../listings/pageContent.ts';
import { takeCreatedListing } from '../listings/takeCreatedListing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { notify } from '../notifications/notify.ts';
import { pendingLinksOf } from '../products/pendingLinkRequest.ts';
import { type Route, route } from '../route.ts';
import { skipped } from '../routeAnswer.ts';
import { preferenceOf, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { claimTask, endClaim } from '../taskClaim.ts';
import { leaseExtensionRoute } from './leaseExtensionRoute.ts';
import { requireMainPc } from './mainPc.ts';

const SECONDS_UNTIL_RETRY = 60;

const imageToSend = z.strictObject({ product_image_id: z.int(), path: z.string() });

export const listingTaskSendingRoutes: readonly Route[] = [
  route(
    'POST api/listing-tasks/claim/',
    {
      body: { platform_account_id: z.int(), device_id: z.string() },
      answer: {
        claimed_listing_task: z
          .strictObject({
            listing_task_id: z.int(),
            claim_id: z.string(),
            lease_duration_seconds: z.int(),
            platform_account_id: z.int(),
            platform_code: platformCode,
            claimed_at: z.iso.datetime(),
            is_claimed_first_time: z.boolean(),
            product_id: z.int(),
            images_to_send: z.array(imageToSend),
            content_to_send: z.strictObject({
              variants: z.array(
                z.strictObject({
                  variation_id: z.int(),
                  listing_switch_id: z.int(),
                  variation_name: z.string().nullable(),
                  price: z.int().nullable(),
                  quantity: z.int(),
                  sku_code: z.string().nullable(),
                  jan_code: z.string().nullable(),
                }),
              ),
              title: z.string().nullable(),
              description: z.string().nullable(),
              image_paths: z.array(z.string()),
              condition: z.string().nullable(),
              listing_fields: listingFieldValues,
              shipping_payer: z.string(),
              shipping_duration: z.string(),
              shipping_origin_prefecture: z.string(),
            }),
            is_warning_accepted: z.boolean(),
            is_unattended_listing: z.boolean(),
            should_accept_platform_warnings: z.boolean(),
            consented_warning_kind_code: z.string().nullable(),
            platform_is_cross_listing_source: z.boolean(),
          })
          .nullable(),
      },
    },
    ({ body, now, seller, state }) => {
      requireMainPc(seller, body.device_id);
      const taskId = nextTaskIdOf(settled(seller), body.platform_account_id, now);
      const found = taskId === null ? null : findTask(seller, taskId);
      if (!found) return { claimed_listing_task: null };

      const { product, setting, task } = found;
      const settings = sellerSettingsOf(seller);
      const variationIds = variationIdsToList(product, setting, task);
      const content = pageContentOf(product, setting, variationIds, settings);
      const shown = shownContentOf(product, setting, content);
      task.claimedContent = isSilent(task) ? leastKnownOf(task.claimedContent, shown) : shown;
      keepPricesGivenOut(task, shown);
      const isClaimedFirstTime = task.claimedTitles.length === 0;
      if (!task.claimedTitles.includes(content.title)) task.claimedTitles.push(content.title);
      const claim = claimTask(task, String(newId(state)), body.device_id, now);
      return {
        claimed_listing_task: {
          listing_task_id: task.listingTaskId,
          ...claim,
          platform_account_id: setting.platformAccountId,
          platform_code: setting.platformCode,
          claimed_at: now.toISOString(),
          is_claimed_first_time: isClaimedFirstTime,
          product_id: product.productId,
          images_to_send: content.photos.map(({ path, productImageId }) => ({
            product_image_id: productImageId,
            path,
          })),
          content_to_send: {
            variants: content.variations.map(({ listingSwitchId, price, variation }) => ({
              variation_id: variation.variationId,
              listing_switch_id: listingSwitchId,
              variation_name: variation.name,
              price,
              quantity: quantityOnPageOf(product, setting, variation.variationId),
              sku_code: variation.skuCode,
              jan_code: variation.janCode,
            })),
            title: content.title,
            description: content.description,
            image_paths: content.photos.map(({ path }) => path),
            condition: content.condition,
            listing_fields: content.listingFields,
            shipping_payer: content.shipping.payer,
            shipping_duration: content.shipping.duration,
            shipping_origin_prefecture: content.shipping.originPrefecture,
          },
          is_warning_accepted: task.isWarningAccepted,
          is_unattended_listing: isUnattended(task),
          should_accept_platform_warnings: settings.shouldAcceptPlatformWarnings,
          consented_warning_kind_code: setting.warningConsent?.warningKindCode ?? null,
          platform_is_cross_listing_source:
            PLATFORMS[setting.platformCode].crossListingTarget !== null &&
            !preferenceOf(settings, setting.platformCode)
              .shouldListIndependentlyOnCrossListingTarget,
        },
      };
    },
  ),

  leaseExtensionRoute('listing-tasks', (seller, id) => {
    const found = findTask(seller, id);
    // The executor asks right before it creates the listing: nothing that is sold, off or there already is
    // listed.
    const isToList =
      found?.task.state === 'WAITING' &&
      hasReason(found.product, found.setting, found.task, sellerSettingsOf(seller)) &&
      !pendingLinksOf(seller)(found.product.productId, found.setting.platformAccountId);
    if (!isToList) throw skipped();
    return found.task;
  }),

  route(
    'POST api/listing-tasks/{listing_task_id}/receive-report/',
    {
      body: {
        claim_id: z.string(),
        report_kind: z.enum(['RELEASED', 'FAILED', 'WARNING_HELD', 'UNCERTAIN']),
        release_reason: z.enum(['LOGGED_OUT', 'TRANSIENT_FAILURE']).optional(),
        last_failure: z
          .strictObject({ error_number: z.string(), platform_message: z.string().nullable() })
          .nullable()
          .optional(),
        warning_content: z.json().optional(),
      },
    },
    ({ body, seller, slots, ...surroundings }) => {
      const found = findTask(seller, slots.listing_task_id);
      if (!found) throw skipped();
      const { product, setting, task } = found;
      endClaim(task, body.claim_id);
      task.failure = body.last_failure
        ? {
            errorNumber: body.last_failure.error_number,
            platformMessage: body.last_failure.platform_message,
          }
        : null;
      task.state = body.report_kind === 'RELEASED' ? 'WAITING' : body.report_kind;
      task.retriedFrom =
        body.release_reason === 'TRANSIENT_FAILURE' ? retryTimeAfter(surroundings.now) : null;
      if (body.report_kind === 'WARNING_HELD') task.warningContent = body.warning_content ?? null;
      // It is surely not there, so nothing is left of a listing that nobody wants any more.
      dropTasksWithoutReason(product, sellerSettingsOf(seller));
      const notice = noticeOf(task.state, PLATFORMS[setting.platformCode].name);
      const isLeft = setting.tasks.some((one) => one.listingTaskId === task.listingTaskId);
      if (notice && isLeft) {
        const listed = setting.switches.filter(({ listingSwitchId }) =>
          task.listingSwitchIds.includes(listingSwitchId),
        );
        notify(
          { ...surroundings, seller },
          {
            ...notice,
            productId: product.productId,
            variationId: listed.length === 1 ? (listed[0]?.variationId ?? null) : null,
            platformCode: setting.platformCode,
            platformAccountId: setting.platformAccountId,
            answerSubject: { subjectKind: 'LISTING_TASK', subjectId: task.listingTaskId },
          },
        );
      }
      return {};
    },
  ),

  route(
    'POST api/listing-pages/',
    {
      body: {
        claim_id: z.string(),
        claimed_at: z.string(),
        external_item_id: z.string().min(1),
        url_id: z.string().nullable(),
        listed_variations: z
          .array(
            z.strictObject({
              listing_switch_id: z.int(),
              external_variant_id: z.string().nullable(),
            }),
          )
          .min(1),
        cross_listing_check: z.enum(['CROSS_LISTED', 'NOT_CROSS_LISTED', 'UNKNOWN']).nullable(),
      },
    },
    ({ body, ...surroundings }) => {
      const page = takeCreatedListing(surroundings, body, body.claim_id);
      page.crossListingCheck = body.cross_listing_check ?? 'UNKNOWN';
      return {};
    },
  ),
];

/** The listing that is reported may be one of the earlier claim, or the seller's own, with the pieces of then. */
function leastKnownOf(earlier: ShownContent | null, shown: ShownContent): ShownContent {
  return {
    ...shown,
    contentHash: earlier?.contentHash === shown.contentHash ? shown.contentHash : '',
    textHashes: isDeepStrictEqual(earlier?.textHashes, shown.textHashes) ? shown.textHashes : null,
    variations: shown.variations.map((one) => ({ ...one, quantity: null })),
  };
}

export function retryTimeAfter(now: Date): string {
  return new Date(now.getTime() + SECONDS_UNTIL_RETRY * 1000).toISOString();
}

/** A product is listed on several marketplaces at once, so each notice names its own. */
function noticeOf(taskState: ListingTask['state'], platformName: string) {
  switch (taskState) {
    case 'WAITING':
      return null;
    case 'FAILED':
      return { kind: 'LISTING_FAILED', title: `${platformName}に出品できませんでした` } as const;
    case 'WARNING_HELD':
      return {
        kind: 'LISTING_WARNING',
        title: `${platformName}への出品の前に警告がありました`,
      } as const;
    case 'UNCERTAIN':
      return {
        kind: 'LISTING_UNCERTAIN',
        title: `${platformName}に出品できたか分かりません`,
      } as const;
  }
}

/**
 * What is off sale only until it is listed anew comes first, then what the seller lists singly, then what was
 * ordered in bulk; among these, what has waited longest.
 */
function nextTaskIdOf(seller: SellerState, platformAccountId: number, now: Date): number | null {
  const bulkTaskIds = bulkTaskIdsOf(seller);
  const [first] = dueListingTasksOf(seller, now)
    .filter((due) => due.platformAccountId === platformAccountId)
    .map(({ pageBefore, task }) => ({
      id: task.listingTaskId,
      // What was ended for nothing but to be listed anew is off sale meanwhile.
      place: pageBefore?.stopCause === 'RELIST' ? 0 : bulkTaskIds.has(task.listingTaskId) ? 2 : 1,
      since: task.retriedFrom ?? task.scheduledAt,
    }))
    .sort(
      (one, other) =>
        one.place - other.place || one.since.localeCompare(other.since) || one.id - other.id,
    );
  return first?.id ?? null;
}
