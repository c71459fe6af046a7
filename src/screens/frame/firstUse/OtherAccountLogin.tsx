import type { PlatformLogoutPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { usePlatformLogout } from '#screens/settings/login/usePlatformLogout.ts';
import { platformLogoutButtonOf } from '#screens/settings/platforms/platformLogout.ts';

type OtherAccountLoginInputs = {
  readonly logoutPort: PlatformLogoutPort;
  readonly platformCode: string;
  readonly platformName: string;
  /** By marketplace code. */
  readonly selectedPlatformNames: ReadonlyMap<string, string>;
};

/** Asks for a logout first: while an account is logged in, a login window would close at once. */
export function OtherAccountLogin({
  logoutPort,
  platformCode,
  platformName,
  selectedPlatformNames,
}: OtherAccountLoginInputs) {
  const { isLoggingOut, logoutNotice, logOut } = usePlatformLogout(logoutPort, platformCode, {
    platformName,
    platformNamesLoggedOutTogether: logoutPort
      .platformCodesLoggedOutTogether(platformCode)
      .flatMap((code) => selectedPlatformNames.get(code) ?? []),
    hasAccountInUse: false,
    isLoggedIn: true,
  });
  const { label, isDisabled } = platformLogoutButtonOf(isLoggingOut);
  return (
    <div className="flex flex-col gap-2">
      <p className="text-xs leading-5 text-ink-soft">
        別のアカウントを使うときは、フリマからログアウトしてから、再ログインしてください。
      </p>
      <button
        type="button"
        disabled={isDisabled}
        onClick={logOut}
        className={cn(buttonSecondaryClass, buttonSizeClass.small, 'self-start')}
      >
        {label}
      </button>
      {logoutNotice?.failureNotice && <ScreenNoticeLine notice={logoutNotice.failureNotice} />}
    </div>
  );
}
