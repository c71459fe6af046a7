import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  type PageReopening,
  PageReopeningLoginCheck,
} from '#executor/platforms/pageReopeningLoginCheck.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { readSessionAccount } from './readings/yahooFurimaAnswerReaders.ts';
import { sendAndRead } from './requests/yahooFurimaExchangeReading.ts';
import { loginCheckRequest } from './requests/yahooFurimaRequests.ts';

export class YahooFurimaLoginCheck extends PageReopeningLoginCheck {
  constructor(session: PlatformSession, pageReopening: PageReopening) {
    super({
      pageReopening,
      topPageUrlOf: () => `${marketplaceOrigins().yahooFurimaWeb}/`,
      readSessionAccount: () =>
        sendAndRead(session, loginCheckRequest(), ({ bodyText }) => readSessionAccount(bodyText)),
    });
  }
}
