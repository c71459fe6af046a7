import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

export const platformAccountsOf: BodyReader<readonly PlatformAccount[]> = (body, reading) =>
  objectsOf(reading, body, 'platform_accounts').map((account) => ({
    platformAccountId: reading.integerOf(account, 'platform_account_id'),
    platformCode: reading.textOf(account, 'platform_code'),
    accountState: reading.choiceOf(account, 'account_state', PlatformAccountState),
    externalAccountId: reading.nullableTextOf(account, 'external_account_id'),
    displayName: reading.nullableTextOf(account, 'display_name'),
  }));
