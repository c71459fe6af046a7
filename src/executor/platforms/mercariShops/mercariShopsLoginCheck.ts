import {
  type LoginCheckPort,
  TokenRefreshMeans,
} from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import {
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
} from '#executor/jobs/shared/loginStatePolicy.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { isTokenRefreshed, readOwnShopPresence } from './readings/shopsShopReaders.ts';
import { callMercariShops } from './requests/mercariShopsCall.ts';
import { tokenRefreshRequest } from './requests/mercariShopsRequestFrame.ts';
import { ownShopsRequest } from './requests/mercariShopsRequests.ts';

export class MercariShopsLoginCheck implements LoginCheckPort {
  readonly tokenRefreshMeans = TokenRefreshMeans.REFRESH_REQUEST;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  refreshToken(): ReturnType<LoginCheckPort['refreshToken']> {
    return callMercariShops(this.#session, tokenRefreshRequest(), isTokenRefreshed);
  }

  async checkLogin(): Promise<LoginCheckOutcome> {
    const presence = await callMercariShops(this.#session, ownShopsRequest(), readOwnShopPresence);
    if (!presence.isSucceeded) {
      return { kind: LoginCheckOutcomeKind.FAILED, triage: presence.triage };
    }
    const { ownShop } = presence.succeededValue;
    if (!ownShop) return { kind: LoginCheckOutcomeKind.NO_ACCOUNT_IN_SESSION };
    return {
      kind: LoginCheckOutcomeKind.CONFIRMED,
      sessionAccount: { externalAccountId: ownShop.shopId, displayName: ownShop.shopName },
    };
  }
}
