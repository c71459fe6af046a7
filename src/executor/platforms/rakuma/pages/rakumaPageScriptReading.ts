import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { readPageExecution } from '#executor/platformSessions/pages/pageExecutionReading.ts';
import type { PlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import { ResponseNotReceivedReason } from '#executor/platformSessions/requests/platformRequest.ts';
import { triageResponseChanged } from '#executor/platformSessions/triage/changedResponseTriage.ts';
import { openedPageClueOf } from '#executor/platformSessions/triage/exchangeClue.ts';
import {
  generalTriageOf,
  triageResponseNotReceived,
} from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { JsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { RAKUMA_LOGIN_ENDED_ERROR_NUMBER } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import type { RakumaActionSession } from '#executor/platforms/rakuma/requests/rakumaServerActionRequests.ts';

import { LOGIN_PAGE_MARK, rakumaDetectionAfterReadinessCodeOf } from './rakumaPageReadiness.ts';

const READING_TIMEOUT_MILLISECONDS = 45_000;

export const SETUP_EXPRESSION = 'JSON.stringify(await rakumaDetect(true))';
export const FLIGHT_EXPRESSION = 'JSON.stringify({ flight: __rakumaFlight() })';
export const SETUP_AND_FLIGHT_EXPRESSION =
  'JSON.stringify({ setup: await rakumaDetect(true), flight: __rakumaFlight() })';

const LOGIN_ENDED_TRIAGE = generalTriageOf(PlatformResponseMeaning.AUTHENTICATION, {
  number: RAKUMA_LOGIN_ENDED_ERROR_NUMBER,
});

type PageScriptToRun = {
  readonly pageUrl: string;
  readonly detectionScript: string;
  readonly expression: string;
  /** For a page in which the detection found nothing, by its message. */
  readonly triageOfDetectionFailure?: (failureText: string) => PlatformTriage;
};

/** Gives what the expression was in a page loaded afresh. */
export async function runRakumaPageScript(
  execution: PlatformPageExecution,
  { detectionScript, expression, pageUrl, triageOfDetectionFailure }: PageScriptToRun,
): Promise<PlatformCallOutcome<unknown>> {
  const outcome = await execution.executePage({
    platformKey: 'RAKUMA',
    url: pageUrl,
    code: rakumaDetectionAfterReadinessCodeOf(detectionScript, expression),
    timeoutMs: READING_TIMEOUT_MILLISECONDS,
    forceReload: true,
  });
  const reading = readPageExecution(
    outcome,
    (failureText) => {
      if (failureText.includes(LOGIN_PAGE_MARK)) return LOGIN_ENDED_TRIAGE;
      return triageOfDetectionFailure && failureText.includes('検出段階')
        ? triageOfDetectionFailure(failureText)
        : triageResponseNotReceived(ResponseNotReceivedReason.CONNECTION_FAILED);
    },
    pageUrl,
  );
  return reading.isEvaluated
    ? { isSucceeded: true, succeededValue: reading.evaluated }
    : { isSucceeded: false, triage: reading.triage };
}

export function triageOfChangedPage(
  pageUrl: string,
  platformMessage: string | null = null,
): PlatformTriage {
  const response = { httpStatus: 200, headers: {}, bodyText: '', finalUrl: pageUrl };
  const triage = triageResponseChanged(response, platformMessage);
  return { ...triage, exchangeClue: openedPageClueOf(pageUrl) };
}

export function missingTextsOf(setup: JsonObject, names: readonly string[]): readonly string[] {
  return names.filter((name) => !textOrNull(setup[name]));
}

export const SESSION_FIELDS = ['sessionActionId', 'token', 'promiseMarker', 'refMarker'] as const;

/** For a setup that lacks none of the session's fields. */
export function actionSessionOf(setup: JsonObject): RakumaActionSession {
  return {
    sessionActionId: String(setup.sessionActionId),
    boundArgument: String(setup.token),
    promiseMarker: String(setup.promiseMarker),
    serverReferenceMarker: String(setup.refMarker),
    routerStateTree: textOrNull(setup.routerTree),
    deploymentId: textOrNull(setup.dpl),
  };
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' && value !== '' ? value : null;
}
