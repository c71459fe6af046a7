import {
  LOGIN_BEING_CHECKED_STATE_TEXT,
  loginStandingStateTextOf,
} from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import {
  isLogoutNeededFirst,
  PlatformLoginStanding,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { PlatformMark, PlatformMarkSize } from '#screens/kit/platforms/PlatformMark.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { platformSettingsSectionPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { PlatformLoginButtonWithNotice } from '#screens/session/platformLogin/PlatformLoginButtonWithNotice.tsx';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import { LOGIN_MISSING_CONSEQUENCE_TEXT } from '#screens/session/screenHost/mainPcTakeover.ts';
import { platformLineMarkLookOf } from '../platforms/platformLines.ts';

type MissingLoginsInputs = {
  readonly platformCards: readonly PlatformCard[];
  readonly platformLoginPort?: PlatformLoginPort | null | undefined;
};

/** The marketplaces on which the main PC can't work, each with its way out. */
export function MissingLogins({ platformCards, platformLoginPort }: MissingLoginsInputs) {
  const missing = platformCards.flatMap((card) => {
    const stateText = card.loginStanding && loginStandingStateTextOf(card.loginStanding);
    return stateText ? { card, stateText } : [];
  });
  if (missing.length === 0) return null;
  return (
    <div className="flex flex-col gap-2">
      {missing.some(({ stateText }) => stateText !== LOGIN_BEING_CHECKED_STATE_TEXT) && (
        <p className="text-sm leading-6 font-semibold text-warning">
          {LOGIN_MISSING_CONSEQUENCE_TEXT}
        </p>
      )}
      <ul aria-label="ログインが必要なフリマ" className="flex flex-col divide-y divide-line">
        {missing.map(({ card, stateText }) => (
          <li key={card.platformCode} className="flex items-center gap-3 py-2">
            <PlatformMark
              platform={card}
              look={platformLineMarkLookOf(card)}
              stateText={stateText}
              size={PlatformMarkSize.ROW}
            />
            <div className="min-w-0 flex-1">
              <p className="text-sm font-medium">{card.platformName}</p>
              <p className="text-xs text-ink-faint">{stateText}</p>
            </div>
            <WayOut card={card} platformLoginPort={platformLoginPort} />
          </li>
        ))}
      </ul>
    </div>
  );
}

function WayOut({
  card: { loginStanding, platformCode },
  platformLoginPort,
}: Omit<MissingLoginsInputs, 'platformCards'> & { readonly card: PlatformCard }) {
  // The first check takes a minute, in which nothing that sells is withdrawn.
  const isBeingChecked = loginStanding?.standing === PlatformLoginStanding.LOGIN_BEING_CHECKED;
  const isMendedByLogin =
    isBeingChecked ||
    (loginStanding?.standing === PlatformLoginStanding.LOGIN_NEEDED &&
      !isLogoutNeededFirst(loginStanding));
  if (isMendedByLogin && platformLoginPort) {
    return (
      <PlatformLoginButtonWithNotice loginPort={platformLoginPort} platformCode={platformCode} />
    );
  }
  return isBeingChecked ? null : (
    <LinkConfirmingLeaving
      to={platformSettingsSectionPathOf(platformCode)}
      className={cn(buttonSecondaryClass, buttonSizeClass.small)}
    >
      確認する
    </LinkConfirmingLeaving>
  );
}
