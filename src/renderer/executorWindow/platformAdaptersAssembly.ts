import { adapterInOperationUnits } from '#executor/jobs/adapterPorts/adapterOperationUnits.ts';
import type {
  MarketplacePorts,
  PlatformAdapter,
} from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { FirstCreationRequestTimes } from '#executor/jobs/listingTasks/firstCreationRequestTimes.ts';
import type { PcClock } from '#executor/jobs/shared/pcClock.ts';
import { MercariAccessTokenPresenceReading } from '#executor/platformSessions/mercariPage/mercariAccessTokenPresenceReading.ts';
import { MercariLoginPageSnapshotReading } from '#executor/platformSessions/mercariPage/mercariLoginPageSnapshotReading.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  PacedPlatformPageExecution,
  type PlatformPageExecution,
  UnpacedPlatformPageExecution,
} from '#executor/platformSessions/pages/platformPageExecution.ts';
import { PlatformPageReopening } from '#executor/platformSessions/pages/platformPageReopening.ts';
import { platformKeyOf } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  createPlatformSession,
  type PlatformSession,
  type PlatformSessionPorts,
} from '#executor/platformSessions/sessions/platformSession.ts';
import { md5HexOf } from '#executor/platforms/answerValues/md5.ts';
import { withCookiePresence } from '#executor/platforms/cookiePresenceLoginCheck.ts';
import type { ShippingClassMasterSource } from '#executor/platforms/mercari/listing/mercariShippingClassMaster.ts';
import { mercariAdapterOf } from '#executor/platforms/mercari/mercariAdapter.ts';
import { MercariOrderedDateReading } from '#executor/platforms/mercari/settlements/mercariOrderedDateReading.ts';
import { MercariSettlementReading } from '#executor/platforms/mercari/settlements/mercariSettlementReading.ts';
import { mercariShopsAdapterOf } from '#executor/platforms/mercariShops/mercariShopsAdapter.ts';
import { MercariShopsSettlementReading } from '#executor/platforms/mercariShops/settlements/mercariShopsSettlementReading.ts';
import type { RakumaListingMaster } from '#executor/platforms/rakuma/listing/rakumaListingCreation.ts';
import { RakumaTradeCommentPosting } from '#executor/platforms/rakuma/messages/rakumaTradeCommentPosting.ts';
import { RAKUMA_BOOTSTRAP } from '#executor/platforms/rakuma/pages/rakumaDetectionScript.ts';
import { RakumaDraftEditPageReading } from '#executor/platforms/rakuma/pages/rakumaDraftEditPageReading.ts';
import { RakumaEditPageReading } from '#executor/platforms/rakuma/pages/rakumaEditPageReading.ts';
import { RakumaListingEditFlightReading } from '#executor/platforms/rakuma/pages/rakumaPageFlightReading.ts';
import { RakumaServerActionSetupReading } from '#executor/platforms/rakuma/pages/rakumaServerActionSetupReading.ts';
import { rakumaAdapterOf } from '#executor/platforms/rakuma/rakumaAdapter.ts';
import { RakumaOrderedDateReading } from '#executor/platforms/rakuma/settlements/rakumaOrderedDateReading.ts';
import { RakumaSettlementReading } from '#executor/platforms/rakuma/settlements/rakumaSettlementReading.ts';
import { REQUIRED_LISTING_FIELDS_BY_PLATFORM } from '#executor/platforms/requiredListingFields.ts';
import { YahooAuctionClosedListingDeletion } from '#executor/platforms/yahooAuction/listing/yahooAuctionClosedListingDeletion.ts';
import { yahooAuctionAdapterOf } from '#executor/platforms/yahooAuction/yahooAuctionAdapter.ts';
import { AucpaySettlementReading } from '#executor/platforms/yahooFurima/settlements/aucpaySettlementReading.ts';
import { yahooFurimaAdapterOf } from '#executor/platforms/yahooFurima/yahooFurimaAdapter.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { windowWhiteSquareDrawer } from './executorImageTools.ts';

type PlatformCode = keyof typeof REQUIRED_LISTING_FIELDS_BY_PLATFORM;

export type PlatformAdapterParts = {
  readonly clock: PcClock;
  readonly sessionPorts: Omit<PlatformSessionPorts, 'requestPacing'>;
  readonly requestPacing: PlatformRequestPacing;
  readonly shippingClassMaster: ShippingClassMasterSource;
  readonly rakumaListingMaster: RakumaListingMaster;
  readonly firstCreationRequestTimes: FirstCreationRequestTimes;
  readonly deviceStorage: DeviceStorage;
  readonly bridge: WindowBridge;
};

/** What one marketplace's adapter is built with. */
type MarketplaceParts = PlatformAdapterParts & {
  readonly session: PlatformSession;
  readonly pageExecution: PlatformPageExecution;
  readonly pageReopening: PlatformPageReopening;
};

type AssembledMarketplace = { readonly adapter: MarketplacePorts } & Partial<
  Pick<PlatformAdapter, 'settlementOrderedDateReading' | 'settlementSourceReading'>
>;

const issueUuid = () => crypto.randomUUID();

/** The executor works on these marketplaces, and leaves all others alone. */
const MARKETPLACE_ASSEMBLIES: Partial<
  Record<PlatformCode, (parts: MarketplaceParts) => AssembledMarketplace>
