import { useState } from 'react';
import {
  NoticeBandEdge,
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import { NoticeLinesBand } from '#screens/kit/bands/NoticeLinesBand.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { WINDOW_CLOSE_LABEL } from '#screens/kit/windows/windowLooks.ts';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { useFrameNoticeStacking } from '../notices/frameNoticeStack.tsx';
import { FrameNoticePriority } from '../notices/frameNoticeStacking.ts';
import type { useMercariProfileRecreationNotice } from '../notices/jobNotices.ts';
import { MERCARI_PROFILE_RECREATION_TITLE } from '../notices/maintenanceAndJobNotices.ts';
import type { FrameBandsView } from './frameBandsPolicy.ts';

type ProfileRecreation = ReturnType<typeof useMercariProfileRecreationNotice>;

type FrameBandsLineInputs = {
  readonly view: FrameBandsView;
  readonly persistentJobFailureNotice?: CustomerNotice | null;
  readonly profileRecreation?: ProfileRecreation;
};

const NO_PROFILE_RECREATION: ProfileRecreation = { notice: null, closeNotice: () => {} };

/** What the seller should know of the work in the background. */
export function FrameBandsLine({
  view: { notices, operatingDeviceStoppedBand },
  persistentJobFailureNotice = null,
  profileRecreation = NO_PROFILE_RECREATION,
}: FrameBandsLineInputs) {
  const hasNoticeLines = notices.length > 0 || persistentJobFailureNotice !== null;
  if (!operatingDeviceStoppedBand && !profileRecreation.notice && !hasNoticeLines) return null;
  return (
    <fieldset aria-label="お知らせの帯" className="min-w-0 shrink-0">
      {operatingDeviceStoppedBand && <StoppedMainPcBand {...operatingDeviceStoppedBand} />}
      {profileRecreation.notice && (
        <ProfileRecreationBand
          notice={profileRecreation.notice}
          onClose={profileRecreation.closeNotice}
        />
      )}
      {hasNoticeLines && (
        <div className="flex flex-col gap-1 border-b border-line bg-white px-4 py-2">
          {notices.map((notice) => (
            <ScreenNoticeLine key={`${notice.errorNumber} ${notice.text}`} notice={notice} />
          ))}
          {persistentJobFailureNotice && (
            <ScreenNoticeLine notice={persistentJobFailureNotice} tone="warning" />
          )}
        </div>
      )}
    </fieldset>
  );
}

function StoppedMainPcBand({
  text,
  consequenceText,
  hintText,
}: NonNullable<FrameBandsView['operatingDeviceStoppedBand']>) {
  const [isDetailOpen, setIsDetailOpen] = useState(false);
  const openDetail = () => setIsDetailOpen(true);
  const tone = NoticeBandTone.ATTENTION;
  const isStacked = useFrameNoticeStacking(
    {
      priority: FrameNoticePriority.MAIN_PC_STOPPED,
      tone,
      text,
      alwaysShownSupplement: consequenceText,
    },
    openDetail,
  );
  return (
    <>
      {!isStacked && (
        <NoticeBand
          tone={tone}
          text={text}
          supplement={consequenceText}
          isSupplementForWidePlacementOnly={false}
          edge={NoticeBandEdge.FRAME_STRIP}
          pressing={{
            kind: NoticeBandPressingKind.OPENS_DETAIL,
            label: '詳しく',
            onOpen: openDetail,
          }}
        />
      )}
      <OperationWindow
        isOpen={isDetailOpen}
        onClose={() => setIsDetailOpen(false)}
        title="メイン PC が止まっているとき"
      >
        <div className="flex flex-col gap-2 text-sm leading-6">
          <p className="font-medium">{consequenceText}</p>
          <p>{hintText}</p>
        </div>
      </OperationWindow>
    </>
  );
}

function ProfileRecreationBand({
  notice,
  onClose,
}: {
  readonly notice: CustomerNotice;
  readonly onClose: () => void;
}) {
  const followUps = [
    {
      kind: NoticeFollowUpKind.SCREEN_LINK,
      label: '設定を開く',
      screenPath: settingsScreenPathOf('MERCARI'),
    },
    { kind: NoticeFollowUpKind.OPERATION, label: WINDOW_CLOSE_LABEL, onPress: onClose },
  ] as const;
  return (
    <NoticeLinesBand
      bandLabel="メルカリのログイン情報の作り直し"
      tone={NoticeBandTone.ATTENTION}
      edge={NoticeBandEdge.FRAME_STRIP}
      isOneLineOnWideWindow
      summaryText={MERCARI_PROFILE_RECREATION_TITLE}
      detailLabel="詳しく"
      lines={[
        {
          lineIdentity: 'mercari-profile-recreation',
          content: <ScreenNoticeLine notice={notice} tone="warning" followUps={followUps} />,
        },
      ]}
    />
  );
}
