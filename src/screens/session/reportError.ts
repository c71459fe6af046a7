import { errorMessage, errorName, scrub } from '#shared/errors/failureTexts.ts';

type FailureReport = {
  /** A platform key or a platform code. */
  readonly platformKey?: string;
  /** What was tried, for example `open_login_window`. */
  readonly op: string;
  readonly error: unknown;
  readonly context?: Readonly<Record<string, unknown>>;
};

/** A failure as it is counted: without credentials. */
export type MainWindowFailure = {
  readonly reportedPlatformCode: string | null;
  readonly operationName: string;
  readonly failureTexts: readonly string[];
};

export type FailureReportingPort = {
  readonly reportFailure: (report: {
    readonly operationName: string;
    readonly description: string;
    readonly details: Readonly<Record<string, unknown>>;
  }) => void;
};

type FailureCounting = (failure: MainWindowFailure) => void;

const MAX_WAITING_FAILURES = 100;

let connectedCounting: FailureCounting | null = null;
/** The newest ones from before the counting was connected. */
let waitingFailures: readonly MainWindowFailure[] = [];

/** Tells the developers of a failure that the seller met. Never throws. */
export function reportError({ context = {}, error, op, platformKey }: FailureReport): void {
  try {
    const message = scrub(errorMessage(error));
    const contextTexts = Object.values(context).map((value) => scrub(errorMessage(value)));
    count({
      reportedPlatformCode: platformKey ?? null,
      operationName: op,
      failureTexts: [message, ...contextTexts],
    });
    console.warn(`[失敗の報告] ${platformKey ?? 'APP'}|${op}|${errorName(error)}: ${message}`);
  } catch (failure) {
    console.warn('[失敗の報告] 数えられなかった', errorName(failure));
  }
}

/** Counts also what waits. The result disconnects the counting, unless another one has taken over. */
export function connectMainWindowFailureCounting(counting: FailureCounting): () => void {
  connectedCounting = counting;
  const failures = waitingFailures;
  waitingFailures = [];
  for (const failure of failures) counting(failure);
  return () => {
    if (connectedCounting === counting) connectedCounting = null;
  };
}

export function createFailureReportingPort(): FailureReportingPort {
  return {
    reportFailure: ({ description, details, operationName }) =>
      reportError({ op: operationName, error: new Error(description), context: details }),
  };
}

function count(failure: MainWindowFailure): void {
  if (connectedCounting) connectedCounting(failure);
  else waitingFailures = [...waitingFailures, failure].slice(-MAX_WAITING_FAILURES);
}
