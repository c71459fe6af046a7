import { errorMessage } from '#shared/errors/failureTexts.ts';

type RestartOptions = {
  /** For the browser to come to rest after its restart. */
  readonly settleMs?: number;
  /** How long a restart that succeeded stands for further ones. */
  readonly cooldownMs?: number;
  readonly force?: boolean;
};

type RecoveryOptions = Omit<RestartOptions, 'force'> & {
  readonly postRestartRetries?: number;
  readonly retryGapMs?: number;
  /** For the log. */
  readonly label?: string;
};

/** One for the window: all who see the same dead browser share its restart. */
let restartUnderWay: Promise<boolean> | null = null;
let lastRestart: { readonly endedAt: number; readonly failure: unknown } | null = null;

/** Whether a failure says that the browser or its page is gone, or hangs. */
export function isBrowserDeadError(failure: unknown): boolean {
  const text = errorMessage(failure);
  return DEAD_BROWSER_PATTERNS.some((pattern) => pattern.test(text));
}

/** Whether it may go away by itself. */
export function isTransientInfraError(failure: unknown): boolean {
  const { kind, name }: Readonly<Record<string, unknown>> = Object(failure);
  return (
    isBrowserDeadError(failure) ||
    (name === 'PlatformAuthError' && kind === 'transient') ||
    /master fetch failed/i.test(errorMessage(failure))
  );
}

/** For the seller. */
export function describeBrowserLaunchFailure(failureText: string): string {
  return /executablePath|CHROME_EXECUTABLE|PUPPETEER_EXECUTABLE_PATH/i.test(failureText)
    ? 'Google Chrome が見つかりません。Google Chrome をインストール(または再インストール) してから、再度お試しください。'
    : `ブラウザ (Chrome) の起動に失敗しました: ${failureText}`;
}

/** Gives whether the browser runs anew, or did so a moment ago. */
export function restartBrowser(
  restart: () => Promise<unknown>,
  { cooldownMs = 8000, force = false, settleMs = 3500 }: RestartOptions = {},
): Promise<boolean> {
  if (restartUnderWay) return restartUnderWay;
  const isFresh =
    lastRestart !== null &&
    lastRestart.failure === null &&
    Date.now() - lastRestart.endedAt < cooldownMs;
  if (isFresh && !force) return Promise.resolve(true);
  restartUnderWay = runRestart(restart, settleMs).finally(() => {
    restartUnderWay = null;
  });
  return restartUnderWay;
}

/** Runs it again after a restart when the browser was dead; any other failure is passed on. */
export async function runWithBrowserRecovery<Result>(
  operation: () => Promise<Result>,
  restart: (() => Promise<unknown>) | null,
  {
    label = '',
    postRestartRetries = 5,
    retryGapMs = 2000,
    ...restartOptions
  }: RecoveryOptions = {},
): Promise<Result> {
  if (!restart) return operation();
  let lastFailure: unknown;
  const runOnce = async (): Promise<{ readonly result: Result } | null> => {
    try {
      return { result: await operation() };
    } catch (failure) {
      if (!isBrowserDeadError(failure)) throw failure;
      lastFailure = failure;
      return null;
    }
  };

  const first = await runOnce();
  if (first) return first.result;
  for (const round of [1, 2]) {
    const isRestarted = await restartBrowser(restart, { ...restartOptions, force: round === 2 });
    if (!isRestarted) throw lastRestart?.failure ?? lastFailure;
    for (let attempt = 1; attempt <= postRestartRetries; attempt += 1) {
      const done = await runOnce();
      if (done) return done.result;
      console.warn(
        `[browserRecovery] ${label} 再起動の後も動かなかった（${round} 回目の再起動、${attempt}/${postRestartRetries}）`,
      );
      if (attempt < postRestartRetries) await sleep(retryGapMs);
    }
    if (round === 1)
      console.warn(`[browserRecovery] ${label} 復旧しなかったので、強制で再起動する`);
  }
  throw new Error(
    `ブラウザ (Chrome) を再起動しても復旧できませんでした。Google Chrome がインストールされているか、パソコンのメモリ不足になっていないかをご確認ください。(詳細: ${errorMessage(lastFailure)})`,
    { cause: lastFailure },
  );
}

export function sleep(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

async function runRestart(restart: () => Promise<unknown>, settleMs: number): Promise<boolean> {
  console.warn('[browserRecovery] 止まったブラウザを再起動する');
  let failure: unknown = null;
  try {
    await restart();
    await sleep(settleMs);
  } catch (thrown) {
    console.error('[browserRecovery] ブラウザを再起動できなかった', thrown);
    failure = thrown ?? new Error('no reason given');
  }
  lastRestart = { endedAt: Date.now(), failure };
  return failure === null;
}

/** In the words of the host process, of its browser control and of the browser. */
const DEAD_BROWSER_PATTERNS: readonly RegExp[] = [
  /browser is not running/i,
  /mercari-chrome:(?:eval|goto|launch).*(?:not running|not available)/is,
  /(?:target|session|connection) closed|browser has been closed/i,
  /protocol error.*(?:closed|target)/is,
  /protocoltimeout|callfunctionon timed out|runtime\.\w+ timed out/i,
  /page is not (?:available|ready)|page has been closed|detached frame|frame was detached/i,
  /mercari-chrome:(?:eval|goto|launch).*(?:failed to read the|access is denied for this document|securityerror)/is,
];
