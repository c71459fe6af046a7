import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { PageReadingFailedCheck } from '#executor/platformSessions/pages/pageExecutionReading.ts';
import type { PlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import { triageUnreadOpenedPage } from '#executor/platformSessions/triage/changedResponseTriage.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  newItemPageUrl,
  type RakumaListingSetup,
} from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';

import {
  actionSessionOf,
  missingTextsOf,
  runRakumaPageScript,
  SESSION_FIELDS,
  SETUP_EXPRESSION,
  triageOfChangedPage,
} from './rakumaPageScriptReading.ts';

/** How Rakuma's page for new items uploads images and lists. */
export class RakumaServerActionSetupReading {
  readonly #execution: PlatformPageExecution;
  readonly #detectionScript: string;

  constructor(execution: PlatformPageExecution, detectionScript: string) {
    this.#execution = execution;
    this.#detectionScript = detectionScript;
  }

  async readServerActionSetup(): Promise<PlatformCallOutcome<RakumaListingSetup>> {
    const pageUrl = newItemPageUrl();
    const evaluated = await runRakumaPageScript(this.#execution, {
      pageUrl,
      detectionScript: this.#detectionScript,
      expression: SETUP_EXPRESSION,
      triageOfDetectionFailure: () =>
        triageOfChangedPage(pageUrl, PageReadingFailedCheck.DETECTION_FAILED),
    });
    if (!evaluated.isSucceeded) return evaluated;
    const setup = listingSetupOf(evaluated.succeededValue);
    return typeof setup === 'string'
      ? { isSucceeded: false, triage: triageUnreadOpenedPage(pageUrl, setup) }
      : { isSucceeded: true, succeededValue: setup };
  }
}

/** The setup, or the name of the check that failed. */
function listingSetupOf(evaluated: unknown): RakumaListingSetup | string {
  const value = parsedJsonOf(evaluated);
  if (value === undefined) return PageReadingFailedCheck.ANSWER_NOT_JSON;
  const setup = isJsonObject(value) ? value : {};
  const missing = missingTextsOf(setup, [
    'uploadActionId',
    'createActionId',
    ...SESSION_FIELDS,
    'formDataMarker',
  ]);
  if (missing.length > 0) {
    return `${PageReadingFailedCheck.SETUP_FIELDS_MISSING} ${missing.join('・')}`;
  }
  const { createActionId, formDataMarker, formFieldPrefix, uploadActionId } = setup;
  if (typeof formFieldPrefix !== 'string') return PageReadingFailedCheck.FORM_FIELD_PREFIX_MISSING;
  return {
    ...actionSessionOf(setup),
    imageUploadActionId: String(uploadActionId),
    listingCreationActionId: String(createActionId),
    multipartFormMarker: String(formDataMarker),
    formFieldPrefix,
  };
}
