import { useEffect, useState } from 'react';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { PlatformLoginLine } from './firstUseGuidancePolicy.ts';
import {
  LOGIN_WAIT_LIMIT_MILLISECONDS,
  LoginWindowProgress,
  shouldRereadSettingsOnLoginReport,
} from './firstUseLoginLinePolicy.ts';

/** Waits for the logins that the seller opened, and rereads the settings when one is reported. */
export function useFirstUseLoginWaiting(
  loggedInAccountPort:
    | Pick<ScreenHost['loginReportedAccountQuestions'], 'listenForAccountQuestionChange'>
    | undefined,
  loginLines: readonly PlatformLoginLine[],
  reread: () => unknown,
) {
  const [progressByPlatformCode, setProgressByPlatformCode] = useState<
    ReadonlyMap<string, LoginWindowProgress>
  >(new Map());
  const [timers] = useState(() => new Map<string, ReturnType<typeof setTimeout>>());
  useEffect(
    () => () => {
      for (const timer of timers.values()) clearTimeout(timer);
    },
    [timers],
  );

  const loginWindowProgressOf = (platformCode: string): LoginWindowProgress =>
    progressByPlatformCode.get(platformCode) ?? LoginWindowProgress.NOT_OPENED;

  const markLoginOpened = (platformCode: string): void => {
    const change = (progress: LoginWindowProgress) =>
      setProgressByPlatformCode((all) => new Map(all).set(platformCode, progress));
    change(LoginWindowProgress.OPENED);
    clearTimeout(timers.get(platformCode));
    timers.set(
      platformCode,
      setTimeout(
        () => change(LoginWindowProgress.WAIT_LIMIT_PASSED),
        LOGIN_WAIT_LIMIT_MILLISECONDS,
      ),
    );
  };

  const isWaiting = shouldRereadSettingsOnLoginReport(
    loginLines.map((line) => ({
      isAccountInUse: line.usedAccountName !== null,
      hasAskedAccountQuestion: false,
      loginWindowProgress: loginWindowProgressOf(line.platformCode),
    })),
  );
  useEffect(
    () => (isWaiting ? loggedInAccountPort?.listenForAccountQuestionChange(reread) : undefined),
    [isWaiting, loggedInAccountPort, reread],
  );

  return { loginWindowProgressOf, markLoginOpened };
}
