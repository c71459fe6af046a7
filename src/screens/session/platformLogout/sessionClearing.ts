import type { PlatformEntry } from '#screens/kit/platforms/registry.ts';

export enum SessionClearingKind {
  /** The whole profile of the Chrome in which the seller logged in. */
  CHROME_PROFILE = 'CHROME_PROFILE',
  COOKIES = 'COOKIES',
  /** Without a domain, the logins of all marketplaces would be cleared: nothing may be. */
  UNDECLARED = 'UNDECLARED',
}

export type SessionClearing =
  | {
      readonly kind: SessionClearingKind.CHROME_PROFILE | SessionClearingKind.COOKIES;
      readonly cookieDomains: readonly string[];
    }
  | { readonly kind: SessionClearingKind.UNDECLARED };

export function sessionClearingOf({
  loginStrategy,
  logoutCookieDomains: cookieDomains = [],
}: Pick<PlatformEntry, 'loginStrategy' | 'logoutCookieDomains'>): SessionClearing {
  if (loginStrategy === 'automated-chrome') {
    return { kind: SessionClearingKind.CHROME_PROFILE, cookieDomains };
  }
  return cookieDomains.length > 0
    ? { kind: SessionClearingKind.COOKIES, cookieDomains }
    : { kind: SessionClearingKind.UNDECLARED };
}
