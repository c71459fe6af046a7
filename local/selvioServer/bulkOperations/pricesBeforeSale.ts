import { derivedOnce } from '../derivedOnce.ts';
import type { PlatformCode } from '../listings/listing.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { basePriceOf, type PriceWithPast, platformPriceOf } from '../products/earlierPrices.ts';
import { type Product, variationsInUse } from '../products/product.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { settled } from '../settled.ts';
import { type ProductPricesBody, productWithPrices } from './changeProductPrices.ts';
import type { BulkOperation } from './startBulkOperation.ts';

/** What a bulk change makes of a product's prices. */
export type PriceChange = {
  readonly before: Product;
  readonly after: Product;
  readonly parameters: BulkOperation['parameters'];
  readonly roundingUnitYen: number;
  /** The very same order has changed them already. */
  readonly isRepeated?: boolean;
};

/** What somebody pays for a variation: everywhere, or on a marketplace where it is something else. */
type ChangedPrice = {
  readonly platformCode: PlatformCode | null;
  readonly variationName: string | null;
  readonly present: number;
  readonly next: number;
  /** Before a sale. */
  readonly earlier: number;
};

/** What was marked down earlier than that was no part of the sale, and stays as cheap. */
const LONGEST_SALE_DAYS = 7;

/** What a price was before that, nobody asks any more. */
const REMEMBERED_DAYS = 60;

/** What a sale and its end have left too much by rounding. Who types the price again leaves that out. */
const ROUNDED_YEN = 2;

/** Null where a price would come out that can't be. */
export function priceChangeOf(
  { now, seller }: Pick<ListingSurroundings, 'now' | 'seller'>,
  product: Product,
  prices: ProductPricesBody,
  { parameters }: Pick<BulkOperation, 'parameters'>,
): PriceChange | null {
  const before = settled(product);
  const after = productWithPrices(before, prices, seller, now);
  const { priceRoundingUnitYen } = sellerSettingsOf(seller);
  return after && { before, after, parameters, roundingUnitYen: priceRoundingUnitYen };
}

/** Since when prices belong to the sale that the change ends, if only in part. Null: it is no end of a sale. */
export function endedSaleOf(changes: readonly PriceChange[]): string | null {
  const times = [...new Set(changes.flatMap(({ before }) => timesLowered(before, null)))].sort();
  const counts = times.map((since) => changes.filter((one) => endsSale(one, since)).length);
  const highest = Math.max(0, ...counts);
  const isMostlyLowered = changes.filter(raisesLoweredPrice).length * 2 >= changes.length;
  const latest = times[counts.lastIndexOf(highest)];
  return latest && (highest > 0 || isMostlyLowered) ? timeBefore(latest, LONGEST_SALE_DAYS) : null;
}

/** Some are too small for that, such as 25% more after 20% and 5% less. What is back already was in the sale, too. */
function raisesLoweredPrice({ before, isRepeated, parameters }: PriceChange): boolean {
  const { base_price_change: base, platform_price_changes: platforms } = orderOf(parameters);
  const changes = base.kind === 'UNCHANGED' ? Object.values(platforms) : [base];
  return (
    (isRepeated || timesLowered(before, null).length > 0) &&
    changes.some((one) => one.kind === 'CLEAR' || Number(one.adjustment?.adjustment_value) > 0)
  );
}

/** Whether all prices of the product become those from before a sale. */
function endsSale(change: PriceChange, since: string): boolean {
  return (
    isLoweredSince(change.before, since) &&
    changesAnything(change) &&
    pricesNotBack(change, since).length === 0
  );
}

/** Whether somebody still pays less than before, also where the seller has typed another price since. */
export function isLoweredSince(product: Product, since: string): boolean {
  const unchanged = { before: product, after: product, parameters: {} };
  return changedPricesOf(unchanged, since).some(
    ({ earlier, present }) => present < earlier - ROUNDED_YEN,
  );
}

export function endsAnySale(change: PriceChange): boolean {
  return timesLowered(change.before, null).some((since) => endsSale(change, since));
}

export function pricesNotBack(change: PriceChange, since: string): readonly ChangedPrice[] {
  return changedPricesOf(change, since).filter(
    (price) => Math.abs(price.next - price.earlier) > toleranceOf(price, change),
  );
}

