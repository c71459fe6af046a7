import { afterAll, beforeAll, expect, test } from 'vitest';
import { SendingContext } from '#executor/platformSessions/requests/platformRequest.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { openMarketplaces } from './openMarketplaces.ts';

let marketplaces: Awaited<ReturnType<typeof openMarketplaces>>;

beforeAll(async () => {
  marketplaces = await openMarketplaces();
});
afterAll(() => marketplaces.close());

const { PLATFORM_PAGE, SESSION_COOKIES } = SendingContext;

test.each<[string, SendingContext, keyof MarketplaceOrigins, string]>([
  ['MERCARI', PLATFORM_PAGE, 'mercariInterface', '/users/get_profile'],
  ['MERCARI_SHOPS', SESSION_COOKIES, 'mercariShops', '/seller/shops/1'],
  ['RAKUMA', SESSION_COOKIES, 'rakumaWeb', '/mypage'],
  ['RAKUMA', PLATFORM_PAGE, 'rakumaWeb', '/mypage'],
  ['YAHOO_AUCTION', PLATFORM_PAGE, 'yahooAuction', '/api/myauction/v1/myauction/items/selling'],
  ['YAHOO_FURIMA', PLATFORM_PAGE, 'yahooFurimaSecure', '/api/v1/crumb'],
])('%s knows the seller in %s', async (platformCode, sendingContext, host, path) => {
  const exchange = await marketplaces.sessionOf(platformCode).sendRequest({
    ...SAMPLE_REQUEST,
    platformCode,
    url: marketplaces.origins[host] + path,
    headers: platformCode === 'MERCARI' ? { 'x-platform': 'web' } : {},
    sendingContext,
  });
  expect(exchange).toMatchObject({ response: { httpStatus: 200 } });
});
