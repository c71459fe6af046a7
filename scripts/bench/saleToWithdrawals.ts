import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import type { ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listAnotherOne } from '../../tests/support/listAnotherOne.ts';
import type { TimeSpan } from '../../tests/support/quickTime.ts';
import { ShopAtWork } from '../../tests/support/shopAtWork.ts';
import { type Measurement, medianOf } from './measurement.ts';

const SALES = 5;
/** What Selvio may add to the marketplaces' own pace, as a share of it. */
const OWN_SHARE = 0.1;
const PLATFORM_CODES = platformCode.options;
/** Where sales that are not paid out yet stand. */
const SALES_LIST = ['rakumaWeb', 'GET /ajax/item/trading'] as const;

/** From the first look at a list that shows a sale until the product is on sale nowhere else. */
export async function benchSaleToWithdrawals(): Promise<readonly Measurement[]> {
  await using shop = await ShopAtWork.open(PLATFORM_CODES);
  const { time } = shop;
  await shop.startSelvio();
  await time.leapWhile(async () => {
    while (shop.pagesKnown().length < PLATFORM_CODES.length) await wait(20);
  });
  for (let number = 1; number < SALES; number += 1) listAnotherOne(shop, number);
  using answers = new AnswerTimes(time.now);

  const durations: number[] = [];
  const ownSteps: number[] = [];
  const ownShares: number[] = [];
  for (let number = 0; number < SALES; number += 1) {
    const sale = await time.leapWhile(() => sellOne(shop, number));
    const steps = gapsBetween([...time.waits, ...answers.spans], sale);
    durations.push(sale.until - sale.from);
    ownShares.push(steps.reduce((sum, step) => sum + step, 0));
    ownSteps.push(...steps);
  }
  const duration = medianOf(durations);
  const pace = duration - medianOf(ownShares);
  return [
    {
      name: 'from a marketplace showing a sale to the last of four withdrawals',
      median: duration / 1000,
      unit: 's',
      limit: (pace * (1 + OWN_SHARE)) / 1000,
    },
    {
      name: 'the least that the rests between requests and the answers allow',
      median: pace / 1000,
      unit: 's',
    },
    { name: "Selvio's own share in one step of it", median: medianOf(ownSteps), unit: 'ms' },
    { name: 'the longest of these steps', median: Math.max(...ownSteps), unit: 'ms' },
  ];
}

async function sellOne({ marketplaces, server, time }: ShopAtWork, number: number) {
  const { state } = marketplaces;
  const account = state.accountOf('RAKUMA');
  const settings = sellerOf(server.state).products[number]?.listingSettings ?? [];
  const itemIds = settings.flatMap(({ pages }) => pages.map((page) => page.externalItemId));
  const bought = itemIds.find((itemId) => account.listingOf(itemId)) ?? '';
  const from = await new Promise<number>((resolve) => {
    const deed = () => {
      state.setTrouble(SALES_LIST[0], null, SALES_LIST[1]);
      const now = time.now().getTime();
      // Sold a second ago, so that the list that is being read shows the sale.
      buyListing({ account, now: new Date(now - 1000) }, bought);
      resolve(now);
    };
    state.setTrouble(SALES_LIST[0], { kind: 'MEANWHILE', deed }, SALES_LIST[1]);
  });
  const isOpen = (itemId: string) =>
    PLATFORM_CODES.some(
      (code) => state.accountOf(code).listingOf(itemId)?.state === ListingState.OPEN,
    );
  while (itemIds.some(isOpen)) await wait(1);
  return { from, until: time.now().getTime() };
}

/** Tells the time in which the Selvio server or a marketplace has something to answer. */
class AnswerTimes implements Disposable {
  readonly spans: TimeSpan[] = [];
  readonly #now: () => Date;

  constructor(now: () => Date) {
    this.#now = now;
    subscribe(REQUEST_RECEIVED, this.#note);
  }

  readonly #note = (message: unknown): void => {
    const { response } = message as { readonly response: ServerResponse }; // Node.js says so
    const from = this.#now().getTime();
    response.once('finish', () => this.spans.push({ from, until: this.#now().getTime() }));
  };

  [Symbol.dispose](): void {
    unsubscribe(REQUEST_RECEIVED, this.#note);
  }
}

const REQUEST_RECEIVED = 'http.server.request.start';

/** How long each part of a time was that no other span covers. */
function gapsBetween(spans: readonly TimeSpan[], { from, until }: TimeSpan): readonly number[] {
  const gaps: number[] = [];
  let coveredUntil = from;
  for (const span of spans.toSorted((one, other) => one.from - other.from)) {
    if (span.until <= coveredUntil) continue;
    if (span.from >= until) break;
    if (span.from > coveredUntil) gaps.push(span.from - coveredUntil);
    coveredUntil = span.until;
  }
  if (coveredUntil < until) gaps.push(until - coveredUntil);
  return gaps;
}
