import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { openMarketplaces } from '../../../../local/marketplaces/openMarketplaces.ts';
import { testMarketplaceRoad } from '../../../../local/marketplaces/testing/marketplaceRoad.ts';
import { MercariShopsAdapter } from './mercariShopsAdapter.ts';

testMarketplaceRoad({
  platformCode: 'MERCARI_SHOPS',
  listingFields: { category_id: 'plates', ship_method: 'METHOD_SELLER' },
  creationRoute: { host: 'mercariShops', routeKey: 'POST /graphql CreateProduct' },
  salesListKind: SalesListKind.ACTIVE,
  portsOf: adapterOf,
});

function adapterOf({ sessionOf, state }: Awaited<ReturnType<typeof openMarketplaces>>) {
  return new MercariShopsAdapter({
    session: sessionOf('MERCARI_SHOPS'),
    clock: { now: () => state.now() },
  });
}
