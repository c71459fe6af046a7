import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import {
  type ReportedPlatformLogins,
  reportedPlatformLoginsIdentityOf,
  reportedPlatformLoginsOf,
} from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import { LISTING_SCREEN_PLATFORM_CODES } from '#screens/catalogue/product/productScreenWords.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';

type AccountQuestions = ScreenHost['loginReportedAccountQuestions'] | null | undefined;

/** What the executor has reported about the marketplaces' logins. */
export function readReportedPlatformLogins(
  accountQuestions: AccountQuestions,
): ReportedPlatformLogins {
  return reportedPlatformLoginsOf(accountQuestions, LISTING_SCREEN_PLATFORM_CODES);
}

/**
 * The same record until its contents change. On the main PC a marketplace counts as being checked until the
 * first report: what the server remembers may be of before the last logout.
 */
export function useReportedPlatformLogins(
  accountQuestions: AccountQuestions,
  isMainPc = false,
): ReportedPlatformLogins {
  const listen = useCallback(
    (tell: () => void) => accountQuestions?.listenForAccountQuestionChange(tell) ?? (() => {}),
    [accountQuestions],
  );
  const identity = useSyncExternalStore(listen, () => identityOf(accountQuestions));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity stands for the contents
  return useMemo(() => {
    const logins = readReportedPlatformLogins(accountQuestions);
    return isMainPc ? withFirstCheckAwaited(logins) : logins;
  }, [accountQuestions, identity, isMainPc]);
}

function withFirstCheckAwaited(logins: ReportedPlatformLogins): ReportedPlatformLogins {
  const unchecked = {
    accountQuestion: null,
    reloginRequest: null,
    loginStatus: LoginStatus.UNDETERMINED,
  };
  return new Map([
    ...LISTING_SCREEN_PLATFORM_CODES.map((platformCode) => [platformCode, unchecked] as const),
    ...logins,
  ]);
}

export function useRereadOnReportedLoginChange(
  accountQuestions: AccountQuestions,
  reread: () => void,
): void {
  useEffect(() => {
    let knownIdentity = identityOf(accountQuestions);
    return accountQuestions?.listenForAccountQuestionChange(() => {
      const identity = identityOf(accountQuestions);
      if (identity === knownIdentity) return;
      knownIdentity = identity;
      reread();
    });
  }, [accountQuestions, reread]);
}

function identityOf(accountQuestions: AccountQuestions): string {
  return reportedPlatformLoginsIdentityOf(readReportedPlatformLogins(accountQuestions));
}
