import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { AttentionDestinationKind } from '#screens/catalogue/product/attentionGuides.ts';
import {
  type AttentionLine,
  attentionLineForLoginAbility,
} from '#screens/catalogue/product/attentionLines.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import {
  type ProductScreenFocus,
  ProductScreenFocusKind,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { NOTIFICATION_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { platformLoginButtonOf } from '#screens/session/platformLogin/platformLogin.ts';
import { useLoginWindowOpening } from '#screens/session/platformLogin/useLoginWindowOpening.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';

export const ATTENTION_ACTION_CLASS = cn(buttonSecondaryClass, buttonSizeClass.small);

/** Leads to where the seller can act on an attention. */
export function AttentionLineAction({
  line,
  onScrollToFocus,
}: {
  readonly line: AttentionLine;
  readonly onScrollToFocus?: (focus: ProductScreenFocus) => void;
}) {
  const { platformLoginPort: loginPort } = useScreenHost();
  const { destination, actionLabel } = attentionLineForLoginAbility(line, loginPort !== undefined);
  switch (destination.kind) {
    case AttentionDestinationKind.NONE:
      return null;
    case AttentionDestinationKind.LOGIN_WINDOW:
      return (
        loginPort && <LoginButton loginPort={loginPort} platformCode={destination.platformCode} />
      );
    case AttentionDestinationKind.SETTINGS_SCREEN:
    case AttentionDestinationKind.NOTIFICATION_SCREEN:
      return (
        <LinkConfirmingLeaving
          to={
            destination.kind === AttentionDestinationKind.SETTINGS_SCREEN
              ? settingsScreenPathOf(destination.platformCode)
              : NOTIFICATION_SCREEN_PATH_IN_FRAME
          }
          className={ATTENTION_ACTION_CLASS}
        >
          {actionLabel}
        </LinkConfirmingLeaving>
      );
    case AttentionDestinationKind.PLATFORM_SECTION:
    case AttentionDestinationKind.MISMATCH_SECTION: {
      const { platformCode } = destination;
      const kind =
        destination.kind === AttentionDestinationKind.PLATFORM_SECTION
          ? ProductScreenFocusKind.PLATFORM_SECTION
          : ProductScreenFocusKind.MISMATCH_SECTION;
      return (
        onScrollToFocus && (
          <button
            type="button"
            onClick={() => onScrollToFocus({ kind, platformCode })}
            className={ATTENTION_ACTION_CLASS}
          >
            {actionLabel}
          </button>
        )
      );
    }
  }
}

function LoginButton({
  loginPort,
  platformCode,
}: {
  readonly loginPort: PlatformLoginPort;
  readonly platformCode: string;
}) {
  const { isOpening, notice, openLogin } = useLoginWindowOpening(loginPort, platformCode);
  const { label, isDisabled } = platformLoginButtonOf(isOpening);
  return (
    <div className="flex flex-col items-start gap-1">
      <button
        type="button"
        disabled={isDisabled}
        onClick={(event) => {
          // A press would close the sheet of a narrow band, and with it the place of the notice.
          event.stopPropagation();
          void openLogin();
        }}
        className={ATTENTION_ACTION_CLASS}
      >
        {label}
      </button>
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
