import {
  type LoginCheckPort,
  TokenRefreshMeans,
} from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
  type SessionAccount,
} from '#executor/jobs/shared/loginStatePolicy.ts';
import {
  type PlatformPageReopening,
  refreshTokenByPageReopening,
} from '#executor/platformSessions/pages/platformPageReopening.ts';

export type PageReopening = Pick<PlatformPageReopening, 'reopenPlatformPage'>;

type LoginOfPage = {
  readonly pageReopening: PageReopening;
  readonly topPageUrlOf: () => string;
  readonly readSessionAccount: () => Promise<PlatformCallOutcome<SessionAccount>>;
  readonly checkPlatformCode?: (methodName: string, platformCode: string) => void;
};

/** For marketplaces whose login lives on when their top page is opened again. */
export class PageReopeningLoginCheck implements LoginCheckPort {
  readonly tokenRefreshMeans = TokenRefreshMeans.PLATFORM_PAGE_REOPENING;
  readonly #login: LoginOfPage;

  constructor(login: LoginOfPage) {
    this.#login = login;
  }

  async refreshToken(platformCode: string): ReturnType<LoginCheckPort['refreshToken']> {
    const { checkPlatformCode, pageReopening, topPageUrlOf } = this.#login;
    checkPlatformCode?.('refreshToken', platformCode);
    return refreshTokenByPageReopening(pageReopening, topPageUrlOf());
  }

  async checkLogin(platformCode: string): Promise<LoginCheckOutcome> {
    const { checkPlatformCode, readSessionAccount } = this.#login;
    checkPlatformCode?.('checkLogin', platformCode);
    const account = await readSessionAccount();
    return account.isSucceeded
      ? { kind: LoginCheckOutcomeKind.CONFIRMED, sessionAccount: account.succeededValue }
      : { kind: LoginCheckOutcomeKind.FAILED, triage: account.triage };
  }
}
