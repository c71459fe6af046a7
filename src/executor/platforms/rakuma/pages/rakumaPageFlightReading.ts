import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  rakumaDraftEditPageUrlOf,
  rakumaEditPageUrlOf,
} from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';

import {
  FLIGHT_EXPRESSION,
  runRakumaPageScript,
  triageOfChangedPage,
} from './rakumaPageScriptReading.ts';

export async function readRakumaPageFlight<Value>(
  execution: PlatformPageExecution,
  detectionScript: string,
  {
    pageUrl,
    readFlight,
  }: { readonly pageUrl: string; readonly readFlight: (flight: string) => Value | null },
): Promise<PlatformCallOutcome<Value>> {
  const evaluated = await runRakumaPageScript(execution, {
    pageUrl,
    detectionScript,
    expression: FLIGHT_EXPRESSION,
  });
  if (!evaluated.isSucceeded) return evaluated;
  const flight = jsonObjectOf(evaluated.succeededValue)?.flight;
  const succeededValue = typeof flight === 'string' ? readFlight(flight) : null;
  return succeededValue === null
    ? { isSucceeded: false, triage: triageOfChangedPage(pageUrl) }
    : { isSucceeded: true, succeededValue };
}

type Clock = { readonly now: () => Date };

/** For readers that take the data of an edit page as it is. */
export class RakumaListingEditFlightReading {
  readonly #execution: PlatformPageExecution;
  readonly #detectionScript: string;
  readonly #clock: Clock;

  constructor(execution: PlatformPageExecution, detectionScript: string, clock: Clock) {
    this.#execution = execution;
    this.#detectionScript = detectionScript;
    this.#clock = clock;
  }

  readListingEditFlight(urlId: string): Promise<PlatformCallOutcome<string>> {
    return this.#readFlightOf(rakumaEditPageUrlOf(urlId, this.#clock.now()));
  }

  readDraftEditFlight(draftUrlId: string): Promise<PlatformCallOutcome<string>> {
    return this.#readFlightOf(rakumaDraftEditPageUrlOf(draftUrlId));
  }

  #readFlightOf(pageUrl: string): Promise<PlatformCallOutcome<string>> {
    return readRakumaPageFlight(this.#execution, this.#detectionScript, {
      pageUrl,
      readFlight: (flight) => flight || null,
    });
  }
}
