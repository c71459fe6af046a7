import {
  ReloginActionKind,
  reloginActionOf,
} from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { listingPlatformCodeOf } from '../facts/listingPlatformCode.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';

/** Opens the login of a marketplace, or the settings where that wouldn't help. */
export function PlatformLoginAction({
  ports: { platformLoginWindowOpener: opener },
  platformCode,
  isLogoutNeededFirst,
}: {
  readonly ports: Pick<ListingScreenPorts, 'platformLoginWindowOpener'>;
  readonly platformCode: string;
  readonly isLogoutNeededFirst: boolean;
}) {
  const knownCode = listingPlatformCodeOf(platformCode);
  const actionKind = reloginActionOf({
    canOpenLoginWindow: knownCode !== null && opener?.canOpenLoginWindow(knownCode) === true,
    isLogoutNeededFirst,
  });
  return actionKind === ReloginActionKind.OPEN_LOGIN_WINDOW ? (
    <button
      type="button"
      onClick={() => opener?.openLoginWindow(platformCode)}
      className={buttonLinkClass}
    >
      ログインする
    </button>
  ) : (
    <LinkConfirmingLeaving to={settingsScreenPathOf(platformCode)} className={buttonLinkClass}>
      設定を開く
    </LinkConfirmingLeaving>
  );
}
