import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { NoticeBand, type NoticeBandPressing } from '#screens/kit/bands/NoticeBand.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { platformLoginButtonOf } from '#screens/session/platformLogin/platformLogin.ts';
import { useLoginWindowOpening } from '#screens/session/platformLogin/useLoginWindowOpening.ts';
import {
  INBOX_FAILURE_SETTINGS_LABEL,
  type InboxFailureNotice,
} from './lines/inboxFailureNotices.ts';

type BandInputs = { readonly loginPort: PlatformLoginPort | undefined };

/** Tells of each inbox that could not be read, and offers what helps. */
export function PlatformMessagesFailureBands({
  failureNotices,
  loginPort,
}: BandInputs & { readonly failureNotices: readonly InboxFailureNotice[] }) {
  return failureNotices.map((notice, position) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: an account may fail with its first page and with the next
    <FailureBand key={position} notice={notice} loginPort={loginPort} />
  ));
}

function FailureBand({
  notice: {
    checkedPlatformName,
    errorNumber,
    loginPlatformCode,
    settingsScreenPath,
    supplement,
    text,
  },
  loginPort,
}: BandInputs & { readonly notice: InboxFailureNotice }) {
  const openScreen = useConfirmedScreenOpening();
  const opening = useLoginWindowOpening(loginPort, loginPlatformCode ?? '');
  const { label, isDisabled } = platformLoginButtonOf(opening.isOpening);
  const pressing: NoticeBandPressing =
    loginPlatformCode !== null && loginPort
      ? {
          kind: NoticeBandPressingKind.FOLLOW_UPS,
          followUps: [
            {
              kind: NoticeFollowUpKind.OPERATION,
              label,
              isInProgress: isDisabled,
              onPress: opening.openLogin,
            },
          ],
        }
      : {
          kind: NoticeBandPressingKind.OPENS_DETAIL,
          label: INBOX_FAILURE_SETTINGS_LABEL,
          onOpen: () => void openScreen(settingsScreenPath),
        };
  return (
    <div className="flex flex-col gap-1">
      <NoticeBand
        tone={checkedPlatformName === null ? NoticeBandTone.ATTENTION : NoticeBandTone.PLAIN}
        text={text}
        supplement={supplement}
        isSupplementForWidePlacementOnly={false}
        errorNumber={errorNumber}
        pressing={pressing}
      />
      {opening.notice && <ScreenNoticeLine notice={opening.notice} />}
    </div>
  );
}