> = {
  MERCARI: ({ bridge, session, sessionPorts, shippingClassMaster }) => ({
    adapter: mercariAdapterOf(
      session,
      { issueEditRequestToken: () => md5HexOf(issueUuid()) },
      { issueListingSessionId: issueUuid },
      {
        shippingClassMaster,
        tokenPresence: new MercariAccessTokenPresenceReading({
          browser: bridge,
          chromeRestarting: bridge,
          pageReadiness: sessionPorts.mercariPageReadiness,
          clock: sessionPorts.clock,
          wait: sessionPorts.wait,
        }),
        loginPageSnapshotReading: new MercariLoginPageSnapshotReading({
          browser: bridge,
          wait: sessionPorts.wait,
        }),
      },
    ),
    settlementSourceReading: new MercariSettlementReading(session),
    settlementOrderedDateReading: new MercariOrderedDateReading(session, sessionPorts.wait),
  }),
  MERCARI_SHOPS: ({ deviceStorage, session, sessionPorts: { clock, wait } }) => ({
    adapter: mercariShopsAdapterOf({
      session,
      clock,
      productFactsNotReadLog: {
        logShopInquiryProductFactsNotRead: (notRead) =>
          console.warn(
            '[executor] メルカリShops の開いた問い合わせの商品の値を読めなかった（取引メッセージは見せた）',
            notRead,
          ),
      },
    }),
    settlementSourceReading: new MercariShopsSettlementReading({
      session,
      readingWait: wait,
      deviceStorage,
      clock,
    }),
  }),
  RAKUMA: ({
    deviceStorage,
    pageExecution,
    pageReopening,
    rakumaListingMaster,
    requestPacing,
    session,
    sessionPorts: { clock, wait },
  }) => ({
    adapter: rakumaAdapterOf({
      session,
      serverActionSetup: new RakumaServerActionSetupReading(pageExecution, RAKUMA_BOOTSTRAP),
      editPageReading: new RakumaEditPageReading(pageExecution, RAKUMA_BOOTSTRAP, clock),
      draftEditPageReading: new RakumaDraftEditPageReading(pageExecution, RAKUMA_BOOTSTRAP),
      listingEditFlightReading: new RakumaListingEditFlightReading(
        pageExecution,
        RAKUMA_BOOTSTRAP,
        clock,
      ),
      listingMaster: rakumaListingMaster,
      whiteSquareDrawer: windowWhiteSquareDrawer,
      pageReopening,
      tradeCommentPosting: new RakumaTradeCommentPosting(pageExecution),
      deviceStorage,
      operationUnits: requestPacing,
    }),
    settlementSourceReading: new RakumaSettlementReading(session),
    settlementOrderedDateReading: new RakumaOrderedDateReading(session, wait),
  }),
  YAHOO_FURIMA: ({ pageReopening, session, sessionPorts }) => ({
    adapter: yahooFurimaAdapterOf({
      session,
      clock: sessionPorts.clock,
      listingRequestUuid: { issueListingRequestUuid: issueUuid },
      pageReopening,
    }),
    settlementSourceReading: new AucpaySettlementReading(session),
  }),
  YAHOO_AUCTION: ({ clock, firstCreationRequestTimes, pageReopening, session }) => ({
    adapter: yahooAuctionAdapterOf({
      session,
      clock,
      pageReopening,
      closedListingDeletion: new YahooAuctionClosedListingDeletion({
        session,
        notDeletedLog: {
          logClosedListingNotDeleted: (notDeleted) =>
            console.error('[executor] ヤフオクの終了一覧から削除できなかった', notDeleted),
        },
      }),
      sameTitleResendLog: {
        logSameTitleResend: (resend) =>
          console.warn(
            '[executor] ヤフオクの最後の出品と同じタイトルの断りで、空白を足して確認を送り直した',
            resend,
          ),
      },
      firstCreationRequestTimes,
    }),
  }),
};

/** The site that gets the login's cookies, for marketplaces whose login lies in kept cookies. */
const SITE_OF_LOGIN_COOKIES: Partial<Record<PlatformCode, keyof MarketplaceOrigins>> = {
  MERCARI_SHOPS: 'mercariShops',
  RAKUMA: 'rakumaWeb',
  YAHOO_FURIMA: 'yahooFurimaWeb',
  YAHOO_AUCTION: 'yahooAuction',
};

export function assemblePlatformAdapters(
  parts: PlatformAdapterParts,
): ReadonlyMap<string, PlatformAdapter> {
  const { bridge, requestPacing, sessionPorts } = parts;
  const unpacedExecution = new UnpacedPlatformPageExecution(sessionPorts.platformSessionBridge);
  const platformCodes = Object.keys(MARKETPLACE_ASSEMBLIES) as PlatformCode[]; // the table's own keys
  return new Map(
    platformCodes.flatMap((platformCode) => {
      const pageExecution = new PacedPlatformPageExecution(
        unpacedExecution,
        requestPacing,
        platformCode,
      );
      const assembled = MARKETPLACE_ASSEMBLIES[platformCode]?.({
        ...parts,
        session: createPlatformSession(platformCode, { ...sessionPorts, requestPacing }),
        pageReopening: new PlatformPageReopening(pageExecution, platformCode),
        pageExecution,
      });
      if (!assembled) return [];
      const { adapter, settlementOrderedDateReading, settlementSourceReading } = assembled;
      const site = SITE_OF_LOGIN_COOKIES[platformCode];
      const platformAdapter: PlatformAdapter = {
        ...adapter,
        loginCheck: site
          ? withCookiePresence(adapter.loginCheck, bridge, {
              platformKey: platformKeyOf(platformCode),
              address: marketplaceOrigins()[site],
            })
          : adapter.loginCheck,
        requiredListingFields: REQUIRED_LISTING_FIELDS_BY_PLATFORM[platformCode],
        settlementSourceReading: settlementSourceReading ?? null,
        settlementOrderedDateReading: settlementOrderedDateReading ?? null,
      };
      return [[platformCode, adapterInOperationUnits(platformAdapter, requestPacing)] as const];
    }),
  );
}
