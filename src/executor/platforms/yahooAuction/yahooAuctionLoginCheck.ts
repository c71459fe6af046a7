import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { SessionAccount } from '#executor/jobs/shared/loginStatePolicy.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  type PageReopening,
  PageReopeningLoginCheck,
} from '#executor/platforms/pageReopeningLoginCheck.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { YahooAuctionAdapterErrorNumber } from './errors/yahooAuctionErrorNumber.ts';
import { readAuctionAccountIdentity } from './pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from './requests/yahooAuctionExchangeReading.ts';
import {
  myPageRequest,
  sellingAuctionListRequest,
  YAHOO_AUCTION_PLATFORM_CODE,
} from './requests/yahooAuctionRequests.ts';

export class YahooAuctionLoginCheck extends PageReopeningLoginCheck {
  constructor(session: PlatformSession, pageReopening: PageReopening) {
    super({
      pageReopening,
      topPageUrlOf: () => `${marketplaceOrigins().yahooAuction}/`,
      readSessionAccount: () => readSessionAccount(session),
      checkPlatformCode,
    });
  }
}

async function readSessionAccount(
  session: PlatformSession,
): Promise<PlatformCallOutcome<SessionAccount>> {
  const sellingList = await sendAndRead(
    session,
    sellingAuctionListRequest(),
    ({ bodyText }) => Array.isArray(jsonObjectOf(bodyText)?.items) || null,
  );
  if (!sellingList.isSucceeded) return sellingList;
  return sendAndRead(session, myPageRequest(), ({ bodyText }) => {
    const identity = readAuctionAccountIdentity(bodyText);
    return identity && { externalAccountId: identity.aucUserId, displayName: identity.displayName };
  });
}

function checkPlatformCode(methodName: string, platformCode: string): void {
  if (platformCode === YAHOO_AUCTION_PLATFORM_CODE) return;
  throw new CallerMistakeError(YahooAuctionAdapterErrorNumber.PLATFORM_CODE_NOT_YAHOO_AUCTION, {
    methodName,
    platformCode,
  });
}
