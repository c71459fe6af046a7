import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  type PageReopening,
  PageReopeningLoginCheck,
} from '#executor/platforms/pageReopeningLoginCheck.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { myPageRequestOf, sessionAccountOf } from './pages/rakumaAccountPages.ts';
import { sendAndRead } from './requests/rakumaSendAndRead.ts';

export class RakumaLoginCheck extends PageReopeningLoginCheck {
  constructor(session: PlatformSession, pageReopening: PageReopening) {
    super({
      pageReopening,
      topPageUrlOf: () => `${marketplaceOrigins().rakumaWeb}/`,
      readSessionAccount: () => sendAndRead(session, myPageRequestOf(), sessionAccountOf),
    });
  }
}
