import { readFileSync } from 'node:fs';
import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { CERTIFICATE_FILE, certificateSwitch } from '#local/marketplaces/http2Server.ts';
import type { ListingOnMarketplace } from '#local/marketplaces/marketplaceRecords.ts';
import { type Marketplaces, startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import { logInToMarketplaces, logInToSelvio } from '#local/sellerLogins.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import type { PlatformCode } from '#local/selvioServer/listings/listing.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { addPlatformAccount } from '#local/selvioServer/seller/platformAccounts.ts';
import { DEMO_SELLER, sellerOf, serverStateRecord } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import {
  putProduct,
  sellOn,
  USUAL_LISTING_FIELDS,
} from '#local/selvioServer/startContent/putProduct.ts';
import { windowlessChromiumProgramPath } from '../../scripts/chromiumProgram.ts';
import { mercariChromeEnvironment } from './marketplaceLogins.ts';
import { QuickTime } from './quickTime.ts';
import {
  newUserDataFolder,
  type RunningSelvio,
  startSelvio,
  type UserDataFolder,
} from './runningSelvio.ts';

/** The Selvio server has this photo from the start, at the path that `PhotoFiles` makes of its bytes. */
export const PHOTO = readFileSync(
  new URL('../../local/selvioServer/startContent/photos/mug.jpg', import.meta.url),
);

/** Each picture of a movement costs more than most of the work. Other tests see Selvio move. */
const NOTHING_MOVES = '--force-prefers-reduced-motion';

type ShopStart = {
  /** One that the seller has asked to list. */
  readonly hasProduct?: boolean;
  /** How far the PC's clock runs ahead of the servers' clocks, which are right. */
  readonly pcAheadMilliseconds?: number;
};

/** A seller's PC with the servers beside it. */
export class ShopAtWork implements AsyncDisposable {
  readonly platformCodes: readonly PlatformCode[];
  readonly marketplaces: Marketplaces;
  readonly server: SelvioServer;
  readonly time: QuickTime;
  readonly #userDataFolder: UserDataFolder;
  #selvio: RunningSelvio | null = null;

  private constructor(
    platformCodes: readonly PlatformCode[],
    time: QuickTime,
    marketplaces: Marketplaces,
    server: SelvioServer,
    userDataFolder: UserDataFolder,
  ) {
    this.platformCodes = platformCodes;
    this.time = time;
    this.marketplaces = marketplaces;
    this.server = server;
    this.#userDataFolder = userDataFolder;
    marketplaces.state.now = time.now;
    // Longer than any test waits: what has to happen at once must not need the next regular confirmation.
    server.switches.secondsBetweenConfirmations = 180;
  }

  static async open(
    platformCodes: readonly PlatformCode[],
    { hasProduct = true, pcAheadMilliseconds }: ShopStart = {},
  ): Promise<ShopAtWork> {
    const time = new QuickTime(pcAheadMilliseconds);
    const [marketplaces, server, userDataFolder] = await Promise.all([
      startMarketplaces({ speakHttp2: true }),
      startSelvioServer({
        now: time.now,
        newState: (photoFiles) => {
          const state = serverStateRecord.parse({ sellers: [DEMO_SELLER] });
          const seller = sellerOf(state);
          for (const platformCode of platformCodes) {
            const { accountId: externalAccountId, displayName } = DEMO_ACCOUNT;
            addPlatformAccount({ seller, state }, { platformCode, externalAccountId, displayName });
            sellOn(state, platformCode);
          }
          const photoPath = photoFiles.add(PHOTO);
          if (!hasProduct) return state;
          const product = putProduct(state, { name: 'マグカップ', photoPath });
          for (const platformCode of platformCodes) {
            const setting = addListingSetting({ seller, state }, product, platformCode);
            setting.listingFields = { ...USUAL_LISTING_FIELDS[platformCode] };
            startListing({ now: time.now(), seller, state }, product, platformCode, null);
          }
          return state;
        },
      }),
      newUserDataFolder(),
    ]);
    return new ShopAtWork(platformCodes, time, marketplaces, server, userDataFolder);
  }

  /** With the marketplaces' logins, and in time that can leap. */
  async startSelvio({ canLeap = true } = {}): Promise<RunningSelvio> {
    const { origins } = this.marketplaces;
    const isFirstStart = this.#selvio === null;
    const selvio = await startSelvio({
      userDataFolder: this.#userDataFolder.path,
      apiBaseUrl: this.server.address,
      marketplaceOrigins: origins,
      environment: {
        ...mercariChromeEnvironment(),
        // Nobody sees Mercari's pages here. Other tests have the Chrome that sellers have.
        CHROME_EXECUTABLE: windowlessChromiumProgramPath(),
        NODE_EXTRA_CA_CERTS: CERTIFICATE_FILE,
      },
      switches: [certificateSwitch(), NOTHING_MOVES],
    });
    this.#selvio = selvio;
    if (canLeap) await this.time.rule(await selvio.executorPage());
    // Needed at every start: before a kill, Chromium had no time to write the cookies down.
    await logInToMarketplaces(selvio, origins, this.platformCodes);
    if (isFirstStart) await logInToSelvio(selvio);
    return selvio;
  }

  /** What stands on the marketplaces, in the order of `platformCodes`. */
  listings(): readonly ListingOnMarketplace[] {
    return this.platformCodes.flatMap(
      (code) => this.marketplaces.state.accountOf(code).records.listings,
    );
  }

  /** As the server knows them. */
  pagesKnown() {
    return sellerOf(this.server.state).products.flatMap(({ listingSettings }) =>
      listingSettings.flatMap(({ pages }) => pages),
    );
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.#selvio?.stop();
    await Promise.all([this.marketplaces.close(), this.server.close()]);
    await this.#userDataFolder[Symbol.asyncDispose]();
  }
}
