import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import { PLATFORMS_SETTINGS_PAGE_PATH_IN_FRAME } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';

export function PlatformSelectionGuideBand() {
  return (
    <NoticeBand
      tone={NoticeBandTone.ATTENTION}
      text="出品するフリマが選ばれていません。"
      pressing={{
        kind: NoticeBandPressingKind.FOLLOW_UPS,
        followUps: [
          {
            kind: NoticeFollowUpKind.SCREEN_LINK,
            label: '設定でフリマを選ぶ',
            screenPath: PLATFORMS_SETTINGS_PAGE_PATH_IN_FRAME,
          },
        ],
      }}
    />
  );
}
