import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformOperationUnits } from '#executor/jobs/adapterPorts/platformOperationUnitPort.ts';
import type { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import type { Clock } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { BreakdownsOverContent } from '../shared/breakdownsOverContent.ts';
import type { LoginEvidence } from '../shared/loginStatePolicy.ts';
import type { PlatformAnswers } from '../shared/platformAnswers.ts';

/** The accounts of the last confirmation. */
export type AccountView = {
  readonly platformCodeOf: (platformAccountId: string) => string | undefined;
  readonly listLoggedInAccountIds: () => readonly string[];
  readonly listLoginBeingCheckedAccountIds: () => readonly string[];
};

/** What every runner gets. Its server is a port that it declares itself. */
export type JobPorts = {
  readonly clock: Clock;
  readonly delayTimer: {
    readonly runAfter: (milliseconds: number, run: () => void) => () => void;
  };
  readonly accounts: AccountView;
  readonly platformAdapters: ReadonlyMap<string, PlatformAdapter>;
  readonly platformOperationUnits: PlatformOperationUnits;
  readonly platformSendingHolds: {
    readonly isSendingHeld: (platformCode: string) => boolean;
    readonly isSellingHeldByWritingRefusal: (platformCode: string) => boolean;
  };
  readonly platformAnswers: PlatformAnswers;
  readonly breakdownsOverContent: Pick<BreakdownsOverContent, 'forget' | 'isJudgement'>;
  readonly loginEvidence: {
    readonly reportLoginEvidence: (platformCode: string, evidence: LoginEvidence) => void;
  };
  readonly changesUnderWay: {
    /** False when Selvio ends: the server gives the task out again. */
    readonly beginChange: (platformAccountId: string) => boolean;
  };
  readonly jobFailures: { readonly reportUnexpectedJobFailure: (failure: unknown) => void };
  readonly claimRefusals: {
    readonly reportTaskClaimRefused: (
      platformAccountId: string,
      jobKind: JobKind,
      errorNumber: string,
    ) => void;
  };
  /** Something was sold or changed: the server is asked at once, and a withdrawal may be among its answer. */
  readonly newWork: { readonly receiveNewWork: () => void };
};
