import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { type FrameCounts, NO_FRAME_COUNTS } from '#screens/navigation/frameCounts.ts';
import { FRAMED_SCREENS } from '../framedScreens/framedScreens.tsx';
import { PhoneScreenTabs } from './PhoneScreenTabs.tsx';

const countsWith = (unresolvedNotificationCount: number | null): FrameCounts => ({
  ...NO_FRAME_COUNTS,
  unresolvedNotificationCount,
});

export const samples = declareScreenSamples('phone-screen-tabs', 'スマホの幅の画面のタブ', [
  sampleScene(StandardSampleScene.EMPTY, '数を読む前', () => tabs(NO_FRAME_COUNTS)),
  sampleScene(StandardSampleScene.TYPICAL, '未解消の通知あり', () => tabs(countsWith(3))),
  sampleScene('news', '新着だけ', () => tabs({ ...countsWith(0), hasNews: true })),
  sampleScene(StandardSampleScene.EDGE, '通知が 100 件以上', () => tabs(countsWith(240))),
]);

function tabs(frameCounts: FrameCounts) {
  return (
    <PhoneScreenTabs
      framedScreens={FRAMED_SCREENS}
      frameCounts={frameCounts}
      renderSubLines={() => null}
    />
  );
}
