import { type ComponentProps, useState } from 'react';
import {
  NoticeBandEdge,
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { pagePathOf } from '#screens/catalogue/lists/listBesidePagePolicy.ts';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import { NoticeLinesBand } from '#screens/kit/bands/NoticeLinesBand.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import { WINDOW_CLOSE_LABEL, windowPrimaryButtonClass } from '#screens/kit/windows/windowLooks.ts';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import {
  SETTINGS_SCREEN_PATH_IN_FRAME,
  settingsScreenPathOf,
} from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { isMainPcTakeoverConfirmed } from '#screens/session/screenHost/mainPcTakeover.ts';
import { SettingsPage } from '#screens/settings/pages/settingsPages.ts';
import { useFrameNoticeStacking } from '../notices/frameNoticeStack.tsx';
import { FrameNoticePriority } from '../notices/frameNoticeStacking.ts';
import type { useMercariProfileRecreationNotice } from '../notices/jobNotices.ts';
import { MERCARI_PROFILE_RECREATION_TITLE } from '../notices/maintenanceAndJobNotices.ts';
import type { FrameBandsView } from './frameBandsPolicy.ts';
import type { FrameBandsPorts } from './useFrameBands.ts';

type ProfileRecreation = ReturnType<typeof useMercariProfileRecreationNotice>;

type FrameBandsLineInputs = {
  readonly view: FrameBandsView;
  readonly persistentJobFailureNotice?: CustomerNotice | null;
  readonly profileRecreation?: ProfileRecreation;
} & Partial<MainPcTakeover>;

type MainPcTakeover = {
  readonly makeThisMainPc: FrameBandsPorts['makeThisMainPc'];
  readonly onMainPcChanged: () => unknown;
};

const NO_PROFILE_RECREATION: ProfileRecreation = { notice: null, closeNotice: () => {} };

/** What the seller should know of the work in the background. */
export function FrameBandsLine({
  view: { mainRoleLostBand, notices, operatingDeviceStoppedBand, serverNotReachedBand },
  persistentJobFailureNotice = null,
  profileRecreation = NO_PROFILE_RECREATION,
  makeThisMainPc = null,
  onMainPcChanged = () => {},
}: FrameBandsLineInputs) {
  const hasNoticeLines = notices.length > 0 || persistentJobFailureNotice !== null;
  const [isRoleLossClosed, setIsRoleLossClosed] = useState(false);
  if (isRoleLossClosed && !mainRoleLostBand) setIsRoleLossClosed(false);
  const roleLoss = isRoleLossClosed ? null : mainRoleLostBand;
  const hasBand =
    serverNotReachedBand || operatingDeviceStoppedBand || roleLoss || profileRecreation.notice;
  if (!hasBand && !hasNoticeLines) return null;
  return (
    <fieldset aria-label="お知らせの帯" className="min-w-0 shrink-0">
      {serverNotReachedBand && (
        <AttentionBand
          {...serverNotReachedBand}
          priority={FrameNoticePriority.SERVER_NOT_REACHED}
        />
      )}
      {operatingDeviceStoppedBand && (
        <StoppedMainPcBand
          {...operatingDeviceStoppedBand}
          makeThisMainPc={makeThisMainPc}
          onMainPcChanged={onMainPcChanged}
        />
      )}
      {roleLoss && (
        <AttentionBand
          {...roleLoss}
          priority={FrameNoticePriority.MAIN_ROLE_LOST}
          pressing={{
            kind: NoticeBandPressingKind.FOLLOW_UPS,
            followUps: [
              {
                kind: NoticeFollowUpKind.OPERATION,
                label: WINDOW_CLOSE_LABEL,
                onPress: () => setIsRoleLossClosed(true),
              },
            ],
          }}
        />
      )}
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

/** This band has no window of its own, so it says everything itself. */
function AttentionBand({
  priority,
  text,
  consequenceText,
  pressing,
}: Pick<ComponentProps<typeof NoticeBand>, 'pressing'> & {
  readonly priority: FrameNoticePriority;
  readonly text: string;
  readonly consequenceText: string;
}) {
  const tone = NoticeBandTone.ATTENTION;
  const isStacked = useFrameNoticeStacking({
    priority,
    tone,
    text,
    alwaysShownSupplement: consequenceText,
  });
  return isStacked ? null : (
    <NoticeBand
      tone={tone}
      text={text}
      supplement={consequenceText}
      isSupplementForWidePlacementOnly={false}
      edge={NoticeBandEdge.FRAME_STRIP}
      pressing={pressing}
    />
  );
}

function StoppedMainPcBand({
  text,
  consequenceText,
  hintText,
  ...takeover
}: NonNullable<FrameBandsView['operatingDeviceStoppedBand']> & MainPcTakeover) {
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
        <MainPcTakeoverOffer {...takeover} />
      </OperationWindow>
    </>
  );
}

/** For a seller who can't get at the main PC. Leads on to the logins that this PC then needs. */
function MainPcTakeoverOffer({ makeThisMainPc, onMainPcChanged }: MainPcTakeover) {
  const openScreen = useConfirmedScreenOpening();
  const [isSwitching, setIsSwitching] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  if (!makeThisMainPc) return null;
  const takeOver = async () => {
    if (!(await isMainPcTakeoverConfirmed())) return;
    setIsSwitching(true);
    const answer = await makeThisMainPc();
    setIsSwitching(false);
    if (answer.kind === ServerAnswerKind.DONE) void openScreen(MAIN_PC_SETTINGS_PATH);
    else setNotice(noticeOfFailedAnswer(answer));
    // Also after a failure: perhaps only the answer got lost.
    onMainPcChanged();
  };
  return (
    <>
      {notice && <ScreenNoticeLine notice={notice} />}
      <WindowActionRow>
        <button
          type="button"
          disabled={isSwitching}
          onClick={takeOver}
          className={windowPrimaryButtonClass}
        >
          この PC をメイン PC にする
        </button>
      </WindowActionRow>
    </>
  );
}

const MAIN_PC_SETTINGS_PATH = pagePathOf(SETTINGS_SCREEN_PATH_IN_FRAME, SettingsPage.MAIN_PC);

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
