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
import { readSessionAccount } from './readings/yahooFurimaAnswerReaders.ts';
import { sendAndRead } from './requests/yahooFurimaExchangeReading.ts';
import { loginCheckRequest } from './requests/yahooFurimaRequests.ts';

export class YahooFurimaLoginCheck implements LoginCheckPort {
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
    return refreshTokenByPageReopening(
      this.#pageReopening,
      `${marketplaceOrigins().yahooFurimaWeb}/`,
    );
  }

  async checkLogin(): Promise<LoginCheckOutcome> {
    const user = await sendAndRead(this.#session, loginCheckRequest(), ({ bodyText }) =>
      readSessionAccount(bodyText),
    );
    return user.isSucceeded
      ? { kind: LoginCheckOutcomeKind.CONFIRMED, sessionAccount: user.succeededValue }
      : { kind: LoginCheckOutcomeKind.FAILED, triage: user.triage };
  }
}
