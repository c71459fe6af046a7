import { app } from 'electron';
import { configuredOriginsOf } from '#main/residency/outsideAddressPolicy.ts';
import { type MarketplaceOrigins, marketplaceOriginsOf } from '#shared/marketplaceOrigins.ts';
import {
  BUILT_IN_SELVIO_API_BASE_URL,
  decideEndstateServerBaseUrl,
  SELVIO_SITE_ORIGIN,
} from '#shared/serverClient/serverBaseUrl.ts';
import type { ApplicationPageSettings } from './windows/applicationPage.ts';

type HostSettings = {
  readonly page: Omit<ApplicationPageSettings, 'deviceId'>;
  readonly appVersion: string;
  /** Null when Selvio was started with an address that is none. */
  readonly apiBaseUrl: string | null;
  readonly marketplaceOrigins: MarketplaceOrigins;
  /** Selvio's own addresses and the marketplaces'. */
  readonly configuredOrigins: readonly string[];
};

export function readHostSettings(environment: NodeJS.ProcessEnv): HostSettings {
  const serverAddress = environment.SELVIO_API_BASE_URL || BUILT_IN_SELVIO_API_BASE_URL;
  const server = decideEndstateServerBaseUrl(serverAddress);
  const marketplaceOrigins = marketplaceOriginsOf(environment.SELVIO_MARKETPLACE_ORIGINS);
  return {
    page: {
      appVersion: app.getVersion(),
      // An address that is none goes to the windows as it is: they tell the seller what is wrong with it.
      apiBaseUrl: server.isDecided ? server.apiBaseUrl : serverAddress,
      marketplaceOrigins: environment.SELVIO_MARKETPLACE_ORIGINS || null,
    },
    appVersion: app.getVersion(),
    apiBaseUrl: server.isDecided ? server.apiBaseUrl : null,
    marketplaceOrigins,
    configuredOrigins: configuredOriginsOf([SELVIO_SITE_ORIGIN, serverAddress], marketplaceOrigins),
  };
}
