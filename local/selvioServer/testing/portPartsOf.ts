import type { ScreenServerPortParts } from '#screens/server/screenServerPort.ts';
import { FetchHttpSending } from '#shared/serverClient/httpSending.ts';
import {
  AccessTokenRefreshOutcomeKind,
  SelvioServerClient,
} from '#shared/serverClient/selvioServerClient.ts';
import { DEMO_SELLER } from '../sellerState.ts';
import { newAccessToken } from '../sellerTokens.ts';
import type { SelvioServer } from '../selvioServer.ts';

/** Lets a test call a screen's server port. An answer that is not as agreed fails the test. */
export function portPartsOf({ address }: SelvioServer): ScreenServerPortParts {
  const tokens = {
    readAccessToken: () => newAccessToken(DEMO_SELLER.userId, 60),
    refreshAccessToken: async () => ({ kind: AccessTokenRefreshOutcomeKind.EXPIRED }) as const,
  };
  return {
    serverClient: new SelvioServerClient(
      { httpSending: new FetchHttpSending(), tokens },
      { apiBaseUrl: address, clientVersionHeader: null },
    ),
    contractMismatches: {
      logContractMismatch: (mismatch) => {
        throw mismatch;
      },
    },
  };
}
