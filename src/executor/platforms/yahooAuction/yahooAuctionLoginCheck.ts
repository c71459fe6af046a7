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
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { YahooAuctionAdapterErrorNumber } from './errors/yahooAuctionErrorNumber.ts';
import { jsonObjectOf, readAuctionAccountIdentity } from './pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from './requests/yahooAuctionExchangeReading.ts';
import {
  myPageRequest,
  sellingAuctionListRequest,
  YAHOO_AUCTION_PLATFORM_CODE,
} from './requests/yahooAuctionRequests.ts';

export class YahooAuctionLoginCheck implements LoginCheckPort {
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

  async refreshToken(platformCode: string): ReturnType<LoginCheckPort['refreshToken']> {
    checkPlatformCode('refreshToken', platformCode);
    return refreshTokenByPageReopening(
      this.#pageReopening,
      `${marketplaceOrigins().yahooAuction}/`,
    );
  }

  async checkLogin(platformCode: string): Promise<LoginCheckOutcome> {
    checkPlatformCode('checkLogin', platformCode);
    const sellingList = await sendAndRead(
      this.#session,
      sellingAuctionListRequest(),
      ({ bodyText }) => Array.isArray(jsonObjectOf(bodyText)?.items) || null,
    );
    if (!sellingList.isSucceeded) {
      return { kind: LoginCheckOutcomeKind.FAILED, triage: sellingList.triage };
    }
    const identity = await sendAndRead(this.#session, myPageRequest(), ({ bodyText }) =>
      readAuctionAccountIdentity(bodyText),
    );
    if (!identity.isSucceeded) {
      return { kind: LoginCheckOutcomeKind.FAILED, triage: identity.triage };
    }
    const { aucUserId, displayName } = identity.succeededValue;
    return {
      kind: LoginCheckOutcomeKind.CONFIRMED,
      sessionAccount: { externalAccountId: aucUserId, displayName },
    };
  }
}

function checkPlatformCode(methodName: string, platformCode: string): void {
  if (platformCode === YAHOO_AUCTION_PLATFORM_CODE) return;
  throw new CallerMistakeError(YahooAuctionAdapterErrorNumber.PLATFORM_CODE_NOT_YAHOO_AUCTION, {
    methodName,
    platformCode,
  });
}
