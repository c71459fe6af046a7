import type { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { type Marketplaces, startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import { type PlatformCode, platformCode } from '#local/selvioServer/listings/listing.ts';
import { PLATFORMS } from '#local/selvioServer/masters/platforms.ts';
import { PhotoFiles } from '#local/selvioServer/photoFiles.ts';
import { addPlatformAccount } from '#local/selvioServer/seller/platformAccounts.ts';
import { sellerSettingsOf } from '#local/selvioServer/seller/sellerSettings.ts';
import { DEMO_SELLER, sellerOf, serverStateRecord } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { digitsOf } from '#local/selvioServer/startContent/idsOnMarketplace.ts';
import { listByHand } from '#local/selvioServer/startContent/listByHand.ts';
import { listOnMarketplaces } from '#local/selvioServer/startContent/listOnMarketplaces.ts';
import { putProduct, sellOn } from '#local/selvioServer/startContent/putProduct.ts';
import { QuickTime } from '../../tests/support/quickTime.ts';
import { PHOTO } from '../../tests/support/shopAtWork.ts';
import { SellersPc } from './sellersPc.ts';
import { Weather } from './weather.ts';

export const GREETING = 'ご購入ありがとうございます。すぐに発送します。';
const LISTED_BY_HAND_COUNT = 10;

/** A Selvio server and five marketplaces with all products on sale, and the seller's PCs. */
export class LivingShop implements AsyncDisposable {
  readonly time: QuickTime;
  readonly marketplaces: Marketplaces;
  readonly server: SelvioServer;
  readonly photoPath: string;
  readonly weather: Weather;
  readonly pcs: SellersPc[] = [];
  /** Without Selvio. Some are imported later. */
  readonly listedByHand: readonly { readonly code: PlatformCode; readonly itemId: string }[];

  private constructor(
    time: QuickTime,
    marketplaces: Marketplaces,
    server: SelvioServer,
    photoPath: string,
    random: SeededRandom,
  ) {
    this.time = time;
    this.marketplaces = marketplaces;
    this.server = server;
    this.photoPath = photoPath;
    this.weather = new Weather(marketplaces, server, random);
    this.listedByHand = this.unknownListings().map(({ code, externalItemId }) => ({
      code,
      itemId: externalItemId,
    }));
  }

  static async open(productCount: number, random: SeededRandom): Promise<LivingShop> {
    const time = new QuickTime();
    const marketplaces = await startMarketplaces({ speakHttp2: true });
    marketplaces.state.now = time.now;
    const photoFiles = new PhotoFiles(null);
    const photoPath = photoFiles.add(PHOTO);
    const server = await startSelvioServer({
      now: time.now,
      newState: (files) => {
        files.add(PHOTO);
        return stateWithProducts(productCount, photoPath, time.now(), random);
      },
    });
    listOnMarketplaces(marketplaces.state, server.state, photoFiles);
    listByHand(
      marketplaces.state,
      Array.from({ length: LISTED_BY_HAND_COUNT }, (_, index) => ({
        name: `手で出した品 ${index + 1}`,
        basePrice: 2000 + index * 100,
        photoName: 'mug' as const,
        listedOn: platformCode.options.slice(index % 5, (index % 5) + 1),
      })),
    );
    return new LivingShop(time, marketplaces, server, photoPath, random);
  }

  get seller() {
    return sellerOf(this.server.state);
  }

  /** On the marketplaces, while Selvio has no page of them. */
  unknownListings() {
    const known = new Set(
      this.seller.products.flatMap(({ listingSettings }) =>
        listingSettings.flatMap(({ pages }) => pages.map(({ externalItemId }) => externalItemId)),
      ),
    );
    return platformCode.options.flatMap((code) =>
      this.marketplaces.state
        .accountOf(code)
        .records.listings.filter(({ externalItemId }) => !known.has(externalItemId))
        .map((listing) => ({ ...listing, code })),
    );
  }

  async addPc(): Promise<SellersPc> {
    const pc = await SellersPc.of(this);
    this.pcs.push(pc);
    return pc;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    for (const pc of this.pcs) await pc[Symbol.asyncDispose]();
    this.weather[Symbol.dispose]();
    await Promise.all([this.marketplaces.close(), this.server.close()]);
  }
}

function stateWithProducts(
  productCount: number,
  photoPath: string,
  now: Date,
  random: SeededRandom,
) {
  const state = serverStateRecord.parse({ sellers: [DEMO_SELLER] });
  const seller = sellerOf(state);
  for (const code of platformCode.options) {
    const { accountId: externalAccountId, displayName } = DEMO_ACCOUNT;
    addPlatformAccount({ seller, state }, { platformCode: code, externalAccountId, displayName });
    sellOn(state, code);
  }
  sellerSettingsOf(seller).purchaseGreeting = GREETING;
  for (let number = 1; number <= productCount; number += 1) {
    const names = ['赤', '青', '白'].slice(0, random.pick([0, 0, 0, 2, 3]));
    putProduct(state, {
      name: `商品 ${number}`,
      basePrice: 1000 + 10 * random.between(0, 199),
      // An auction of an earlier day would have ended.
      createdAt: new Date(now.getTime() - 86_400_000 + number * 1000).toISOString(),
      photoPath,
      variations: (names.length > 0 ? names : [null]).map((name) => ({
        ...(name !== null && { name }),
        stock: random.pick([1, 1, 2, 3, 5]),
      })),
      listedOn: platformCode.options,
    });
  }
  for (const { pages, platformCode: code } of seller.products.flatMap(
    ({ listingSettings }) => listingSettings,
  )) {
    if (!PLATFORMS[code].hasVariants) continue;
    for (const one of pages.flatMap(({ listedVariations }) => listedVariations)) {
      one.externalVariantId = digitsOf(one.listedVariationId, 12);
    }
  }
  return state;
}
