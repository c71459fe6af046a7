import { z } from 'zod';
import { japanDayOf } from '#shared/japanDay.ts';
import { platformCode } from '../listings/listing.ts';
import { titleOfVariation } from '../listings/pageContent.ts';
import { withdrawalFailureOf } from '../listings/pageSync.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { findBundleRequest } from '../messages/bundleRequests.ts';
import { contentTextOf } from '../messages/requestedListings.ts';
import type { Product } from '../products/product.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { isMarketplaceClosed } from '../sales/salesListProgresses.ts';
import { shortageOf } from '../sales/soldPieces.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { type Notification, notificationKind } from './notify.ts';
import { matterOf, notSellableReasonOf } from './waitingNotifications.ts';

const soldNotice = z.strictObject({
  sold_price: z.int().nullable(),
  currency: z.string().nullable(),
  stock_before_sale: z.int().nullable(),
  stock_after_sale: z.int().nullable(),
  platform_states: z.array(
    z.strictObject({
      platform_code: platformCode,
      platform_name: z.string(),
      state: z.enum([
        'SOLD',
        'WITHDRAWAL_FAILING',
        'ON_SALE',
        'PAUSED',
        'WITHDRAWN_BY_SALE',
        'ENDED',
      ]),
    }),
  ),
});

export const notificationView = z.strictObject({
  notification_id: z.int(),
  notification_kind: notificationKind,
  is_informational: z.boolean(),
  title: z.string(),
  body_texts: z.array(z.string()),
  created_at: z.iso.datetime(),
  product: z
    .strictObject({
      product_id: z.int(),
      product_name: z.string(),
      cover_image_url: z.string().nullable(),
    })
    .nullable(),
  platform: z.strictObject({ platform_code: platformCode, platform_name: z.string() }).nullable(),
  platform_account_id: z.int().nullable(),
  unresolved_shortage: z.int().nullable(),
  unlinked_sale_count: z.int().nullable(),
  answer_subject: z.strictObject({ subject_kind: z.string(), subject_id: z.int() }).nullable(),
  sale_id: z.int().nullable(),
  sold_notice: soldNotice.nullable(),
  display_values: z.strictObject({ not_sellable_reason: z.string().nullable() }).optional(),
});

type Surroundings = { readonly seller: SellerState; readonly serverAddress: string };

/** As the seller's screens show it. What it tells of is told as it stands now. */
export function viewOfNotification(
  { seller, serverAddress }: Surroundings,
  notification: Notification,
  isWaiting: boolean,
): z.infer<typeof notificationView> {
  const { answerSubject, kind, variationId } = notification;
  const product = seller.products.find(({ productId }) => productId === notification.productId);
  const [cover] = product?.photos ?? [];
  const variation = product?.variations.find((one) => one.variationId === variationId);
  const bundleRequest =
    answerSubject?.subjectKind === 'BUNDLE_REQUEST' &&
    findBundleRequest(seller, answerSubject.subjectId);
  const unlinked = saleIntakesOf(seller).intakes.filter(
    ({ platformAccountId, state }) =>
      state === 'UNLINKED' && platformAccountId === notification.platformAccountId,
  );
  return {
    notification_id: notification.notificationId,
    notification_kind: kind,
    is_informational: matterOf(notification) === null,
    title: earlierDayOf(product, notification) + notification.title,
    body_texts: [
      ...(bundleRequest ? [contentTextOf(seller, bundleRequest)] : []),
      ...notification.bodyTexts,
    ],
    created_at: notification.createdAt,
    product: product
      ? {
          product_id: product.productId,
          // The seller takes the right size from the shelf.
          product_name: variation ? titleOfVariation(product, variation) : product.name,
          cover_image_url: cover ? `${serverAddress}/${cover.path}` : null,
        }
      : null,
    platform: notification.platformCode && {
      platform_code: notification.platformCode,
      platform_name: PLATFORMS[notification.platformCode].name,
    },
    platform_account_id: notification.platformAccountId,
    unresolved_shortage:
      kind === 'DOUBLE_SALE' && variationId !== null ? shortageOf(seller, variationId) : null,
    unlinked_sale_count: kind === 'SALE_UNLINKED' ? unlinked.length : null,
    // Screens ask whether to go on with whatever names a bulk operation here.
    answer_subject:
      answerSubject && (answerSubject.subjectKind !== 'BULK_OPERATION' || isWaiting)
        ? { subject_kind: answerSubject.subjectKind, subject_id: answerSubject.subjectId }
        : null,
    sale_id: notification.saleId,
    sold_notice: kind === 'SOLD' && product ? soldNoticeOf(seller, product, notification) : null,
    ...(kind === 'BUNDLE_COMPONENT_NOT_SELLABLE' && {
      display_values: {
        not_sellable_reason: product ? notSellableReasonOf(seller, product) : null,
      },
    }),
  };
}

/** After days without Selvio a sale is news, and its buyer has waited for the goods since then. */
function earlierDayOf(
  product: Product | undefined,
  { createdAt, kind, saleId }: Notification,
): string {
  const trade = product?.trades.find((one) => one.saleId === saleId);
  const soldOn = trade && japanDayOf(new Date(trade.soldAt));
  if (kind !== 'SOLD' || !soldOn || soldOn === japanDayOf(new Date(createdAt))) return '';
  const [, month, day] = soldOn.split('-').map(Number);
  // Where a marketplace tells only when a trade last moved, the buyer has waited for longer.
  return `${month}月${day}日までに`;
}

function soldNoticeOf(
  seller: SellerState,
  product: Product,
  { saleId }: Notification,
): z.infer<typeof soldNotice> | null {
  const trade = product.trades.find((one) => one.saleId === saleId);
  if (!trade) return null;
  const { quantity, soldPrice, stockBefore, variationId } = trade;
  return {
    sold_price: soldPrice,
    currency: 'JPY',
    stock_before_sale: stockBefore,
    stock_after_sale: stockBefore === null ? null : Math.max(0, stockBefore - quantity),
    platform_states: product.listingSettings.flatMap((setting) => {
      const page = setting.pages.findLast(({ listedVariations }) =>
        listedVariations.some((one) => one.variationId === variationId),
      );
      if (!page) return [];
      return {
        platform_code: setting.platformCode,
        platform_name: PLATFORMS[setting.platformCode].name,
        state: stateAfterSale(
          page,
          withdrawalFailureOf(product, setting, page, sellerSettingsOf(seller)) !== null &&
            !isMarketplaceClosed(seller, setting),
        ),
      };
    }),
  };
}

function stateAfterSale(
  { state, stopCause }: Product['listingSettings'][number]['pages'][number],
  isWithdrawalFailing: boolean,
) {
  if (stopCause === 'SOLD') return 'SOLD';
  if (stopCause === 'STOCK_OUT') return 'WITHDRAWN_BY_SALE';
  if (state === 'ENDED') return 'ENDED';
  if (isWithdrawalFailing) return 'WITHDRAWAL_FAILING';
  return state === 'OPEN' ? 'ON_SALE' : 'PAUSED';
}
