import { z } from 'zod';
import { contentItem, itemsSentTo } from '../listings/contentItem.ts';
import { duePageSyncsOfSeller } from '../listings/duePageSyncs.ts';
import {
  listingFieldValues,
  type PageSyncSide,
  type PlatformCode,
  variationIdsOn,
} from '../listings/listing.ts';
import { findPage } from '../listings/listingLookup.ts';
import { keepPricesGivenOut } from '../listings/mismatches.ts';
import { keepQuantitiesGivenOut, type PageSync } from '../listings/pageSync.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { skipped } from '../routeAnswer.ts';
import { ordersBeforeImportOf } from '../sales/salesListRoutes.ts';
import { tradesOfPage } from '../sales/tradeLookup.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { claimTask, endClaim } from '../taskClaim.ts';
import { leaseExtensionRoute } from './leaseExtensionRoute.ts';
import { requireMainPc } from './mainPc.ts';
import { pageSyncReport, takePageSyncReport } from './pageSyncReport.ts';

const MAX_CLAIMED = 10;

const SIDES: Readonly<Record<string, PageSyncSide>> = {
  PAGE_SYNC_TASKS_PROTECT: 'PROTECT',
  PAGE_SYNC_TASKS_SELL: 'SELL',
};

const contentToSend = z.strictObject({
  title: z.string().nullable(),
  description: z.string().nullable(),
  image_paths: z.array(z.string()).nullable(),
  condition: z.string().nullable(),
  listing_fields: listingFieldValues.nullable(),
  shipping_payer: z.string().nullable(),
  shipping_duration: z.string().nullable(),
  shipping_origin_prefecture: z.string().nullable(),
  variations: z.array(
    z.strictObject({
      variation_id: z.int(),
      variation_name: z.string().nullable(),
      price: z.int().nullable(),
      sku_code: z.string().nullable(),
      jan_code: z.string().nullable(),
    }),
  ),
  items_not_reflected: z.array(contentItem),
  items_sent_to_platform: z.array(contentItem),
  content_hash: z.string(),
  listing_field_names_kept_from_open_page: z.array(z.string()),
});

const claimedPageSync = z.strictObject({
  page_sync_task_id: z.int(),
  claim_id: z.string(),
  lease_duration_seconds: z.int(),
  platform_account_id: z.int(),
  page_sync_to_send: z.strictObject({
    desired_page_action: z.enum(['NONE', 'KEEP', 'END', 'RESUME']),
    is_lower_only: z.boolean(),
    variations: z.array(
      z.strictObject({
        variation_id: z.int(),
        is_kept_on_page: z.boolean(),
        desired_quantity: z.int().nullable(),
        quantity_change: z.enum(['LOWER', 'RAISE', 'UNCHANGED']).nullable(),
        is_raise_allowed: z.boolean(),
        last_sent_price: z.int().nullable(),
        price_to_send: z.int().nullable(),
        is_listed_on_page: z.boolean(),
        external_variant_id: z.string().nullable(),
      }),
    ),
    content_to_send: contentToSend.nullable(),
    is_warning_accepted: z.boolean(),
    should_accept_platform_warnings: z.boolean(),
    consented_warning_kind_code: z.string().nullable(),
    should_delete_product: z.boolean(),
    last_sent_listing_fields: listingFieldValues,
    trades_applied_to_stock: z.array(
      z.strictObject({ external_sale_id: z.string(), external_variant_id: z.string() }),
    ),
  }),
  listing_page: z.strictObject({
    external_item_id: z.string(),
    url_id: z.string().nullable(),
    product_id: z.int(),
  }),
});

export const pageSyncRoutes: readonly Route[] = [
  route(
    'POST api/page-sync-tasks/claim/',
    {
      body: {
        platform_account_id: z.int(),
        job_kind: z.enum(['PAGE_SYNC_TASKS_PROTECT', 'PAGE_SYNC_TASKS_SELL']),
        logged_in_platform_account_ids: z.array(z.int()),
        device_id: z.string(),
      },
      answer: { claimed_page_sync_tasks: z.array(claimedPageSync) },
    },
    ({ body, now, seller, state }) => {
      requireMainPc(seller, body.device_id);
      const settings = settled(sellerSettingsOf(seller));
      const due = duePageSyncsOfSeller(settled(seller), now).due.filter(
        ({ platformAccountId, side }) =>
          platformAccountId === body.platform_account_id && side === SIDES[body.job_kind],
      );
      return {
        claimed_page_sync_tasks: due.slice(0, MAX_CLAIMED).flatMap((sync) => {
          const found = findPage(seller, sync.page.listingPageId);
          if (!found) return [];
          const { page, product, setting } = found;
          page.claimedContent = sync.shown;
          if (sync.content) keepPricesGivenOut(page, sync.shown);
          keepQuantitiesGivenOut(page, sync);
          page.claimedSide = sync.side;
          page.claimedEnding = sync.ending;
          return [
            {
              page_sync_task_id: page.listingPageId,
              ...claimTask(page, String(newId(state)), body.device_id, now),
              platform_account_id: setting.platformAccountId,
              page_sync_to_send: {
                ...pageSyncToSendOf(seller, sync, settings),
                consented_warning_kind_code: setting.warningConsent?.warningKindCode ?? null,
                content_to_send: contentToSendOf(sync, setting.platformCode),
              },
              listing_page: {
                external_item_id: page.externalItemId,
                url_id: page.urlId,
                product_id: product.productId,
              },
            },
          ];
        }),
      };
    },
  ),

  leaseExtensionRoute('page-sync-tasks', (seller, id) => {
    const found = findPage(seller, id);
    if (!found) throw skipped();
    return found.page;
  }),

  route(
    'POST api/page-sync-tasks/{page_sync_task_id}/register-result/',
    { body: { claim_id: z.string(), page_sync_report: pageSyncReport } },
    ({ body, slots, ...surroundings }) => {
      const found = findPage(surroundings.seller, slots.page_sync_task_id);
      if (!found) throw skipped();
      endClaim(found.page, body.claim_id);
      takePageSyncReport(surroundings, found, body.page_sync_report);
      return {};
    },
  ),
];

