import type { ReactNode } from 'react';
import { loginWaitingAttentionTextOf } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { EventColumnInset } from '#screens/kit/eventLines/EventGroupColumn.tsx';
import type { PlatformAccountMark } from '#screens/navigation/platformAccountMark.ts';
import { useSharedScreenTopBar } from '#screens/navigation/screenTopBarSharing.tsx';
import { useAwaitedLogin } from './useAwaitedLogin.ts';

/** The server notifies of a lost login minutes later, and meanwhile sold pieces stay on sale there. */
export function MissingLoginLines({
  toldPlatformCodes = [],
  consequenceText = '',
  otherwise = null,
}: {
  /** Something else on the screen asks for these logins. */
  readonly toldPlatformCodes?: readonly string[];
  readonly consequenceText?: string;
  readonly otherwise?: ReactNode;
}) {
  const marks = useSharedScreenTopBar()?.platformAccountMarks ?? [];
  const missing = marks.filter(
    ({ loginStanding, opensLoginWindow, platform }) =>
      loginStanding === PlatformLoginStanding.LOGIN_NEEDED &&
      opensLoginWindow &&
      !toldPlatformCodes.includes(platform.platformCode),
  );
  if (missing.length === 0) return otherwise;
  return (
    <EventColumnInset className="flex flex-col gap-2 py-2 text-sm leading-6">
      {missing.map((mark) => (
        <MissingLoginLine
          key={mark.platform.platformCode}
          mark={mark}
          consequenceText={consequenceText}
        />
      ))}
    </EventColumnInset>
  );
}

function MissingLoginLine({
  mark,
  consequenceText,
}: {
  readonly mark: PlatformAccountMark;
  readonly consequenceText: string;
}) {
  const login = useAwaitedLogin(mark);
  return (
    <p className="text-warning">
      {loginWaitingAttentionTextOf(mark.platform.platformName, null)}
      {consequenceText && `。${consequenceText}`}{' '}
      {login && (
        <button
          type="button"
          disabled={login.isSending}
          onClick={login.onPress}
          className={buttonLinkClass}
        >
          {login.label}
        </button>
      )}
    </p>
  );
}
