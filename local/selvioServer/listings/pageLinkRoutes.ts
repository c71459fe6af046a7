import { z } from 'zod';
import { PLATFORMS } from '../masters/platforms.ts';
import { endIncompleteBundles } from '../messages/endIncompleteBundles.ts';
import { hasPendingLinkRequest } from '../products/pendingLinkRequest.ts';
import {
  ownPriceOf,
  type Product,
  productRecord,
  variationIdsOf,
  variationsInUse,
} from '../products/product.ts';
import { trashProduct } from '../products/productTrash.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { moveSalesOfPage } from '../sales/moveSalesOfPage.ts';
import { tradesOfPage } from '../sales/tradeLookup.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { startOnce } from '../startOnce.ts';
import { changeStock } from '../stock/changeStock.ts';
import { isLeased } from '../taskClaim.ts';
import { addListingSetting, chooseDestination } from './addListingSetting.ts';
import { switchesShownThroughOthers } from './crossListing.ts';
import { type ListingSetting, type ListingSwitch, variationIdsOn } from './listing.ts';
import { findPage, findPageOfItem } from './listingLookup.ts';
import { hasFirstPage, type ListingSurroundings, listSwitches } from './listSwitches.ts';
import { mergeBlockersOf } from './mergeBlockers.ts';
import { askAboutPrice, isPriceTakenBack, keepTitleAndPrice, movePage } from './movePage.ts';
import { keepOwnTexts, ownTextsOf, textsToTakeAlong } from './ownTexts.ts';
import { pageContentOf } from './pageContent.ts';
import { changeWithPageEndings, endingPageFields, isPageEnding } from './pageEndings.ts';
import {
  isInPriorityOrder,
  listingSettingUsagesOf,
  removeListingSetting,
} from './removeListingSetting.ts';
import { leaveOut, turnOn } from './withdraw.ts';

