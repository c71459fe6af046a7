import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  FrameNoticeStackProvider,
  FrameStackedNoticeLine,
  useFrameNoticeStacking,
} from './frameNoticeStack.tsx';
import { FrameNoticePriority } from './frameNoticeStacking.ts';
import { PlatformChangeBandView } from './PlatformChangeBand.tsx';
import { platformChangeBandLinesOf } from './platformChangeBandPolicy.ts';
import { ServerMaintenanceNotice } from './ServerMaintenanceNotice.tsx';

const RAKUMA = { platformCode: 'RAKUMA', platformName: 'ラクマ' };
const YAHOO_AUCTION = { platformCode: 'YAHOO_AUCTION', platformName: 'Yahoo!オークション' };

export const samples = declareScreenSamples('frame-notices', '枠のお知らせ', [
  sampleScene(StandardSampleScene.EMPTY, 'メンテナンス中', () => (
    <ServerMaintenanceNotice onReread={() => {}} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, 'フリマ側の変更', () => (
    <PlatformChangeBandView
      lines={platformChangeBandLinesOf({ platformChangeSuspicions: [RAKUMA] })}
    />
  )),
  sampleScene(StandardSampleScene.EDGE, '狭い枠では 1 行にまとまる', () => (
    <FrameNoticeStackProvider>
      <FrameStackedNoticeLine />
      <PlatformChangeBandView
        lines={platformChangeBandLinesOf({
          platformChangeSuspicions: [RAKUMA],
          closedPlatforms: [YAHOO_AUCTION],
        })}
      />
      <StoppedMainPc />
    </FrameNoticeStackProvider>
  )),
]);

function StoppedMainPc() {
  useFrameNoticeStacking(
    {
      priority: FrameNoticePriority.MAIN_PC_STOPPED,
      tone: NoticeBandTone.ATTENTION,
      text: 'メイン PC（Windows（3f9a））が止まっています',
      alwaysShownSupplement: 'この間に売れても、ほかのフリマは取り下げられません。',
    },
    () => {},
  );
  return null;
}
