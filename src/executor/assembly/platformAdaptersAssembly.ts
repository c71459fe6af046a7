import { adapterInOperationUnits } from '#executor/jobs/adapterPorts/adapterOperationUnits.ts';
import type {
  MarketplacePorts,
  PlatformAdapter,
} from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { MercariAccessTokenPresenceReading } from '#executor/platformSessions/mercariPage/mercariAccessTokenPresenceReading.ts';
import { MercariLoginPageSnapshotReading } from '#executor/platformSessions/mercariPage/mercariLoginPageSnapshotReading.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  PacedPlatformPageExecution,
  UnpacedPlatformPageExecution,
} from '#executor/platformSessions/pages/platformPageExecution.ts';
import { PlatformPageReopening } from '#executor/platformSessions/pages/platformPageReopening.ts';
import {
  createPlatformSession,
  type PlatformSession,
  type PlatformSessionPorts,
} from '#executor/platformSessions/sessions/platformSession.ts';
import type { ShippingClassMasterSource } from '#executor/platforms/mercari/listing/mercariShippingClassMaster.ts';
import { MercariAdapter } from '#executor/platforms/mercari/mercariAdapter.ts';
import { MercariOrderedDateReading } from '#executor/platforms/mercari/settlements/mercariOrderedDateReading.ts';
import { MercariSettlementReading } from '#executor/platforms/mercari/settlements/mercariSettlementReading.ts';
import { REQUIRED_LISTING_FIELDS_BY_PLATFORM } from '#executor/platforms/requiredListingFields.ts';
import { AucpaySettlementReading } from '#executor/platforms/yahooFurima/settlements/aucpaySettlementReading.ts';
import { YahooFurimaAdapter } from '#executor/platforms/yahooFurima/yahooFurimaAdapter.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

type PlatformCode = keyof typeof REQUIRED_LISTING_FIELDS_BY_PLATFORM;

export type PlatformAdapterParts = {
  readonly sessionPorts: Omit<PlatformSessionPorts, 'requestPacing'>;
  readonly requestPacing: PlatformRequestPacing;
  readonly shippingClassMaster: ShippingClassMasterSource;
  readonly bridge: WindowBridge;
};

/** What one marketplace's adapter is built with. */
type MarketplaceParts = Omit<PlatformAdapterParts, 'requestPacing'> & {
  readonly session: PlatformSession;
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
    adapter: new MercariAdapter(
      session,
      { issueEditRequestToken: () => issueUuid().replaceAll('-', '') },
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
  YAHOO_FURIMA: ({ pageReopening, session, sessionPorts }) => ({
    adapter: new YahooFurimaAdapter({
      session,
      clock: sessionPorts.clock,
      listingRequestUuid: { issueListingRequestUuid: issueUuid },
      pageReopening,
    }),
    settlementSourceReading: new AucpaySettlementReading(session),
  }),
};

export function assemblePlatformAdapters(
  parts: PlatformAdapterParts,
): ReadonlyMap<string, PlatformAdapter> {
  const { requestPacing, sessionPorts } = parts;
  const pageExecution = new UnpacedPlatformPageExecution(sessionPorts.platformSessionBridge);
  const platformCodes = Object.keys(MARKETPLACE_ASSEMBLIES) as PlatformCode[]; // the table's own keys
  return new Map(
    platformCodes.flatMap((platformCode) => {
      const assembled = MARKETPLACE_ASSEMBLIES[platformCode]?.({
        ...parts,
        session: createPlatformSession(platformCode, { ...sessionPorts, requestPacing }),
        pageReopening: new PlatformPageReopening(
          new PacedPlatformPageExecution(pageExecution, requestPacing, platformCode),
          platformCode,
        ),
      });
      if (!assembled) return [];
      const { adapter, settlementOrderedDateReading, settlementSourceReading } = assembled;
      const platformAdapter: PlatformAdapter = {
        ...adapter,
        requiredListingFields: REQUIRED_LISTING_FIELDS_BY_PLATFORM[platformCode],
        settlementSourceReading: settlementSourceReading ?? null,
        settlementOrderedDateReading: settlementOrderedDateReading ?? null,
      };
      return [[platformCode, adapterInOperationUnits(platformAdapter, requestPacing)] as const];
    }),
  );
}
