import { getPlatform } from '#screens/kit/platforms/registry.ts';
import {
  ListingPlatformCode,
  platformKeyOfPlatformCode,
} from '../platformLogin/listingPlatformCodes.ts';
import { SessionClearingKind, sessionClearingOf } from './sessionClearing.ts';

/** The marketplaces that lose their login with this one, since they share its cookies. */
export function platformCodesLoggedOutTogether(
  platformCode: string,
): readonly ListingPlatformCode[] {
  const domains = clearedCookieDomainsOf(platformCode);
  return Object.values(ListingPlatformCode).filter(
    (other) =>
      other !== platformCode &&
      clearedCookieDomainsOf(other).some((one) => domains.some((domain) => isShared(one, domain))),
  );
}

function clearedCookieDomainsOf(platformCode: string): readonly string[] {
  const platformKey = platformKeyOfPlatformCode(platformCode);
  const clearing = platformKey && sessionClearingOf(getPlatform(platformKey));
  return clearing?.kind === SessionClearingKind.COOKIES
    ? clearing.cookieDomains.map((domain) => domain.replace(/^\./, ''))
    : [];
}

function isShared(one: string, other: string): boolean {
  return one === other || one.endsWith(`.${other}`) || other.endsWith(`.${one}`);
}
