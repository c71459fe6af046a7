import type { PlatformLogoutPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import { usePlatformLogout } from '../login/usePlatformLogout.ts';
import { loggedOutPlatformOf, platformLogoutButtonOf } from '../platforms/platformLogout.ts';
import { OtherOperationLine } from './OtherOperationLine.tsx';

export function PlatformLogoutAction({
  logoutPort,
  platformCard,
  selectedPlatformNames,
  description,
}: {
  readonly logoutPort: PlatformLogoutPort | null | undefined;
  readonly platformCard: PlatformCard;
  /** By marketplace code. */
  readonly selectedPlatformNames: ReadonlyMap<string, string>;
  readonly description: string;
}) {
  const { isLoggingOut, logoutNotice, logOut } = usePlatformLogout(
    logoutPort,
    platformCard.platformCode,
    loggedOutPlatformOf(logoutPort, platformCard, selectedPlatformNames),
  );
  const { label, isDisabled } = platformLogoutButtonOf(isLoggingOut);
  return (
    <OtherOperationLine
      label={label}
      description={description}
      isPressing={isDisabled}
      onPress={logOut}
    >
      {logoutNotice?.doneText && (
        <p role="status" className="text-xs text-ink-soft">
          {logoutNotice.doneText}
        </p>
      )}
      {logoutNotice?.failureNotice && <ScreenNoticeLine notice={logoutNotice.failureNotice} />}
    </OtherOperationLine>
  );
}
