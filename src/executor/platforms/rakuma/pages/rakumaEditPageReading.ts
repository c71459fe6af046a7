import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { PageReadingFailedCheck } from '#executor/platformSessions/pages/pageExecutionReading.ts';
import type { PlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import { triageUnreadOpenedPage } from '#executor/platformSessions/triage/changedResponseTriage.ts';
import { isJsonObject, jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { rakumaEditPageUrlOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import type { RakumaListingEditSetup } from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';

import {
  listingFieldsReadFromEditFlight,
  type RakumaCurrentListing,
  type RakumaReadListingFields,
  readRakumaEditFlight,
} from './rakumaListingFlight.ts';
import {
  actionSessionOf,
  missingTextsOf,
  runRakumaPageScript,
  SESSION_FIELDS,
  SETUP_AND_FLIGHT_EXPRESSION,
  triageOfChangedPage,
} from './rakumaPageScriptReading.ts';

export type RakumaEditPage = {
  readonly pagePath: string;
  readonly listingEditSetup: RakumaListingEditSetup;
  readonly currentListing: RakumaCurrentListing;
  readonly observedListingFields: RakumaReadListingFields;
};

type Clock = { readonly now: () => Date };

const STAGE_MARK = '検出段階: ';
const FLIGHT_SHAPE_MARK = '〔フライトの形〕';

/** What a listing holds now, and how its page saves it. */
export class RakumaEditPageReading {
  readonly #execution: PlatformPageExecution;
  readonly #detectionScript: string;
  readonly #clock: Clock;

  constructor(execution: PlatformPageExecution, detectionScript: string, clock: Clock) {
    this.#execution = execution;
    this.#detectionScript = detectionScript;
    this.#clock = clock;
  }

  async readEditPage(urlId: string): Promise<PlatformCallOutcome<RakumaEditPage>> {
    const pageUrl = rakumaEditPageUrlOf(urlId, this.#clock.now());
    const evaluated = await runRakumaPageScript(this.#execution, {
      pageUrl,
      detectionScript: this.#detectionScript,
      expression: SETUP_AND_FLIGHT_EXPRESSION,
      triageOfDetectionFailure: (failureText) =>
        triageOfChangedPage(pageUrl, detectionFailureMessageOf(failureText)),
    });
    if (!evaluated.isSucceeded) return evaluated;
    const page = editPageOf(evaluated.succeededValue);
    return typeof page === 'string'
      ? { isSucceeded: false, triage: triageUnreadOpenedPage(pageUrl, page) }
      : { isSucceeded: true, succeededValue: page };
  }
}

function detectionFailureMessageOf(failureText: string): string {
  const mark = failureText.indexOf(STAGE_MARK);
  if (mark === -1) return PageReadingFailedCheck.DETECTION_FAILED;
  const [line = ''] = failureText.slice(mark + STAGE_MARK.length).split('\n');
  const told = line.replace(/\)$/, '');
  const [stage = ''] = told.split(' / ');
  const shape = told.indexOf(FLIGHT_SHAPE_MARK);
  const clue = shape === -1 ? [] : [told.slice(shape)];
  return [PageReadingFailedCheck.DETECTION_FAILED, stage, ...clue].join(' ');
}

/** The page, or the name of the check that failed. */
function editPageOf(evaluated: unknown): RakumaEditPage | string {
  const answer = jsonObjectOf(evaluated);
  if (!answer) return PageReadingFailedCheck.ANSWER_NOT_JSON;
  const { flight, setup: detected } = answer;
  if (detected === undefined || detected === null) return PageReadingFailedCheck.SETUP_NOT_DETECTED;
  const setup = isJsonObject(detected) ? detected : {};
  const missing = missingTextsOf(setup, ['createActionId', ...SESSION_FIELDS]);
  if (missing.length > 0) {
    return `${PageReadingFailedCheck.SETUP_FIELDS_MISSING} ${missing.join('・')}`;
  }
  const { createActionId, endpoint: pagePath } = setup;
  if (typeof pagePath !== 'string' || !pagePath) return PageReadingFailedCheck.PAGE_PATH_MISSING;
  if (typeof flight !== 'string') return PageReadingFailedCheck.FLIGHT_NOT_TEXT;
  const currentListing = readRakumaEditFlight(flight);
  if (!currentListing) return PageReadingFailedCheck.CURRENT_LISTING_NOT_READ;
  const observedListingFields = listingFieldsReadFromEditFlight(flight);
  if (!observedListingFields) return PageReadingFailedCheck.LISTING_FIELDS_NOT_READ;
  return {
    pagePath,
    // On an edit page, the edit is saved by the action that lists on the page for new items.
    listingEditSetup: { ...actionSessionOf(setup), listingEditActionId: String(createActionId) },
    currentListing,
    observedListingFields,
  };
}
