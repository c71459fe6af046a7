import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import {
  type ScreenPlatformCallScene,
  screenPlatformCallFailureOf,
} from '../shared/screenPlatformCallFailure.ts';
import type { AccountView, JobPorts } from './jobPorts.ts';

type LoginEvidencePort = JobPorts['loginEvidence'];

export type PlatformFailureTextsPort = {
  readonly registerPlatformFailureText: (
    failure: NonNullable<ReturnType<typeof screenPlatformCallFailureOf>>,
  ) => Promise<unknown>;
};

export function adapterOfAccount(
  {
    accounts,
    platformAdapters,
  }: {
    readonly accounts: Pick<AccountView, 'platformCodeOf'>;
    readonly platformAdapters: ReadonlyMap<string, PlatformAdapter>;
  },
  platformAccountId: string,
  componentName: string,
): { readonly platformCode: string; readonly adapter: PlatformAdapter } {
  const platformCode = accounts.platformCodeOf(platformAccountId);
  const adapter = platformCode === undefined ? undefined : platformAdapters.get(platformCode);
  if (platformCode === undefined || !adapter) {
    throw new CallerMistakeError(JobErrorNumber.PLATFORM_ADAPTER_ABSENT, {
      componentName,
      platformCode: platformCode ?? null,
      platformAccountId,
    });
  }
  return { platformCode, adapter };
}

/** Reports nothing unless the marketplace asked for a login. */
export function reportAuthenticationEvidence(
  loginEvidence: LoginEvidencePort,
  platformCode: string,
  triage: PlatformTriage,
  processing: LoginEvidenceProcessing,
): void {
  if (triage.meaning !== PlatformResponseMeaning.AUTHENTICATION) return;
  loginEvidence.reportLoginEvidence(platformCode, { processing, isSucceeded: false, triage });
}

export function reportWritingSucceededEvidence(
  loginEvidence: LoginEvidencePort,
  platformCode: string,
): void {
  const processing = LoginEvidenceProcessing.WRITING;
  loginEvidence.reportLoginEvidence(platformCode, { processing, isSucceeded: true });
}

/** Also tells the Selvio server the marketplace's own words, without waiting for it. */
export function reportScreenPlatformCallFailure(
  {
    loginEvidence,
    platformFailureTexts,
  }: {
    readonly loginEvidence: LoginEvidencePort;
    readonly platformFailureTexts: PlatformFailureTextsPort;
  },
  call: {
    readonly scene: ScreenPlatformCallScene;
    readonly platformCode: string;
    readonly triage: PlatformTriage;
  },
  processing: LoginEvidenceProcessing,
): void {
  reportAuthenticationEvidence(loginEvidence, call.platformCode, call.triage, processing);
  const failure = screenPlatformCallFailureOf(call, call.triage);
  if (!failure) return;
  platformFailureTexts.registerPlatformFailureText(failure).catch(() => {
    // The text only helps the developers.
  });
}
