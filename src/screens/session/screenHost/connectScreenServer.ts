import {
  type ListingScreenDisconnection,
  ListingScreenDisconnectionCause,
} from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { ServerBaseUrlUndecidedReason } from '#shared/serverClient/serverBaseUrl.ts';
import {
  type ServerContractAgreement,
  ServerContractAgreementKind,
} from '#shared/serverClient/serverContractAgreement.ts';
import type { ScreenHost } from './screenHost.ts';
import type { ThisDevice } from './screenHostKind.ts';

/** What of the host a server connection needs. */
export type ConnectingHost = Pick<ScreenHost, 'thisDevice' | 'createServerClient'>;

export type ScreenServerConnection = {
  readonly serverClient: SelvioServerClient;
  readonly thisDevice: ThisDevice | null;
};

export const DISCONNECTION_CAUSE_BY_BASE_URL_REASON = {
  [ServerBaseUrlUndecidedReason.NOT_SET]: ListingScreenDisconnectionCause.SERVER_BASE_URL_NOT_SET,
  [ServerBaseUrlUndecidedReason.MALFORMED]:
    ListingScreenDisconnectionCause.SERVER_BASE_URL_MALFORMED,
} as const;

export function connectScreenServer(
  host: ConnectingHost,
): ScreenServerConnection | ListingScreenDisconnection {
  const creation = host.createServerClient();
  return creation.isCreated
    ? { serverClient: creation.serverClient, thisDevice: host.thisDevice }
    : {
        cause: DISCONNECTION_CAUSE_BY_BASE_URL_REASON[creation.reason],
        errorNumber: creation.errorNumber,
      };
}

/** Null also while the server has not answered: it may still agree. */
export function disconnectionOfServerContractAgreement(
  agreement: ServerContractAgreement,
): ListingScreenDisconnection | null {
  return agreement.kind === ServerContractAgreementKind.NOT_DECLARED
    ? {
        cause: ListingScreenDisconnectionCause.SERVER_CONTRACT_NOT_DECLARED,
        errorNumber: agreement.errorNumber,
      }
    : null;
}

/** Holds for the result of every function that builds a screen's ports. */
export function isScreenServerDisconnection<Ports extends object>(
  result: Ports | ListingScreenDisconnection,
): result is ListingScreenDisconnection {
  return 'cause' in result;
}
