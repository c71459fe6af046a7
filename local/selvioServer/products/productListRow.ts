import { z } from 'zod';
import { crossListingDisplay, crossListingDisplayOf } from '../listings/crossListing.ts';
import { type ListingSetting, platformCode, variationIdsOn } from '../listings/listing.ts';
import { listingState, listingStateOf, reservedAtOf } from '../listings/listingStates.ts';
import { listingTaskDisplay, listingTaskDisplayOf } from '../listings/listingTaskDisplay.ts';
import { needsSettingsOf } from '../listings/needsSettings.ts';
import { isWithdrawalAwaited } from '../listings/pageEndings.ts';
import { displayOrderOf } from '../masters/platforms.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { attentionFields } from './attention.ts';
import { isDraft, type Product, totalStockOf, type Variation, variationsInUse } from './product.ts';
import { attentionsOf } from './productAttentions.ts';
import { productListTab, tabsOf } from './productListQuery.ts';

const priceFields = { price: z.int(), is_varying_by_variation: z.boolean() };

export const productListRow = z.strictObject({
  product_id: z.int(),
  name: z.string(),
  base_price: z.int(),
  state: z.enum(['ACTIVE', 'TRASHED']),
  is_pinned: z.boolean(),
  ai_generation_state: z.enum(['NOT_REQUESTED', 'RUNNING', 'DONE', 'FAILED']),
  created_at: z.iso.datetime(),
  updated_at: z.iso.datetime(),
  cover_image: z.strictObject({
    product_image_id: z.int(),
    path: z.string(),
    signed_url: z.url(),
  }),
  list_price: z.strictObject(priceFields),
  sku_column: z.strictObject({
    first_sku_code: z.string().nullable(),
    other_variation_count: z.int(),
  }),
  separate_platform_price_count: z.int(),
  platform_prices: z.array(z.strictObject({ platform_code: platformCode, ...priceFields })),
  total_stock: z.int(),
  tabs: z.array(productListTab),
  listing_state: listingState.nullable(),
  has_on_sale_listing: z.boolean(),
  is_listing_missed: z.boolean(),
  has_reservation: z.boolean(),
  reaction_total: z
    .strictObject({
      like_count: z.int(),
      view_count: z.int(),
      comment_count: z.int(),
      is_partial: z.boolean(),
    })
    .nullable(),
  platform_listing_states: z.array(
    z.strictObject({
      platform_code: platformCode,
      is_on: z.boolean(),
      listing_state: listingState.nullable(),
      is_withdrawal_awaited: z.boolean(),
      has_never_listed_switch: z.boolean(),
      has_sale_after_withdrawal: z.boolean(),
      reservation_scheduled_at: z.iso.datetime().nullable(),
      listing_task_displays: z.array(listingTaskDisplay),
      cross_listing_display: crossListingDisplay.nullable(),
    }),
  ),
  attentions: z.array(attentionFields),
  needs_settings: z.array(
    z.strictObject({
      kind: z.string(),
      reasons: z.array(z.string()),
      subject_kind: z.string(),
      subject_id: z.int(),
    }),
  ),
});

type ProductListRow = z.infer<typeof productListRow>;