/** Which product a page belongs to. */
export const pageLinkRoutes: readonly Route[] = [
  route(
    'POST api/listing-pages/products/',
    {
      body: {
        listings: z.array(
          z.strictObject({ platform_account_id: z.int(), listing_number: z.string() }),
        ),
      },
      answer: {
        listing_products: z.array(
          z.strictObject({
            platform_account_id: z.int(),
            listing_number: z.string(),
            product: z
              .strictObject({
                product_id: z.int(),
                product_name: z.string(),
                cover_image_url: z.string().nullable(),
              })
              .nullable(),
            sold_trade: z
              .strictObject({
                sold_price: z.int().nullable(),
                sold_at: z.iso.datetime(),
                trade_state: z.enum(['IN_PROGRESS', 'COMPLETED', 'CANCELLED', 'EXPIRED']),
                sale_id: z.int().nullable(),
              })
              .nullable(),
          }),
        ),
      },
    },
    ({ body, seller, serverAddress }) => ({
      listing_products: body.listings.map((listing) => {
        const found = findPageOfItem(seller, listing.platform_account_id, listing.listing_number);
        const trade = found && tradesOfPage(seller, found.page).at(-1)?.trade;
        const [cover] = found?.product.photos ?? [];
        return {
          ...listing,
          product: found && {
            product_id: found.product.productId,
            product_name: found.product.name,
            cover_image_url: cover ? `${serverAddress}/${cover.path}` : null,
          },
          sold_trade: trade
            ? {
                sold_price: trade.soldPrice,
                sold_at: trade.soldAt,
                trade_state: trade.tradeState,
                sale_id: trade.saleId,
              }
            : null,
        };
      }),
    }),
  ),

  route(
    'POST api/listing-pages/{listing_page_id}/relink/',
    {
      body: {
        link_target_product_id: z.int(),
        link_targets: z.array(
          z.strictObject({
            listed_variation_id: z.int(),
            seen_variation_id: z.int(),
            variation_id: z.int().nullable(),
          }),
        ),
        zero_stock_choices: z.array(
          z.strictObject({
            variation_id: z.int(),
            choice: z.enum(['CONTINUE_WITH_STOCK', 'END_WITH_ZERO_STOCK']),
            entered_stock: z.int().min(1).nullable(),
          }),
        ),
        is_page_ending_confirmed: z.boolean(),
        should_turn_off_source_listing_switches: z.boolean(),
        is_duplicate_product_merge: z.boolean(),
        should_trash_emptied_source_product: z.literal(true).optional(),
        device_id: z.string().nullable(),
      },
      answer: { is_source_product_trashed: z.boolean() },
      refusal: {
        current_link_targets: z.array(
          z.strictObject({ listed_variation_id: z.int(), variation_id: z.int() }),
        ),
        zero_stock_variation_ids: z.array(z.int()),
        merge_blockers: z.array(z.string()),
        ending_pages: z.array(endingPageFields).optional(),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller } = surroundings;
      const found = findPage(seller, slots.listing_page_id);
      const details = {
        current_link_targets: (found?.page.listedVariations ?? []).map((one) => ({
          listed_variation_id: one.listedVariationId,
          variation_id: one.variationId,
        })),
        zero_stock_variation_ids: [] as number[],
        merge_blockers: [] as string[],
      };
      if (!found) throw refused('LISTING_PAGE_ABSENT', 'E-RELINK-101', details);
      const { page, product: source, setting } = found;
      const target = seller.products.find((one) => one.productId === body.link_target_product_id);
      if (!target) throw refused('LINK_TARGET_PRODUCT_ABSENT', 'E-RELINK-102', details);
      if (target.isTrashed) throw refused('LINK_TARGET_PRODUCT_TRASHED', 'E-RELINK-103', details);
      if (target.productId === source.productId) {
        throw refused('LINK_TARGET_UNCHANGED', 'E-RELINK-104', details);
      }
      if (source.bundleComponents || target.bundleComponents) {
        throw refused('BUNDLE_PRODUCT', 'E-RELINK-105', details);
      }
      if (isReleased(seller, setting)) {
        throw refused('ACCOUNT_RELEASED', 'E-RELINK-106', details);
      }
      if (body.is_duplicate_product_merge) {
        const merge_blockers = [...mergeBlockersOf(seller, source, target, now)];
        if (merge_blockers.length > 0) {
          const blocked = { ...details, merge_blockers };
          throw refused('DUPLICATE_PRODUCT_MERGE_BLOCKED', 'E-RELINK-107', blocked);
        }
      }
      const isAsSeen =
        page.listedVariations.length === body.link_targets.length &&
        page.listedVariations.every((one) =>
          body.link_targets.some(
            (seen) =>
              seen.listed_variation_id === one.listedVariationId &&
              seen.seen_variation_id === one.variationId,
          ),
        );
      if (!isAsSeen) throw refused('LINK_TARGET_CHANGED_SINCE_SEEN', 'E-RELINK-108', details);

      const targetIds = new Map(
        body.link_targets.map((one) => [one.listed_variation_id, one.variation_id]),
      );
      const targetVariations = variationsInUse(target);
      const targetIdOf = (listedVariationId: number): number => {
        const chosenId = targetIds.get(listedVariationId) ?? null;
        const isAlone = chosenId === null && targetVariations.length === 1;
        const chosen = isAlone
          ? targetVariations[0]
          : targetVariations.find(({ variationId }) => variationId === chosenId);
        if (!chosen) throw refused('LINK_TARGET_VARIATION_ABSENT', 'E-RELINK-109', details);
        return chosen.variationId;
      };
      const listed = page.listedVariations.filter(({ isRemoved }) => !isRemoved);
      const listedTargetIds = listed.map((one) => targetIdOf(one.listedVariationId));
      if (new Set(listedTargetIds).size < listed.length) {
        throw refused('LINK_TARGET_VARIATION_CHOSEN_TWICE', 'E-RELINK-110', details);
      }
      const soldVariationIds = variationIdsOn(page);
      const settings = sellerSettingsOf(seller);
      const choices = new Map(body.zero_stock_choices.map((one) => [one.variation_id, one]));
      let hasMovedSales = false;
      const moveIt = () => {
        const settingFor = page.state === 'ENDED' ? chooseDestination : addListingSetting;
        const targetSetting = settingFor(surroundings, target, setting.platformCode);
        if (targetSetting.platformAccountId !== setting.platformAccountId) {
          throw refused('ACCOUNT_RELEASED', 'E-RELINK-106', details);
        }
        // Two products that are one thing have counted its sales apart, as the seller was told.
        if (!body.is_duplicate_product_merge) {
          hasMovedSales = moveSalesOfPage(surroundings, found, target, targetIdOf);
        }
        // What has ended sells nothing: its piece may have gone while the seller chose.
        const emptyIds = (page.state === 'ENDED' ? [] : target.variations)
          .filter((one) => one.stock === 0 && listedTargetIds.includes(one.variationId))
          .map(({ variationId }) => variationId);
        if (emptyIds.some((id) => !choices.has(id))) {
          const asked = { ...details, zero_stock_variation_ids: emptyIds };
          throw refused('ZERO_STOCK_CHOICE_MISSING', 'E-RELINK-111', asked);
        }
        for (const id of emptyIds) {
          const enteredStock = choices.get(id)?.entered_stock;
          if (!enteredStock) continue;
          changeStock(target, id, enteredStock);
          // The listing stays on sale, also where it was just to end.
          targetSetting.switches.filter((one) => one.variationId === id).forEach(turnOn);
        }
        const targetPlace = { product: target, setting: targetSetting };
        if (body.is_duplicate_product_merge) keepTitleAndPrice(seller, found, targetPlace);
        const texts = textsToTakeAlong(found, settings);
        if (!body.is_duplicate_product_merge && page.state !== 'ENDED') {
          keepOwnTexts(targetPlace, listedTargetIds, texts, settings);
        }
        const isTakenBack = isPriceTakenBack(found, target, settings);
        const moved = movePage(seller, found, targetPlace, targetIdOf);
        if (body.is_duplicate_product_merge) return;
        moved.linkedTexts = texts;
        if (!isTakenBack) askAboutPrice(seller, targetPlace, moved, now);
      };
      const shownThroughOthers = switchesShownThroughOthers(source, settings);
      // Whoever leaves the stock at 0 has just been told that the listing ends.
      const isConfirmed =
        body.is_page_ending_confirmed || choices.size > 0 || isPageEnding(seller, source, page);
      changeWithPageEndings(
        seller,
        target,
        { errorNumber: 'E-RELINK-112', isConfirmed, details },
        moveIt,
      );

      // A merge moves one page at most. It may stop here, and what is planned elsewhere would list the same
      // thing twice.
      const leftSwitches = body.is_duplicate_product_merge
        ? source.listingSettings.flatMap(({ switches }) => switches)
        : switchesWithoutPage(setting, soldVariationIds);
      const leftSwitchIds = leftSwitches.map(({ listingSwitchId }) => listingSwitchId);
      if (body.should_turn_off_source_listing_switches) leaveOut(source, leftSwitchIds);
      listSwitches(surroundings, source, setting, leftSwitchIds);
      if (!body.is_duplicate_product_merge) leaveMarketplace(source, setting);
      // A product that has its pieces back is there to be sold.
      const shouldTrash =
        body.should_trash_emptied_source_product === true &&
        !hasMovedSales &&
        isEmptied(seller, source);
      if (shouldTrash && !source.isTrashed) trashProduct(surroundings, source, true);
      listWhereShownBefore(surroundings, source, shownThroughOthers);
      return { is_source_product_trashed: shouldTrash };
    },
  ),

  route(
    'POST api/listing-pages/{listing_page_id}/split/',
    {
      body: {
        seen_product_id: z.int(),
        creating_request_id: z.string().min(1),
        split_stocks: z
          .array(z.strictObject({ listed_variation_id: z.int(), stock: z.int().min(0) }))
          .optional(),
        source_stocks: z
          .array(
            z.strictObject({
              variation_id: z.int(),
              seen_stock: z.int(),
              stock: z.int().min(0),
            }),
          )
          .optional(),
        is_source_stock_page_ending_confirmed: z.boolean(),
      },
      answer: { product_id: z.int() },
      refusal: {
        current_product_id: z.int().nullable().optional(),
        source_stock_refusal_reason: z.string().nullable().optional(),
        source_stock_error_number: z.string().nullable().optional(),
        ending_pages: z.array(endingPageFields).optional(),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller, state } = surroundings;
      const { startedId } = startOnce(seller, body.creating_request_id, () => {
        const found = findPage(seller, slots.listing_page_id);
        if (!found) throw refused('LISTING_PAGE_ABSENT', 'E-SPLIT-101');
        const { page, product: source, setting } = found;
        if (source.productId !== body.seen_product_id) {
          const details = { current_product_id: source.productId };
          throw refused('LISTING_PAGE_MOVED', 'E-SPLIT-102', details);
        }
        if (source.isTrashed) throw refused('PRODUCT_TRASHED', 'E-SPLIT-103');
        if (source.bundleComponents) throw refused('BUNDLE_PRODUCT', 'E-SPLIT-104');
        if (isReleased(seller, setting)) {
          throw refused('ACCOUNT_RELEASED', 'E-SPLIT-105');
        }
        if (isLeased(page, now)) throw refused('PAGE_SYNC_IN_PROGRESS', 'E-SPLIT-106');

        const settings = sellerSettingsOf(seller);
        const onPage = variationIdsOn(page);
        const content = pageContentOf(source, setting, onPage, settings);
        const { description, title } = ownTextsOf(found, settings);
        // Where somebody else has set a price on the page, the seller has yet to say which one holds.
        const priceOf = (variationId: number) =>
          page.observed.prices.find((one) => one.variationId === variationId)?.price ??
          content.variations.find(({ variation }) => variation.variationId === variationId)?.price;
        const basePrice = priceOf(onPage[0] ?? 0) ?? source.basePrice;
        const newIds = new Map<number, number>();
        const product = productRecord.parse({
          productId: newId(state),
          name: title,
          description: description ?? content.description,
          condition: content.condition,
          basePrice,
          shipping: source.shipping,
          createdAt: now.toISOString(),
          updatedAt: now.toISOString(),
          photos: content.photos.map(({ path }) => ({ productImageId: newId(state), path })),
          variations: page.listedVariations.map((listed) => {
            const id = newId(state);
            newIds.set(listed.listedVariationId, id);
            const one = source.variations.find((own) => own.variationId === listed.variationId);
            const entered = body.split_stocks?.find(
              (split) => split.listed_variation_id === listed.listedVariationId,
            );
            return {
              variationId: id,
              name: one?.name,
              price: ownPriceOf(priceOf(listed.variationId), basePrice),
              stock: entered?.stock ?? (page.state === 'OPEN' && !listed.isRemoved ? 1 : 0),
            };
          }),
        });
        seller.products.push(product);
        const kept = seller.products.find((one) => one.productId === product.productId) ?? product;
        const newSetting = addListingSetting(surroundings, kept, setting.platformCode);
        newSetting.shipping = setting.shipping;
        const newIdOf = (listedVariationId: number) => newIds.get(listedVariationId) ?? 0;
        const newPlace = { product: kept, setting: newSetting };
        const shownThroughOthers = switchesShownThroughOthers(source, settings);
        askAboutPrice(seller, newPlace, movePage(seller, found, newPlace, newIdOf), now);
        listWhereShownBefore(surroundings, source, shownThroughOthers);

        // The listing is another product's now, and nobody has asked for a second one.
        leaveOut(
          source,
          switchesWithoutPage(setting, onPage).map(({ listingSwitchId }) => listingSwitchId),
        );
        leaveMarketplace(source, setting);
        const confirmation = {
          errorNumber: 'E-SPLIT-107',
          isConfirmed: body.is_source_stock_page_ending_confirmed,
        };
        changeWithPageEndings(seller, source, confirmation, () => {
          for (const { seen_stock, stock, variation_id } of body.source_stocks ?? []) {
            const own = source.variations.find((one) => one.variationId === variation_id);
            if (own?.stock !== seen_stock) {
              throw refused('SOURCE_STOCK_REFUSED', 'E-SPLIT-108', {
                source_stock_refusal_reason: own ? 'STOCK_CHANGED' : 'VARIATION_ABSENT',
                source_stock_error_number: 'E-SPLIT-108',
              });
            }
            if (stock !== seen_stock) changeStock(source, variation_id, stock);
          }
        });
        endIncompleteBundles(surroundings, variationIdsOf(source));
        return product.productId;
      });
      return { product_id: startedId };
    },
  ),
];

