import {
  type LoginCheckPort,
  TokenRefreshMeans,
} from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import {
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
} from '#executor/jobs/login/loginStatePolicy.ts';
import {
  type PlatformPageReopening,
  refreshTokenByPageReopening,
} from '#executor/platformSessions/pages/platformPageReopening.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { myPageRequestOf, sessionAccountOf } from './pages/rakumaAccountPages.ts';
import { sendAndRead } from './requests/rakumaSendAndRead.ts';

export class RakumaLoginCheck implements LoginCheckPort {
  readonly tokenRefreshMeans = TokenRefreshMeans.PLATFORM_PAGE_REOPENING;
  readonly #session: PlatformSession;
  readonly #pageReopening: Pick<PlatformPageReopening, 'reopenPlatformPage'>;

  constructor(
    session: PlatformSession,
    pageReopening: Pick<PlatformPageReopening, 'reopenPlatformPage'>,
  ) {
    this.#session = session;
    this.#pageReopening = pageReopening;
  }

  refreshToken(): ReturnType<LoginCheckPort['refreshToken']> {
    return refreshTokenByPageReopening(this.#pageReopening, `${marketplaceOrigins().rakumaWeb}/`);
  }

  async checkLogin(): Promise<LoginCheckOutcome> {
    const account = await sendAndRead(this.#session, myPageRequestOf(), sessionAccountOf);
    return account.isSucceeded
      ? { kind: LoginCheckOutcomeKind.CONFIRMED, sessionAccount: account.succeededValue }
      : { kind: LoginCheckOutcomeKind.FAILED, triage: account.triage };
  }
}