function pageSyncToSendOf(seller: SellerState, sync: PageSync, settings: SellerSettings) {
  const { content, page, shown } = sync;
  const variantIdOf = (variationId: number) =>
    page.listedVariations.find((one) => !one.isRemoved && one.variationId === variationId)
      ?.externalVariantId ?? null;
  const priceIn = (known: typeof page.lastSent, variationId: number) =>
    known?.variations.find((one) => one.variationId === variationId)?.price ?? null;
  const priceToSendOf = (variationId: number) =>
    content?.variations.find(({ variation }) => variation.variationId === variationId)?.price ??
    priceIn(shown, variationId);
  return {
    desired_page_action: sync.action,
    is_lower_only: sync.isHeld && !sync.content,
    variations: sync.variations.map(({ change, isKept, isListed, quantity, variationId }) => ({
      variation_id: variationId,
      is_kept_on_page: isKept,
      desired_quantity: quantity,
      quantity_change: change,
      is_raise_allowed: !sync.isHeld,
      last_sent_price: priceIn(page.lastSent, variationId),
      price_to_send: priceToSendOf(variationId),
      is_listed_on_page: isListed,
      external_variant_id: variantIdOf(variationId),
    })),
    is_warning_accepted:
      page.contentIssue?.state === 'ACCEPTED' &&
      page.contentIssue.contentHash === shown.contentHash,
    should_accept_platform_warnings: settings.shouldAcceptPlatformWarnings,
    should_delete_product: sync.ending?.isForGood ?? false,
    last_sent_listing_fields: page.lastSent?.listingFields ?? {},
    trades_applied_to_stock: [
      ...tradesOfPage(seller, page).map(({ trade }) => trade),
      ...ordersBeforeImportOf(settled(seller), sync.platformAccountId, page),
    ].flatMap(({ externalSaleId, externalVariantId }) =>
      externalSaleId !== null && externalVariantId !== null
        ? [{ external_sale_id: externalSaleId, external_variant_id: externalVariantId }]
        : [],
    ),
  };
}

function contentToSendOf(
  { content, isPriceAlone, page, shown }: PageSync,
  code: PlatformCode,
): z.infer<typeof contentToSend> | null {
  if (!content) return null;
  const { shipping } = content;
  const { changesOnlyPriceWhileOpen, hasVariants, requiredListingFields } = PLATFORMS[code];
  // Shipping that nobody has chosen yet stays as the page has it.
  const isShippingKnown = !Object.values(shipping).includes('INHERIT');
  const wholePage = {
    title: content.title,
    description: content.description,
    image_paths: content.photos.map(({ path }) => path),
    condition: content.condition,
    listing_fields: content.listingFields,
    shipping_payer: isShippingKnown ? shipping.payer : null,
    shipping_duration: isShippingKnown ? shipping.duration : null,
    shipping_origin_prefecture: isShippingKnown ? shipping.originPrefecture : null,
  };
  return {
    ...(changesOnlyPriceWhileOpen || isPriceAlone ? NO_PAGE_ITEMS : wholePage),
    variations: content.variations.map(({ price, variation }) => ({
      variation_id: variation.variationId,
      variation_name: hasVariants ? variation.name : null,
      // A page has one price, which a deleted variation no longer follows.
      price: variation.isDeleted ? null : price,
      sku_code: hasVariants ? variation.skuCode : null,
      jan_code: hasVariants ? variation.janCode : null,
    })),
    items_not_reflected: [],
    items_sent_to_platform: variationIdsOn(page).length > 0 ? itemsSentTo(code) : [],
    content_hash: shown.contentHash,
    listing_field_names_kept_from_open_page: requiredListingFields.filter(
      (name) => (content.listingFields[name] ?? '') === '',
    ),
  };
}

const NO_PAGE_ITEMS = {
  title: null,
  description: null,
  image_paths: null,
  condition: null,
  listing_fields: null,
  shipping_payer: null,
  shipping_duration: null,
  shipping_origin_prefecture: null,
};
