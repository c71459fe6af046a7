import { SelvioTokenStorageName } from '#screens/session/selvioLogin/selvioLogin.ts';
import { refreshAccessToken } from '#screens/session/selvioSession/accessTokenRefresh.ts';
import { sellerIdOfToken } from '#screens/session/selvioSession/jwtReading.ts';
import { createServerMaintenanceStore } from '#screens/session/serverMaintenanceStore.ts';
import { updateRequiredReportingOf } from '#screens/session/updateRequiredStore.ts';
import { decideWindowServerBaseUrl } from '#screens/session/windowServerBaseUrl.ts';
import {
  AccessTokenRefreshOutcomeKind,
  SelvioServerClient,
  type SelvioServerClientPorts,
  type SelvioServerClientSettings,
} from '#shared/serverClient/selvioServerClient.ts';
import type { ServerBaseUrlUndecidedReason } from '#shared/serverClient/serverBaseUrl.ts';
import {
  ContractGatedHttpSending,
  ServerContractGate,
} from '#shared/serverClient/serverContractGate.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { WindowHttpSending } from './windowHttpSending.ts';

type ServerClientCreation =
  | {
      readonly isCreated: true;
      readonly serverClient: SelvioServerClient;
      readonly contractGate: ServerContractGate;
    }
  | {
      readonly isCreated: false;
      readonly reason: ServerBaseUrlUndecidedReason;
      readonly errorNumber: string;
    };

export const windowServerMaintenance = createServerMaintenanceStore();

const windowHttpSending = new WindowHttpSending();
let contractGateOfWindow: ServerContractGate | null = null;

/** Without arguments, an ended login has no effect here and written changes are not reported. */
export function createWindowSelvioServerClient(
  onLoginExpired: (refusedToken: string) => void = () => undefined,
  serverWriteReporting?: SelvioServerClientPorts['serverWriteReporting'],
): ServerClientCreation {
  const baseUrl = decideWindowServerBaseUrl();
  if (!baseUrl.isDecided) {
    return { isCreated: false, reason: baseUrl.reason, errorNumber: baseUrl.errorNumber };
  }
  const settings = clientSettingsOf(baseUrl.apiBaseUrl);
  const conditionReporting = {
    updateRequiredReporting: updateRequiredReportingOf(),
    serverMaintenanceReporting: windowServerMaintenance,
  };
  contractGateOfWindow ??= new ServerContractGate(windowHttpSending, settings, conditionReporting);
  const serverClient = new SelvioServerClient(
    {
      httpSending: new ContractGatedHttpSending(contractGateOfWindow, windowHttpSending),
      tokens: windowSelvioTokensOf(onLoginExpired),
      ...conditionReporting,
      serverWriteReporting,
    },
    settings,
  );
  return { isCreated: true, serverClient, contractGate: contractGateOfWindow };
}

/** Null while the server's address is not decided. */
export function windowServerContractGate(): ServerContractGate | null {
  const creation = createWindowSelvioServerClient();
  return creation.isCreated ? creation.contractGate : null;
}

export function windowSelvioTokensOf(
  onLoginExpired: (refusedToken: string) => void,
): SelvioServerClientPorts['tokens'] {
  return {
    readAccessToken: readAccessTokenOfPage,
    refreshAccessToken: async (token) => {
      const refusedToken = token ?? '';
      const refresh = await refreshAccessToken(refusedToken);
      switch (refresh.status) {
        case 'success':
          return {
            kind: AccessTokenRefreshOutcomeKind.REFRESHED,
            accessToken: refresh.accessToken,
          };
        case 'transient':
          return { kind: AccessTokenRefreshOutcomeKind.TRANSIENT };
        case 'expired':
          onLoginExpired(refusedToken);
          return { kind: AccessTokenRefreshOutcomeKind.EXPIRED };
      }
    },
  };
}

let sellerIdOfPage: string | null = null;

/**
 * Null once another window has logged the next seller in: this page is about to start anew, and what still
 * runs in it is the former one's.
 */
function readAccessTokenOfPage(): string | null {
  const accessToken = localStorage.getItem(SelvioTokenStorageName.ACCESS);
  const sellerId = sellerIdOfToken(accessToken);
  sellerIdOfPage ??= sellerId;
  return sellerId === null || sellerId === sellerIdOfPage ? accessToken : null;
}

function clientSettingsOf(apiBaseUrl: string): SelvioServerClientSettings {
  const { clientVersion } = windowBridge();
  return {
    apiBaseUrl,
    clientVersionHeader: clientVersion
      ? { headerName: clientVersion.header, headerText: clientVersion.value }
      : null,
  };
}
