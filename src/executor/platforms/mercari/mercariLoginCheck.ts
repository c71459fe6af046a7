import {
  type LoginCheckPort,
  TokenRefreshMeans,
  type UserLoginOperations,
} from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import {
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
} from '#executor/jobs/shared/loginStatePolicy.ts';
import { MercariAccessTokenPresence } from '#executor/platformSessions/mercariPage/mercariAccessTokenPresenceReading.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { MercariAdapterErrorNumber } from './errors/mercariAdapterErrorNumber.ts';
import { mercariOutcomeOf } from './requests/mercariCall.ts';
import { MERCARI_PLATFORM_CODE, mercariProfileRequest } from './requests/mercariRequests.ts';
import { readMercariSessionAccount } from './requests/mercariSessionAccount.ts';

export type MercariTokenPresence = {
  readonly readAccessTokenPresence: (
    userLoginOperations: UserLoginOperations,
  ) => Promise<MercariAccessTokenPresence>;
};

type MercariLoginReadings = {
  readonly tokenPresence?: MercariTokenPresence | undefined;
  readonly loginPageSnapshotReading?: LoginCheckPort['loginPageSnapshotReading'] | undefined;
};

export class MercariLoginCheck implements LoginCheckPort {
  /** The session itself renews a token that Mercari refuses. */
  readonly tokenRefreshMeans = TokenRefreshMeans.NONE;
  readonly loginPageSnapshotReading?: NonNullable<LoginCheckPort['loginPageSnapshotReading']>;
  readonly #session: PlatformSession;
  readonly #tokenPresence: MercariTokenPresence | undefined;

  constructor(
    session: PlatformSession,
    { loginPageSnapshotReading, tokenPresence }: MercariLoginReadings = {},
  ) {
    this.#session = session;
    this.#tokenPresence = tokenPresence;
    if (loginPageSnapshotReading) this.loginPageSnapshotReading = loginPageSnapshotReading;
  }

  async refreshToken(platformCode: string): Promise<never> {
    requireMercari('refreshToken', platformCode);
    throw new CallerMistakeError(MercariAdapterErrorNumber.TOKEN_REFRESH_NOT_DECLARED);
  }

  async checkLogin(
    platformCode: string,
    userLoginOperations: UserLoginOperations,
  ): Promise<LoginCheckOutcome> {
    requireMercari('checkLogin', platformCode);
    const presence = await this.#tokenPresence?.readAccessTokenPresence(userLoginOperations);
    if (userLoginOperations.isCheckYieldingToLoginWindow()) {
      return { kind: LoginCheckOutcomeKind.CANCELLED_FOR_LOGIN_OPERATION };
    }
    if (presence === MercariAccessTokenPresence.ABSENT) {
      return { kind: LoginCheckOutcomeKind.CREDENTIALS_MISSING };
    }
    const request = mercariProfileRequest();
    const exchange = await this.#session.sendRequest(request);
    const profile = mercariOutcomeOf(request, exchange, readMercariSessionAccount);
    if (profile.isSucceeded) {
      return { kind: LoginCheckOutcomeKind.CONFIRMED, sessionAccount: profile.succeededValue };
    }
    return {
      kind: LoginCheckOutcomeKind.FAILED,
      triage: profile.triage,
      ...(exchange.isReceived && { httpStatus: exchange.response.httpStatus }),
    };
  }
}

function requireMercari(functionName: string, platformCode: string): void {
  if (platformCode === MERCARI_PLATFORM_CODE) return;
  throw new CallerMistakeError(MercariAdapterErrorNumber.PLATFORM_CODE_NOT_MERCARI, {
    functionName,
    platformCode,
  });
}
