import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react';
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

/** The same record until its contents change. */
export function useReportedPlatformLogins(
  accountQuestions: AccountQuestions,
): ReportedPlatformLogins {
  const listen = useCallback(
    (tell: () => void) => accountQuestions?.listenForAccountQuestionChange(tell) ?? (() => {}),
    [accountQuestions],
  );
  const identity = useSyncExternalStore(listen, () => identityOf(accountQuestions));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity stands for the contents
  return useMemo(() => readReportedPlatformLogins(accountQuestions), [accountQuestions, identity]);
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
