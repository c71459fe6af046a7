import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import { answerWindowRequest, sendHostNotice } from '../windowChannels.ts';
import { MercariChromeOwner } from './mercariChromeOwner.ts';
import { MercariProfiles } from './mercariProfiles.ts';
import { endOrphanedChrome, endProfileProcesses, isProfileFreeSoon } from './profileProcesses.ts';

const CLOSING_LIMIT_MILLISECONDS = 10_000;
/** Well above the time between two checks of Mercari's login. */
const IDLE_MILLISECONDS = 900_000;

/** Gives the owner of Chrome, which has to end before Selvio does. */
export function registerMercariChromeChannels(
  marketplaceOrigins: MarketplaceOrigins,
): MercariChromeOwner {
  const profiles = new MercariProfiles();
  const owner = new MercariChromeOwner({
    marketplaceOrigins,
    profiles,
    endProfileProcesses,
    isProfileFreeSoon,
    reportEvent: (event) => {
      // Either window may have opened Chrome, and both rely on it.
      sendHostNotice('main', BRIDGE_MEMBERS.onMercariChromeEvent, event);
      sendHostNotice('executor', BRIDGE_MEMBERS.onMercariChromeEvent, event);
    },
    closingLimitMilliseconds: CLOSING_LIMIT_MILLISECONDS,
    idleMilliseconds: IDLE_MILLISECONDS,
  });
  void owner.inTurn(endOrphanedChrome).then(() => profiles.deleteProfilesLeftBehind());

  answerWindowRequest(BRIDGE_MEMBERS.mercariChromeLaunch, (value) => {
    const { headless }: Record<string, unknown> = Object(value);
    return owner.launch({ url: urlOf(value), headless: headless === true });
  });
  answerWindowRequest(BRIDGE_MEMBERS.mercariChromeGoto, (address) => owner.goTo(textOf(address)));
  answerWindowRequest(BRIDGE_MEMBERS.mercariChromeEval, (expression, limitMilliseconds) =>
    owner.evaluate(
      textOf(expression),
      typeof limitMilliseconds === 'number' ? limitMilliseconds : undefined,
    ),
  );
  answerWindowRequest(BRIDGE_MEMBERS.mercariChromeIsHeadless, () => owner.isHeadless());
  answerWindowRequest(BRIDGE_MEMBERS.mercariChromeEnsureHeadless, (value) =>
    owner.ensureHeadless(urlOf(value)),
  );
  answerWindowRequest(BRIDGE_MEMBERS.mercariChromeDeleteProfile, () => owner.deleteProfile());
  answerWindowRequest(BRIDGE_MEMBERS.mercariChromePreparePage, (value) => {
    const { shouldRenewLogin }: Record<string, unknown> = Object(value);
    return owner.preparePage({ shouldRenewLogin: shouldRenewLogin === true });
  });
  answerWindowRequest(BRIDGE_MEMBERS.mercariChromeRestart, () => owner.restart());
  return owner;
}

function urlOf(value: unknown): string | null {
  const { url }: Record<string, unknown> = Object(value);
  return typeof url === 'string' ? url : null;
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
