import { reloginNoticeTextOf } from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import type { ReloginRequest } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';

/**
 * Tells that the marketplace knows the seller under another account than Selvio does. The settings
 * offer the logout that has to come first.
 */
export function ReloginNotice({
  platformCode,
  reloginRequest,
}: {
  readonly platformCode: string;
  readonly reloginRequest: ReloginRequest | null;
}) {
  return (
    reloginRequest && (
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <p className="text-xs text-warning">{reloginNoticeTextOf(reloginRequest)}</p>
        <LinkConfirmingLeaving to={settingsScreenPathOf(platformCode)} className={buttonLinkClass}>
          設定を開く
        </LinkConfirmingLeaving>
      </div>
    )
  );
}
