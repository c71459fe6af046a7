import { appendFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import type { MarketplaceLogin } from '#local/marketplaces/marketplaceState.ts';
import { medianOf } from '../bench/measurement.ts';
import { Buyers } from './buyers.ts';
import { LivingShop } from './livingShop.ts';
import { Organizing } from './organizing.ts';
import { compareRecords } from './recordComparison.ts';
import { Seller } from './seller.ts';
import { SellersAccounts } from './sellersAccounts.ts';
import { SellersAnswers } from './sellersAnswers.ts';
import { SellersOwnHand } from './sellersOwnHand.ts';
import { LOGINS, type SellersPc } from './sellersPc.ts';
import { sellersRequestsTo } from './sellersRequests.ts';
import { StockLedger } from './stockLedger.ts';

const MINUTE = 60_000;
const HOURS_BETWEEN_COMPARISONS = 6;
/** Retries, leases and lists that lag need a while. After the last the records have to agree. */
const QUIET_MINUTES = [25, 60, 120];
const STORY_FOLDER = '.local/live';

type LifePlan = {
  readonly seed: number;
  readonly hours: number;
  readonly productCount: number;
};

/** Gives the number of differences between the records. The story is kept in a file. */
export async function liveThroughDays({ hours, productCount, seed }: LifePlan): Promise<number> {
  mkdirSync(STORY_FOLDER, { recursive: true });
  const storyFile = join(STORY_FOLDER, `seed-${seed}.log`);
  writeFileSync(storyFile, '');
  await using shop = await LivingShop.open(productCount, new SeededRandom(seed + 1_000_000));
  const tell = (text: string) =>
    appendFileSync(storyFile, `${shop.time.now().toISOString()} ${text}\n`);
  const life = new ShopLife(shop, new SeededRandom(seed), tell, await shop.addPc());
  console.log(`seed ${seed}: ${hours} hours, ${productCount} products, told in ${storyFile}`);

  const differences = await life.live(hours);
  for (const difference of differences) console.log(`  ${difference}`);
  console.log(`  ${life.summary()}`);
  if (differences.length > 0) {
    const state = JSON.stringify(shop.server.state, null, 1);
    writeFileSync(join(STORY_FOLDER, `seed-${seed}-server.json`), state);
    writeFileSync(
      join(STORY_FOLDER, `seed-${seed}-selvio.log`),
      shop.pcs.map(({ log }) => log).join('\n'),
    );
  }
  return differences.length;
}

class ShopLife {
  readonly #shop: LivingShop;
  readonly #random: SeededRandom;
  readonly #tell: (text: string) => void;
  readonly #stock: StockLedger;
  readonly #buyers: Buyers;
  readonly #seller: Seller;
  readonly #organizing: Organizing;
  readonly #answers: SellersAnswers;
  readonly #accounts: SellersAccounts;
  readonly #ownHand: SellersOwnHand;
  readonly #typedPrices = new Map<number, number>();
  readonly #loggedOut = new Set<MarketplaceLogin>();
  #mainPc: SellersPc;

  constructor(
    shop: LivingShop,
    random: SeededRandom,
    tell: (text: string) => void,
    mainPc: SellersPc,
  ) {
    this.#shop = shop;
    this.#random = random;
    this.#tell = tell;
    this.#mainPc = mainPc;
    this.#stock = new StockLedger(shop);
    const requests = sellersRequestsTo(shop.server, tell);
    const typedPrices = this.#typedPrices;
    const means = { shop, stock: this.#stock, random, requests, tell, typedPrices };
    this.#buyers = new Buyers(shop, this.#stock, random, tell);
    this.#seller = new Seller(means);
    this.#organizing = new Organizing(means);
    this.#answers = new SellersAnswers(means);
    this.#accounts = new SellersAccounts(means);
    this.#ownHand = new SellersOwnHand(means);
  }

  /** Ends early with differences that stay. */
  live(hours: number): Promise<readonly string[]> {
    return this.#shop.time.leapWhile(async () => {
      await this.#mainPc.start();
      let differences: readonly string[] = [];
      for (let lived = 0; lived < hours && differences.length === 0; ) {
        const next = Math.min(hours - lived, HOURS_BETWEEN_COMPARISONS);
        await this.#passTime(next * 60, { isTroubled: true });
        differences = await this.#differencesAfterQuiet();
        lived += next;
      }
      return differences;
    });
  }

  summary(): string {
    const { unlistedCount, uncertainListingCount } = this.#answers;
    const minutes = this.#stock.withdrawalMilliseconds().map((one) => one / MINUTE);
    return [
      `${minutes.length} times sold out, withdrawn after ${medianOf(minutes).toFixed(1)} min`,
      `the slowest after ${Math.max(0, ...minutes).toFixed(1)} min`,
      `asked ${uncertainListingCount} times whether something is listed, ${unlistedCount} in vain`,
    ].join(', ');
  }

  async #differencesAfterQuiet(): Promise<readonly string[]> {
    await this.#endTroubles();
    const quietFrom = this.#shop.time.now().getTime();
    for (const minutes of QUIET_MINUTES) {
      await this.#answers.answerAll();
      await this.#ownHand.answerPriceQuestions();
      await this.#waitUntil(quietFrom + minutes * MINUTE);
      const differences = compareRecords(
        this.#shop,
        this.#stock,
        this.#seller.comments,
        this.#typedPrices,
      );
      this.#tell(`${differences.length} differences after ${minutes} minutes of quiet`);
      for (const difference of differences) this.#tell(`  ${difference}`);
      if (differences.length === 0 || minutes === QUIET_MINUTES.at(-1)) return differences;
    }
    return [];
  }

  /** Buyers and the seller do something every minute or two. */
  async #passTime(minutes: number, { isTroubled }: { readonly isTroubled: boolean }) {
    const end = this.#shop.time.now().getTime() + minutes * MINUTE;
    while (this.#shop.time.now().getTime() < end) {
      const next = this.#shop.time.now().getTime() + this.#random.between(0, 2 * MINUTE);
      await this.#waitUntil(Math.min(end, next));
      if (isTroubled && this.#random.happens(0.06)) await this.#makeTrouble();
      else if (this.#random.happens(0.5)) this.#buyers.doSomething();
      else if (this.#random.happens(0.3)) await this.#organizing.doSomething();
      else if (this.#random.happens(0.15)) this.#ownHand.doSomething();
      else if (this.#random.happens(0.9)) await this.#seller.doSomething();
      else {
        await this.#answers.answerAll();
        await this.#ownHand.answerPriceQuestions();
      }
    }
  }

  /** Time goes on also while no PC is on. */
  async #waitUntil(moment: number): Promise<void> {
    const { time, weather } = this.#shop;
    while (time.now().getTime() < moment) {
      if (!this.#mainPc.isOn) time.passWhileClosed(MINUTE);
      const isEverywhere = this.#loggedOut.size === 0 && !this.#accounts.areSomeGivenUp;
      const isCalm = weather.isFair && isEverywhere && this.#mainPc.isOn;
      for (const { calmFrom, variationId } of this.#stock.watchWithdrawals(isCalm)) {
        const seconds = Math.round((time.now().getTime() - calmFrom) / 1000);
        this.#tell(`${variationId} is withdrawn everywhere after ${seconds} s`);
      }
      await wait(4);
    }
  }

  async #makeTrouble(): Promise<void> {
    const { marketplaces, server, time, weather } = this.#shop;
    const minutes = this.#random.pick([2, 5, 15, 40, 90]);
    const login = this.#random.pick(LOGINS);
    const lastsAWhile = async () => {
      await this.#passTime(minutes, { isTroubled: false });
      await this.#endTroubles();
    };
    const troubles: Readonly<Record<string, () => Promise<void>>> = {
      'the line is down': () => {
        weather.isLineDown = true;
        return lastsAWhile();
      },
      'the line is bad': () => {
        weather.flakiness = this.#random.pick([0.02, 0.05]);
        return lastsAWhile();
      },
      'the server is maintained': () => {
        server.switches.isUnderMaintenance = true;
        return lastsAWhile();
      },
      [`${login} limits requests`]: () => {
        weather.limited.add(login);
        return lastsAWhile();
      },
      [`${login} is closed`]: () => {
        weather.closed.add(login);
        return lastsAWhile();
      },
      [`${login} ends the login`]: () => {
        marketplaces.state.endSessions(login);
        this.#loggedOut.add(login);
        return lastsAWhile();
      },
      'the seller gives an account up': async () => {
        await this.#accounts.giveOneUp();
        await lastsAWhile();
      },
      'Selvio is killed': async () => {
        await this.#mainPc.kill();
        await lastsAWhile();
      },
      'Selvio is killed twice': async () => {
        await this.#mainPc.kill();
        await this.#mainPc.start();
        await this.#passTime(this.#random.next(), { isTroubled: false });
        await this.#mainPc.kill();
        await lastsAWhile();
      },
      'Selvio is closed': async () => {
        await this.#mainPc.quit();
        await lastsAWhile();
      },
      'the PC sleeps': async () => {
        time.passWhileClosed(minutes * 3 * MINUTE);
        for (let count = 0; count < 3; count += 1) this.#buyers.buy();
      },
      'the other PC becomes the main one': () => this.#changeMainPc(),
    };
    const kind = this.#random.pick(Object.keys(troubles));
    this.#tell(`${kind}, ${minutes} minutes`);
    await troubles[kind]?.();
  }

  async #changeMainPc(): Promise<void> {
    const before = this.#mainPc;
    const other = this.#shop.pcs.find((one) => one !== before) ?? (await this.#shop.addPc());
    // The marketplaces may have ended its logins while it rested.
    if (other.isOn) await other.logInTo(LOGINS);
    else await other.start({ isLeading: false });
    await before.follow();
    await other.becomeMainPc();
    await other.lead();
    this.#mainPc = other;
    if (this.#random.happens(0.5)) await before.kill();
  }

  async #endTroubles(): Promise<void> {
    this.#shop.weather.clearUp();
    if (!this.#mainPc.isOn) await this.#mainPc.start();
    await this.#mainPc.logInTo([...this.#loggedOut]);
    this.#loggedOut.clear();
    await this.#accounts.comeBack();
  }
}
