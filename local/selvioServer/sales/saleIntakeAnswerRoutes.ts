import { z } from 'zod';
import { seenInSellingList } from '../imports/listingSnapshots.ts';
import { chooseDestination } from '../listings/addListingSetting.ts';
import { platformCode } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { taskOfSwitch } from '../listings/listingTasks.ts';
import { hasUnendedPage } from '../listings/listSwitches.ts';
import { openPage } from '../listings/openPage.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { bundleListingFields, putBundleProduct } from '../messages/bundleProduct.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import {
  forgetSaleIntake,
  leaveToSeller,
  type SaleIntake,
  saleIntakesOf,
  settleSale,
  soldVariationIdOf,
} from './saleIntakes.ts';
import type { PagePlace } from './sellFromPage.ts';

/** Sales that Selvio can't settle by itself: the seller says what was sold, and whether. */
export const saleIntakeAnswerRoutes: readonly Route[] = [
  route(
    'GET api/sale-intakes/awaiting-answer/',
    {
      answer: {
        sale_intakes_awaiting_answer: z.array(
          z.strictObject({
            sale_intake_id: z.int(),
            state: z.enum(['UNLINKED', 'UNCONFIRMED']),
            platform_code: platformCode,
            platform_name: z.string(),
            platform_account_id: z.int(),
            external_item_id: z.string(),
            quantity: z.int(),
            sold_price: z.int().nullable(),
            first_seen_at: z.iso.datetime(),
            listing_title: z.string().nullable(),
            product: z
              .strictObject({
                product_id: z.int(),
                product_name: z.string(),
                listed_variation_ids: z.array(z.int()),
              })
              .nullable(),
          }),
        ),
      },
    },
    ({ now, seller }) => ({
      sale_intakes_awaiting_answer: saleIntakesOf(seller).intakes.flatMap((intake) => {
        const { externalItemId, platformAccountId, state } = intake;
        if (state !== 'UNLINKED' && state !== 'UNCONFIRMED') return [];
        const code = platformAccountOf(seller, platformAccountId).platformCode;
        const place = findPageOfItem(seller, platformAccountId, externalItemId);
        return {
          sale_intake_id: intake.saleIntakeId,
          state,
          platform_code: code,
          platform_name: PLATFORMS[code].name,
          platform_account_id: platformAccountId,
          external_item_id: externalItemId,
          quantity: intake.quantity,
          sold_price: intake.soldPrice,
          first_seen_at: intake.firstSeenAt ?? intake.soldAt ?? now.toISOString(),
          listing_title: intake.listingTitle ?? seenInSellingList(seller, intake)?.title ?? null,
          product: place && {
            product_id: place.product.productId,
            product_name: place.product.name,
            listed_variation_ids: variationIdsPerhapsOn(place),
          },
        };
      }),
    }),
  ),

  route(
    'POST api/sale-intakes/{sale_intake_id}/ignore/',
    { body: { ignore_cause: z.enum(['MANUAL', 'DECLARED_UNSOLD']) } },
    ({ body, seller, slots }) => {
      const intake = openIntakeOf(seller, slots.sale_intake_id);
      if (intake.state === 'UNLINKED') {
        if (body.ignore_cause === 'DECLARED_UNSOLD') {
          throw refused('DECLARED_UNSOLD_ON_UNLINKED_SALE_INTAKE', 'E-SALE-414');
        }
        intake.state = 'IGNORED';
      } else {
        // The listing may still be sold, and that sale must count.
        forgetSaleIntake(seller, intake);
      }
      return {};
    },
  ),

  route(
    'POST api/sale-intakes/{sale_intake_id}/treat-as-sold/',
    {
      body: { variation_id: z.int().nullable() },
      answer: { sale_intake_state: z.enum(['DONE', 'UNLINKED', 'BEFORE_LISTING']) },
    },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const intake = openIntakeOf(seller, slots.sale_intake_id);
      const place = findPageOfItem(seller, intake.platformAccountId, intake.externalItemId);
      if (!place) {
        leaveToSeller(surroundings, intake, 'UNLINKED');
        return { sale_intake_state: 'UNLINKED' as const };
      }
      const { openedAt } = place.page;
      if (openedAt && intake.soldAt && new Date(intake.soldAt) < new Date(openedAt)) {
        forgetSaleIntake(seller, intake);
        return { sale_intake_state: 'BEFORE_LISTING' as const };
      }
      const isPerhapsOnPage = variationIdsPerhapsOn(place).some((id) => id === body.variation_id);
      if (!soldVariationIdOf(place, intake.externalVariantId) && !isPerhapsOnPage) {
        throw refused('VARIATION_CHOICE_MISSING', 'E-SALE-413');
      }
      settleSale(surroundings, intake, body.variation_id);
      return { sale_intake_state: 'DONE' as const };
    },
  ),

  route(
    'POST api/sale-intakes/{sale_intake_id}/link-to-product/',
    { body: { product_id: z.int(), variation_id: z.int() } },
    ({ body, slots, ...surroundings }) => {
      const { seller, state } = surroundings;
      const intake = intakeOf(seller, slots.sale_intake_id);
      if (!intake) throw refused('SALE_INTAKE_ABSENT', ABSENT);
      const product = seller.products.find(({ productId }) => productId === body.product_id);
      if (!product) throw refused('LINK_TARGET_PRODUCT_ABSENT', 'E-SALE-441');
      if (intake.state !== 'UNLINKED') throw refused('SALE_INTAKE_NOT_UNLINKED', NOT_UNLINKED);
      if (product.isTrashed) throw refused('LINK_TARGET_PRODUCT_NOT_ACTIVE', 'E-SALE-442');
      if (product.bundleComponents) throw refused('LINK_TARGET_PRODUCT_IS_BUNDLE', 'E-SALE-443');
      const account = platformAccountOf(seller, intake.platformAccountId);
      if (account.releaseCause) throw refused('SALE_INTAKE_ACCOUNT_RELEASED', 'E-SALE-444');
      if (PLATFORMS[account.platformCode].hasQuantity) {
        throw refused('PLATFORM_HAS_QUANTITY', 'E-SALE-445');
      }
      if (findPageOfItem(seller, intake.platformAccountId, intake.externalItemId)) {
        throw refused('LISTING_PAGE_ALREADY_REGISTERED', 'E-SALE-446');
      }
      const variation = product.variations.find(
        ({ isDeleted, variationId }) => !isDeleted && variationId === body.variation_id,
      );
      if (!variation) throw refused('LINKED_VARIATION_DELETED', 'E-SALE-902');
      if (product.basePrice === 0) throw refused('LINK_TARGET_PRICE_NOT_ENTERED', 'E-SALE-955');
      const setting = chooseDestination({ seller, state }, product, account.platformCode);
      const ownSwitch = setting.switches.find((one) => one.variationId === variation.variationId);
      if (ownSwitch && hasUnendedPage(setting, ownSwitch)) {
        throw refused('SELLING_PAGE_ALREADY_EXISTS', 'E-SALE-446');
      }
      openPage(state, product, setting, {
        externalItemId: intake.externalItemId,
        urlId: intake.urlId,
        listedVariations: [{ variationId: variation.variationId }],
        // The page says what the seller wrote on the marketplace.
        lastSent: null,
      });
      // What a task may have listed before the sale is what has sold. The next piece is listed anew.
      const task = ownSwitch && taskOfSwitch(setting, ownSwitch);
      const soldAt = intake.soldAt ?? intake.firstSeenAt ?? '';
      if (task?.claim && task.scheduledAt <= soldAt) {
        setting.tasks.splice(setting.tasks.indexOf(task), 1);
      }
      settleSale(surroundings, intake);
      return {};
    },
  ),

  route(
    'POST api/sale-intakes/{sale_intake_id}/link-as-bundle/',
    {
      body: {
        component_variation_ids: z.array(z.int()).min(1),
        bundle_listing: bundleListingFields,
        bundle_request_id: z.null(),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const intake = intakeOf(seller, slots.sale_intake_id);
      if (!intake) throw refused('SALE_INTAKE_ABSENT_FOR_SELLER', ABSENT);
      if (intake.state !== 'UNLINKED') throw refused('SALE_INTAKE_NOT_UNLINKED', NOT_UNLINKED);
      const { externalItemId, platformAccountId, urlId } = intake;
      if (findPageOfItem(seller, platformAccountId, externalItemId)) {
        throw refused('BUNDLE_LISTING_ALREADY_REGISTERED', 'E-BUNDLE-733');
      }
      putBundleProduct(surroundings, body.component_variation_ids, {
        ...body.bundle_listing,
        platformAccountId,
        externalItemId,
        urlId,
        state: 'OPEN',
      });
      return {};
    },
  ),
];

const ABSENT = 'E-SALE-411';
const NOT_UNLINKED = 'E-SALE-412';

/** In a shop, another variation may have joined the page without a report. */
function variationIdsPerhapsOn({ page, setting }: PagePlace): number[] {
  const joining = PLATFORMS[setting.platformCode].hasVariants ? setting.switches : [];
  const ids = [...page.listedVariations, ...joining].map(({ variationId }) => variationId);
  return [...new Set(ids)];
}

function intakeOf(seller: SellerState, id: number): SaleIntake | undefined {
  return saleIntakesOf(seller).intakes.find(({ saleIntakeId }) => saleIntakeId === id);
}

/** One that the seller can answer. */
function openIntakeOf(seller: SellerState, id: number): SaleIntake {
  const intake = intakeOf(seller, id);
  if (!intake) throw refused('SALE_INTAKE_ABSENT', ABSENT);
  if (intake.state === 'WAITING') throw refused('SALE_INTAKE_IN_PROGRESS', 'E-SALE-414');
  if (intake.state === 'IGNORED') throw refused('SALE_INTAKE_ALREADY_SETTLED', NOT_UNLINKED);
  return intake;
}
