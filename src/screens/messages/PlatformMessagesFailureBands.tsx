import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { NoticeBandWithLogin } from '#screens/session/platformLogin/NoticeBandWithLogin.tsx';
import {
  INBOX_FAILURE_SETTINGS_LABEL,
  type InboxFailureNotice,
} from './lines/inboxFailureNotices.ts';

/** Tells which inboxes could not be read, and offers what helps. */
export function PlatformMessagesFailureBands({
  failureNotices,
  loginPort,
}: {
  readonly failureNotices: readonly InboxFailureNotice[];
  readonly loginPort: PlatformLoginPort | undefined;
}) {
  const openScreen = useConfirmedScreenOpening();
  return failureNotices.map((notice, position) => (
    <NoticeBandWithLogin
      // biome-ignore lint/suspicious/noArrayIndexKey: an account may fail with its first page and with the next
      key={position}
      tone={notice.awaitedLogin?.isBeingChecked ? NoticeBandTone.PLAIN : NoticeBandTone.ATTENTION}
      text={notice.text}
      supplement={notice.supplement}
      isSupplementForWidePlacementOnly={false}
      errorNumber={notice.errorNumber}
      loginPort={loginPort}
      loginPlatformCode={notice.loginPlatformCode}
      pressingWithoutLogin={{
        kind: NoticeBandPressingKind.OPENS_DETAIL,
        label: INBOX_FAILURE_SETTINGS_LABEL,
        onOpen: () => void openScreen(notice.settingsScreenPath),
      }}
    />
  ));
}
