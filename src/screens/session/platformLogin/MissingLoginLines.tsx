import type { ReactNode } from 'react';
import { loginWaitingAttentionTextOf } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { EventColumnInset } from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { useSharedScreenTopBar } from '#screens/navigation/screenTopBarSharing.tsx';

/** The server notifies of a lost login minutes later, and meanwhile sold pieces stay on sale there. */
export function MissingLoginLines({ otherwise = null }: { readonly otherwise?: ReactNode }) {
  const marks = useSharedScreenTopBar()?.platformAccountMarks ?? [];
  const loggedOut = marks.filter(
    (one) => one.loginStanding === PlatformLoginStanding.LOGIN_NEEDED && one.opensLoginWindow,
  );
  if (loggedOut.length === 0) return otherwise;
  return (
    <EventColumnInset className="flex flex-col gap-2 py-2 text-sm leading-6">
      {loggedOut.map(({ destination, platform: { platformCode, platformName } }) => (
        <p key={platformCode} className="text-warning">
          {loginWaitingAttentionTextOf(platformName, null)}{' '}
          <LinkConfirmingLeaving to={destination} className={buttonLinkClass}>
            設定を開く
          </LinkConfirmingLeaving>
        </p>
      ))}
    </EventColumnInset>
  );
}
