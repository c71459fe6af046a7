import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { type BadgeTone, StatusBadge, StatusBadgeIcon, StatusBadgeList } from './StatusBadge.tsx';

const LABEL_OF_TONE: Readonly<Record<BadgeTone, string>> = {
  neutral: '下書き',
  success: '出品中',
  warning: '確認待ち',
  danger: '出品に失敗',
  info: '取り込み済み',
  strong: '売却済み',
};

export const samples = declareScreenSamples('status-badges', '状態の札', [
  sampleScene(StandardSampleScene.EMPTY, '札なし', () => <StatusBadgeList badges={[]} />),
  sampleScene(StandardSampleScene.TYPICAL, '色と印', () => (
    <div className="flex flex-col gap-3">
      <StatusBadgeList
        badges={Object.entries(LABEL_OF_TONE).map(([tone, label]) => ({
          label,
          tone: tone as BadgeTone, // the keys are the tones
        }))}
      />
      <StatusBadgeList
        badges={[
          { label: '出品しています', tone: 'neutral', icon: StatusBadgeIcon.CLOCK },
          { label: '発送済み', tone: 'success', icon: StatusBadgeIcon.CHECK },
        ]}
      />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '狭いところの長い札', () => (
    <div className="w-40">
      <StatusBadge
        label="ほかのフリマで売れたため取り下げています"
        tone="warning"
        icon={StatusBadgeIcon.CLOCK}
      />
    </div>
  )),
]);
