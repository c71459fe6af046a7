import {
  platformKeyOf,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { triageResponseNotReceived } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { readPageExecution } from './pageExecutionReading.ts';
import type { PlatformPageExecution } from './platformPageExecution.ts';

type PageReopeningOutcome =
  { readonly isReopened: true } | { readonly isReopened: false; readonly triage: PlatformTriage };

type TokenRefreshOutcome =
  { readonly isSucceeded: true } | { readonly isSucceeded: false; readonly triage: PlatformTriage };

const REOPENING_TIMEOUT_MILLISECONDS = 30_000;

/** Loads a marketplace's page anew, which also renews the login that the page keeps. */
export class PlatformPageReopening {
  readonly #execution: PlatformPageExecution;
  readonly #platformCode: string;

  constructor(execution: PlatformPageExecution, platformCode: string) {
    this.#execution = execution;
    this.#platformCode = platformCode;
  }

  async reopenPlatformPage(url: string): Promise<PageReopeningOutcome> {
    const outcome = await this.#execution.executePage({
      platformKey: platformKeyOf(this.#platformCode),
      url,
      code: 'true',
      timeoutMs: REOPENING_TIMEOUT_MILLISECONDS,
      forceReload: true,
    });
    const reading = readPageExecution(
      outcome,
      () => triageResponseNotReceived(ResponseNotReceivedReason.CONNECTION_FAILED),
      url,
    );
    return reading.isEvaluated
      ? { isReopened: true }
      : { isReopened: false, triage: reading.triage };
  }
}

export async function refreshTokenByPageReopening(
  pageReopening: Pick<PlatformPageReopening, 'reopenPlatformPage'>,
  url: string,
): Promise<TokenRefreshOutcome> {
  const outcome = await pageReopening.reopenPlatformPage(url);
  return outcome.isReopened
    ? { isSucceeded: true }
    : { isSucceeded: false, triage: outcome.triage };
}
