import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import { isJsonObject, jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { rakumaDraftEditPageUrlOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import type { RakumaDraftPublishingSetup } from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';

import {
  type RakumaCurrentListing,
  type RakumaDraftFlight,
  readRakumaDraftFlight,
  readRakumaEditFlight,
} from './rakumaListingFlight.ts';
import { flightPropsWithFormValuesOf } from './rakumaPageFlight.ts';
import { readRakumaPageFlight } from './rakumaPageFlightReading.ts';
import {
  actionSessionOf,
  missingTextsOf,
  runRakumaPageScript,
  SESSION_FIELDS,
  SETUP_AND_FLIGHT_EXPRESSION,
  triageOfChangedPage,
} from './rakumaPageScriptReading.ts';

export type RakumaDraftPublishingPage = {
  readonly pagePath: string;
  readonly draftPublishingSetup: RakumaDraftPublishingSetup;
  readonly currentListing: RakumaCurrentListing;
  readonly draftId: number;
};

export class RakumaDraftEditPageReading {
  readonly #execution: PlatformPageExecution;
  readonly #detectionScript: string;

  constructor(execution: PlatformPageExecution, detectionScript: string) {
    this.#execution = execution;
    this.#detectionScript = detectionScript;
  }

  readDraftEditPage(draftUrlId: string): Promise<PlatformCallOutcome<RakumaDraftFlight>> {
    return readRakumaPageFlight(this.#execution, this.#detectionScript, {
      pageUrl: rakumaDraftEditPageUrlOf(draftUrlId),
      readFlight: readRakumaDraftFlight,
    });
  }

  async readDraftPublishingPage(
    draftUrlId: string,
  ): Promise<PlatformCallOutcome<RakumaDraftPublishingPage>> {
    const pageUrl = rakumaDraftEditPageUrlOf(draftUrlId);
    const evaluated = await runRakumaPageScript(this.#execution, {
      pageUrl,
      detectionScript: this.#detectionScript,
      expression: SETUP_AND_FLIGHT_EXPRESSION,
      triageOfDetectionFailure: () => triageOfChangedPage(pageUrl),
    });
    if (!evaluated.isSucceeded) return evaluated;
    const page = publishingPageOf(evaluated.succeededValue);
    return page
      ? { isSucceeded: true, succeededValue: page }
      : { isSucceeded: false, triage: triageOfChangedPage(pageUrl) };
  }
}

function publishingPageOf(evaluated: unknown): RakumaDraftPublishingPage | null {
  const { flight, setup } = jsonObjectOf(evaluated) ?? {};
  if (!isJsonObject(setup) || typeof flight !== 'string') return null;
  if (missingTextsOf(setup, ['endpoint', 'draftActionId', ...SESSION_FIELDS]).length > 0) {
    return null;
  }
  const currentListing = readRakumaEditFlight(flight);
  const draftId = flightPropsWithFormValuesOf(flight)?.draftId;
  if (!currentListing || !isDraftId(draftId)) return null;
  return {
    pagePath: String(setup.endpoint),
    draftPublishingSetup: {
      ...actionSessionOf(setup),
      draftPublishingActionId: String(setup.draftActionId),
    },
    currentListing,
    draftId,
  };
}

function isDraftId(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value > 0;
}