/** The switches of what a moved page sold and no other page sells there. Other sizes have their own pages. */
function switchesWithoutPage(
  setting: ListingSetting,
  soldVariationIds: readonly number[],
): readonly ListingSwitch[] {
  return setting.switches.filter(
    (one) =>
      // Where one page holds all variations, the others would have joined it.
      (PLATFORMS[setting.platformCode].hasVariants || soldVariationIds.includes(one.variationId)) &&
      !hasFirstPage(setting, one),
  );
}

/** Drops a marketplace that the product no longer uses, or the seller's next start would list it there. */
function leaveMarketplace(source: Product, setting: ListingSetting): void {
  const isUsed = listingSettingUsagesOf(setting).length > 0 || isInPriorityOrder(source, setting);
  if (!isUsed) removeListingSetting(source, setting);
}

/** The listing that another marketplace has shown there is another product's now. */
function listWhereShownBefore(
  surroundings: ListingSurroundings,
  product: Product,
  shownThroughOthers: ReturnType<typeof switchesShownThroughOthers>,
): void {
  for (const { setting, switchIds } of shownThroughOthers) {
    listSwitches(surroundings, product, setting, switchIds);
  }
}

/** Neither a listing nor a sale is left, and no listing is on its way. */
function isEmptied(seller: SellerState, product: Product): boolean {
  return (
    product.trades.length === 0 &&
    product.listingSettings.every(({ pages, tasks }) => pages.length + tasks.length === 0) &&
    !hasPendingLinkRequest(seller, product)
  );
}