export function productListRowOf(
  product: Product,
  {
    now,
    seller,
    serverAddress,
  }: { readonly now: Date; readonly seller: SellerState; readonly serverAddress: string },
): ProductListRow {
  const { listingSettings, photos } = product;
  const [cover] = photos;
  if (!cover) throw new Error(`The product ${product.productId} has no photo.`);
  const tabs = tabsOf(product, now);
  const states = listingSettings.map((setting) => listingStateOf(product, setting));
  const variations = variationsInUse(product);
  const settings = sellerSettingsOf(seller);
  const withOwnPrice = listingSettings.filter(({ switches }) =>
    switches.some(({ platformPrice }) => platformPrice !== null),
  );
  const toSellOn = listingSettings.filter(({ switches }) => switches.some(({ isOn }) => isOn));
  // Beside a price that differs, the seller looks for the others' prices, also when all are withdrawn.
  const pricedSettings = listingSettings
    .filter(
      (setting) =>
        withOwnPrice.includes(setting) || toSellOn.length === 0 || toSellOn.includes(setting),
    )
    .toSorted(
      (one, other) => displayOrderOf(one.platformCode) - displayOrderOf(other.platformCode),
    );
  return {
    product_id: product.productId,
    name: product.name,
    base_price: product.basePrice,
    state: product.isTrashed ? 'TRASHED' : 'ACTIVE',
    is_pinned: product.isPinned,
    ai_generation_state: product.hasTextsOfAi ? 'DONE' : 'NOT_REQUESTED',
    created_at: product.createdAt,
    updated_at: product.updatedAt,
    cover_image: {
      product_image_id: cover.productImageId,
      path: cover.path,
      signed_url: `${serverAddress}/${cover.path}`,
    },
    list_price: priceOf(variations.map(({ price }) => price ?? product.basePrice)),
    sku_column: {
      first_sku_code: variations[0]?.skuCode ?? null,
      other_variation_count: Math.max(0, variations.length - 1),
    },
    separate_platform_price_count: withOwnPrice.length,
    platform_prices:
      withOwnPrice.length === 0
        ? []
        : pricedSettings.map((setting) => ({
            platform_code: setting.platformCode,
            ...priceOf(variations.map((one) => priceOnPlatform(product, one, setting))),
          })),
    total_stock: totalStockOf(product),
    tabs: [...tabs],
    listing_state: listingState.options.find((state) => states.includes(state)) ?? null,
    has_on_sale_listing: tabs.includes('ON_SALE'),
    is_listing_missed:
      tabs.includes('UNLISTED') &&
      !isDraft(product) &&
      listingSettings.some(
        ({ tasks }, index) =>
          states[index] === 'LISTING_CANDIDATE' && tasks.every(({ state }) => state === 'FAILED'),
      ),
    has_reservation: tabs.includes('RESERVED'),
    reaction_total: reactionTotalOf(listingSettings),
    platform_listing_states: listingSettings
      .map((setting, index) => ({
        platform_code: setting.platformCode,
        is_on: setting.switches.some(({ isOn }) => isOn),
        listing_state: states[index] ?? null,
        is_withdrawal_awaited: isWithdrawalAwaited(seller, product, setting),
        has_never_listed_switch: setting.switches.some((one) => !hasBeenListed(one, setting)),
        has_sale_after_withdrawal: false,
        reservation_scheduled_at: reservedAtOf(setting, now),
        listing_task_displays: setting.tasks
          .filter(({ state }) => state !== 'FAILED')
          .map((task) => listingTaskDisplayOf(seller, setting, task, now)),
        cross_listing_display:
          variations
            .map((one) => crossListingDisplayOf(product, setting, one.variationId, settings))
            .find(Boolean) ?? null,
      }))
      .toSorted(
        (one, other) => displayOrderOf(one.platform_code) - displayOrderOf(other.platform_code),
      ),
    attentions: [...attentionsOf(seller, product, now)],
    needs_settings: needsSettingsOf(product, settings).map((one) => ({
      kind: one.kind,
      reasons: [...one.reasons],
      subject_kind: one.subjectKind,
      subject_id: one.subjectId,
    })),
  };
}

function priceOf(prices: readonly number[]): ProductListRow['list_price'] {
  return { price: Math.min(...prices), is_varying_by_variation: new Set(prices).size > 1 };
}

function priceOnPlatform(
  { basePrice }: Product,
  { price, variationId }: Variation,
  { switches }: ListingSetting,
): number {
  const itsSwitch = switches.find((one) => one.variationId === variationId);
  return itsSwitch?.platformPrice ?? price ?? basePrice;
}

function hasBeenListed(
  { variationId }: { readonly variationId: number },
  { pages }: ListingSetting,
): boolean {
  return pages.some((page) => variationIdsOn(page).includes(variationId));
}

function reactionTotalOf(
  listingSettings: readonly ListingSetting[],
): ProductListRow['reaction_total'] {
  const pages = listingSettings.flatMap((setting) => setting.pages);
  const counted = pages.flatMap(({ reactions }) => reactions ?? []);
  if (counted.length === 0) return null;
  const totalOf = (name: keyof (typeof counted)[number]) =>
    counted.reduce((total, reactions) => total + (reactions[name] ?? 0), 0);
  return {
    like_count: totalOf('likeCount'),
    view_count: totalOf('viewCount'),
    comment_count: totalOf('commentCount'),
    // Hardly any marketplace tells every count. Only missing comments matter: one may be a question.
    is_partial: pages.some(({ reactions }) => !reactions || reactions.commentCount === null),
  };
}
