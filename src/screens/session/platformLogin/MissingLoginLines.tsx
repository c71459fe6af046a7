import type { ReactNode } from 'react';
import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { loginWaitingAttentionTextOf } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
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
    <div className="flex flex-col gap-2 in-data-event-column:@max-pane/screen:px-4 in-data-event-column:@max-pane/screen:pt-4">
      {missing.map((mark) => (
        <MissingLoginBand
          key={mark.platform.platformCode}
          mark={mark}
          consequenceText={consequenceText}
        />
      ))}
    </div>
  );
}

function MissingLoginBand({
  mark,
  consequenceText,
}: {
  readonly mark: PlatformAccountMark;
  readonly consequenceText: string;
}) {
  const login = useAwaitedLogin(mark);
  return (
    <NoticeBand
      tone={NoticeBandTone.ATTENTION}
      text={loginWaitingAttentionTextOf(mark.platform.platformName, null)}
      supplement={consequenceText}
      isSupplementForWidePlacementOnly={false}
      {...(login && {
        pressing: {
          kind: NoticeBandPressingKind.FOLLOW_UPS,
          followUps: [
            {
              kind: NoticeFollowUpKind.OPERATION,
              label: login.label,
              isInProgress: login.isSending,
              onPress: login.onPress,
            },
          ],
        },
      })}
    />
  );
}
