import { createServer, type Server } from 'node:http';
import { closeServer, listen } from '#local/listeningServer.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { PLATFORM_CODE_BY_DEEDS_HOST, withDeedsPage } from './deedsPage.ts';
import { createHttp2Server } from './http2Server.ts';
import type { MarketplaceSite } from './marketplaceRoutes.ts';
import { serveSite } from './marketplaceServer.ts';
import { MarketplaceState } from './marketplaceState.ts';
import { mercariSites } from './mercari/mercariSite.ts';
import { mercariShopsSites } from './mercariShops/mercariShopsSite.ts';
import { rakumaSites } from './rakuma/rakumaSite.ts';
import { yahooAuctionSites } from './yahooAuction/yahooAuctionSite.ts';
import { yahooFurimaSites } from './yahooFurima/yahooFurimaSite.ts';
import { yahooLoginSites } from './yahooLogin.ts';

export type Marketplaces = {
  /** For `SELVIO_MARKETPLACE_ORIGINS`, as JSON. */
  readonly origins: MarketplaceOrigins;
  readonly state: MarketplaceState;
  readonly close: () => Promise<void>;
};

/**
 * Cookies tell hosts apart, but not ports. So the hosts that share a login also share an address, and
 * each marketplace has one of its own.
 */
const NEIGHBOURHOODS: readonly {
  readonly ipAddress: string;
  /** Used where the machine lacks the address. */
  readonly name: string;
  readonly hosts: readonly (keyof MarketplaceOrigins)[];
}[] = [
  {
    ipAddress: '127.0.0.11',
    name: 'mercari.localhost',
    hosts: ['mercariWeb', 'mercariInterface', 'mercariStaticContent'],
  },
  { ipAddress: '127.0.0.12', name: 'mercari-shops.localhost', hosts: ['mercariShops'] },
  {
    ipAddress: '127.0.0.13',
    name: 'rakuma.localhost',
    hosts: [
      'rakumaWeb',
      'rakumaItemPage',
      'rakumaWebApplication',
      'rakumaInterface',
      'rakumaImage',
      'rakumaPortal',
    ],
  },
  {
    ipAddress: '127.0.0.14',
    name: 'yahoo.localhost',
    hosts: [
      'yahooLogin',
      'yahooFurimaWeb',
      'yahooFurimaSecure',
      'yahooAuction',
      'yahooAuctionTradeContact',
      'yahooAucpay',
    ],
  },
  { ipAddress: '127.0.0.15', name: 'ebay.localhost', hosts: ['ebay'] },
];

/**
 * The marketplaces on this machine, each with the demo account and nothing listed. The real ones speak
 * HTTP/2, for which a program has to be told to believe these.
 */
export async function startMarketplaces({ speakHttp2 = false } = {}): Promise<Marketplaces> {
  const places = await Promise.all(
    NEIGHBOURHOODS.flatMap(({ ipAddress, name, hosts }) =>
      hosts.map(async (host) => ({ host, ...(await openPlace(ipAddress, name, speakHttp2)) })),
    ),
  );
  const origins = Object.fromEntries(
    places.map(({ host, origin }) => [host, origin]),
  ) as MarketplaceOrigins; // every host has its place
  const state = new MarketplaceState(origins);
  const siteByHost: Record<keyof MarketplaceOrigins, MarketplaceSite> = {
    ...mercariSites(state),
    ...mercariShopsSites(state),
    ...rakumaSites(state),
    ...yahooLoginSites(state),
    ...yahooFurimaSites(state),
    ...yahooAuctionSites(state),
    ebay: { routes: {} },
  };
  for (const { host, server } of places) {
    const platformCode = PLATFORM_CODE_BY_DEEDS_HOST[host];
    const site = siteByHost[host];
    const served = platformCode ? withDeedsPage(site, state, platformCode) : site;
    serveSite(server, host, served, state);
  }
  return {
    origins,
    state,
    close: async () => {
      await Promise.all(places.map(({ server }) => closeServer(server)));
    },
  };
}

async function openPlace(
  ipAddress: string,
  name: string,
  speaksHttp2: boolean,
): Promise<{ readonly server: Server; readonly origin: string }> {
  const server = speaksHttp2 ? createHttp2Server() : createServer();
  const scheme = speaksHttp2 ? 'https' : 'http';
  try {
    return { server, origin: `${scheme}://${ipAddress}:${await listen(server, ipAddress)}` };
  } catch {
    // macOS has the first loopback address only; browsers find every name below "localhost" there.
    return { server, origin: `${scheme}://${name}:${await listen(server)}` };
  }
}
