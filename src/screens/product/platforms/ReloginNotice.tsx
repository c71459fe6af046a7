import {
  ReloginActionKind,
  reloginActionOf,
  reloginNoticeTextOf,
} from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import type { ReloginRequest } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';

type ReloginActionInputs = {
  readonly platformCode: string;
  /** The seller sells on this marketplace. */
  readonly isSelectedPlatform: boolean;
  readonly platformLoginWindowOpener: ListingScreenPorts['platformLoginWindowOpener'];
};

/** Tells that the marketplace knows the seller under another account than Selvio does. */
export function ReloginNotice({
  reloginRequest,
  ...action
}: ReloginActionInputs & { readonly reloginRequest: ReloginRequest | null }) {
  return (
    reloginRequest && (
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <p className="text-xs text-warning">{reloginNoticeTextOf(reloginRequest)}</p>
        <ReloginAction {...action} />
      </div>
    )
  );
}

export function ReloginAction({
  platformCode,
  isSelectedPlatform,
  platformLoginWindowOpener: opener,
}: ReloginActionInputs) {
  const action = reloginActionOf({
    isWritingRefused: false,
    canOpenLoginWindow: opener?.canOpenLoginWindow(platformCode) ?? false,
    isSelectedPlatform,
  });
  switch (action?.kind) {
    case ReloginActionKind.OPEN_LOGIN_WINDOW:
      return (
        <button
          type="button"
          onClick={() => opener?.openLoginWindow(platformCode)}
          className={buttonLinkClass}
        >
          {action.label}
        </button>
      );
    case ReloginActionKind.OPEN_SETTINGS_SCREEN:
      return (
        <LinkConfirmingLeaving to={settingsScreenPathOf(platformCode)} className={buttonLinkClass}>
          {action.label}
        </LinkConfirmingLeaving>
      );
    case undefined:
      return null;
  }
}
