import { NoticeBandPressingKind } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  type NoticeFollowUp,
  NoticeFollowUpKind,
} from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import {
  NoticeBand,
  type NoticeBandInputs,
  type NoticeBandPressing,
} from '#screens/kit/bands/NoticeBand.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { platformLoginButtonOf } from './platformLogin.ts';
import { useLoginWindowOpening } from './useLoginWindowOpening.ts';

type NoticeBandWithLoginInputs = Omit<NoticeBandInputs, 'pressing'> & {
  readonly loginPort: PlatformLoginPort | null | undefined;
  /** Null where a login would not help. */
  readonly loginPlatformCode: string | null;
  readonly followUpsAfterLogin?: readonly NoticeFollowUp[];
  /** Where no login can be offered. */
  readonly pressingWithoutLogin?: NoticeBandPressing;
};

/** A band about something that could not be read, with the login that brings it back. */
export function NoticeBandWithLogin({
  loginPort,
  loginPlatformCode,
  followUpsAfterLogin = [],
  pressingWithoutLogin,
  ...band
}: NoticeBandWithLoginInputs) {
  const { isOpening, notice, openLogin } = useLoginWindowOpening(
    loginPort,
    loginPlatformCode ?? '',
  );
  const { label, isDisabled } = platformLoginButtonOf(isOpening);
  const login = {
    kind: NoticeFollowUpKind.OPERATION,
    label,
    isInProgress: isDisabled,
    onPress: openLogin,
  } as const;
  return (
    <div className="flex flex-col gap-1">
      <NoticeBand
        {...band}
        pressing={
          loginPort && loginPlatformCode !== null
            ? {
                kind: NoticeBandPressingKind.FOLLOW_UPS,
                followUps: [login, ...followUpsAfterLogin],
              }
            : pressingWithoutLogin
        }
      />
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