/** Keeps in mind what a product that a bulk change lowers has cost, until its prices are back. */
export function rememberPrices(
  product: Product,
  change: PriceChange,
  { createdAt }: Pick<BulkOperation, 'createdAt'>,
): void {
  const { before } = change;
  const isLowered = changedPricesOf(change, createdAt).some(({ next, present }) => next < present);
  const times = timesLowered(before, null);
  const backSince = times
    .toSorted()
    .find(
      (since) =>
        changesAnything(change) &&
        changedPricesOf(change, since).every(
          (price) => price.next >= price.earlier - toleranceOf(price, change),
        ),
    );
  const oldest = timeBefore(createdAt, REMEMBERED_DAYS);
  const earlierPricesOf = ({ earlierPrices, price }: PriceWithPast) => [
    ...earlierPrices.filter(
      ({ loweredAt }) =>
        loweredAt >= oldest && times.includes(loweredAt) && (!backSince || loweredAt < backSince),
    ),
    // Also where it stays: the seller may type another one in the sale.
    ...(isLowered ? [{ price, loweredAt: createdAt }] : []),
  ];
  product.earlierPrices = earlierPricesOf(basePriceOf(before));
  for (const one of product.variations) {
    const kept = before.variations.find(({ variationId }) => variationId === one.variationId);
    if (kept) one.earlierPrices = earlierPricesOf(kept);
  }
  const switchesBefore = before.listingSettings.flatMap(({ switches }) => switches);
  for (const one of product.listingSettings.flatMap(({ switches }) => switches)) {
    const kept = switchesBefore.find((it) => it.listingSwitchId === one.listingSwitchId);
    if (kept) one.earlierPrices = earlierPricesOf(platformPriceOf(kept));
  }
}

function changedPricesOf(
  { after, before, parameters }: Omit<PriceChange, 'roundingUnitYen'>,
  since: string,
): readonly ChangedPrice[] {
  const nextOrigins = new Map(
    after.variations.map(({ price, variationId }) => [variationId, price ?? after.basePrice]),
  );
  const nextPlatformPrices = new Map(
    after.listingSettings.flatMap(({ switches }) =>
      switches.map((one) => [one.listingSwitchId, one.platformPrice]),
    ),
  );
  const listed = before.listingSettings.flatMap(({ platformCode, switches }) =>
    switches
      .filter(({ isOn }) => isOn)
      // Whoever clears a marketplace's own price wants it to be the product's, but may forget one from before the sale.
      .filter(
        (one) => !isCleared(parameters, platformCode) || loweringOf(platformPriceOf(one), since),
      )
      .map((one) => ({ ...one, platformCode })),
  );
  const earlierBasePrice = priceBefore(basePriceOf(before), since) ?? before.basePrice;
  const variations = variationsInUse(before);
  return variations.flatMap((variation) => {
    const { name, variationId } = variation;
    const variationName = variations.length > 1 ? name : null;
    const origin = {
      platformCode: null,
      variationName,
      present: variation.price ?? before.basePrice,
      next: nextOrigins.get(variationId) ?? after.basePrice,
      earlier: priceBefore(variation, since) ?? earlierBasePrice,
    };
    const onPlatforms = listed
      .filter((one) => one.variationId === variationId)
      .map((one) => ({
        platformCode: one.platformCode,
        variationName,
        present: one.platformPrice ?? origin.present,
        next: nextPlatformPrices.get(one.listingSwitchId) ?? origin.next,
        earlier: priceBefore(platformPriceOf(one), since) ?? origin.earlier,
      }))
      .filter(
        ({ earlier, next, present }) =>
          earlier !== origin.earlier || next !== origin.next || present !== origin.present,
      );
    return [origin, ...onPlatforms];
  });
}

/** Both ways are rounded, and the percentage has two decimals. */
function toleranceOf(
  { earlier, next, present }: ChangedPrice,
  { roundingUnitYen }: PriceChange,
): number {
  return earlier === present
    ? 0
    : (roundingUnitYen * (1 + next / Math.max(1, present))) / 2 + earlier / 10_000;
}

function isCleared(parameters: BulkOperation['parameters'], code: PlatformCode): boolean {
  return orderOf(parameters).platform_price_changes[code]?.kind === 'CLEAR';
}

type OrderedChange = {
  readonly kind: string;
  readonly adjustment: { readonly adjustment_value: string } | null;
};

/** Checked when the change was ordered. */
function orderOf(parameters: BulkOperation['parameters']) {
  return { platform_price_changes: {}, ...parameters } as {
    readonly base_price_change: OrderedChange;
    readonly platform_price_changes: Partial<Record<PlatformCode, OrderedChange>>;
  };
}

/** 5% less leaves ¥700 as it is where prices are rounded to ¥100. */
function changesAnything({ after, before }: PriceChange): boolean {
  const next = pricesOf(after);
  return pricesOf(before).some(({ price }, place) => price !== next[place]?.price);
}

const timesLowered = derivedOnce((product: Product) => {
  const times = pricesOf(product).flatMap(({ earlierPrices }) =>
    earlierPrices.map(({ loweredAt }) => loweredAt),
  );
  return [...new Set(times)].filter((since) => isLoweredSince(product, since));
});

function pricesOf(product: Product): readonly PriceWithPast[] {
  return [
    basePriceOf(product),
    ...product.variations,
    ...product.listingSettings.flatMap(({ switches }) => switches.map(platformPriceOf)),
  ];
}

function priceBefore(kept: PriceWithPast, since: string): number | null {
  return (loweringOf(kept, since) ?? kept).price;
}

function loweringOf(kept: PriceWithPast, since: string) {
  return kept.earlierPrices.find(({ loweredAt }) => loweredAt >= since);
}

function timeBefore(time: string, days: number): string {
  return new Date(Date.parse(time) - days * 86_400_000).toISOString();
}
