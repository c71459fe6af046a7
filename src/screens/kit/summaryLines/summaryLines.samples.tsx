import {
  CreditCardIcon,
  type LucideIcon,
  MapPinIcon,
  MessageCircleIcon,
  StoreIcon,
  TruckIcon,
} from 'lucide-react';
import { useState } from 'react';
import {
  SummaryListFrame,
  SummaryOpeningKind,
  SummaryPlacement,
  SummaryTone,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SampleListGround } from './SampleListGround.tsx';
import { SummaryLine } from './SummaryLine.tsx';
import { SummaryLineList } from './SummaryLineList.tsx';

const PRESS = { kind: SummaryOpeningKind.PRESS, onPress: () => {} } as const;
const SCREEN = { kind: SummaryOpeningKind.SCREEN, screenPath: '/screens/settings' } as const;
const OUTSIDE = { kind: SummaryOpeningKind.OUTSIDE, onPress: () => {} } as const;

export const samples = declareScreenSamples('summary-lines', '要約の行', [
  sampleScene(StandardSampleScene.EMPTY, '値のない行', () => (
    <SummaryLineList listLabel="そのほか">
      <SummaryLine label="お知らせ" opening={SCREEN} />
      <SummaryLine label="使い方を見る" opening={OUTSIDE} />
    </SummaryLineList>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '3 つの枠', () => (
    <div className="flex flex-col gap-6">
      {Object.values(SummaryListFrame).map((frame) => (
        <SampleListGround key={frame} frame={frame}>
          <Settings frame={frame} />
        </SampleListGround>
      ))}
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い値と置き方', () => (
    <div className="flex flex-col gap-6">
      {Object.values(SummaryListFrame).map((frame) => (
        <SampleListGround key={frame} frame={frame}>
          <SummaryLineList listLabel={`置き方 ${frame}`} frame={frame}>
            {Object.values(SummaryPlacement).map((placement) => (
              <SummaryLine
                key={placement}
                label="発送元の地域と、発送までの日数"
                summary="未定のときは、商品ごとに「4〜7 日で発送」を使います"
                summaryPlacement={placement}
                opening={PRESS}
              />
            ))}
          </SummaryLineList>
        </SampleListGround>
      ))}
    </div>
  )),
]);

function Settings({ frame }: { readonly frame: SummaryListFrame }) {
  const [isOpen, setIsOpen] = useState(frame === SummaryListFrame.FLUSH && innerWidth >= 768);
  const [message, setMessage] = useState('ご購入ありがとうございます。');
  return (
    <SummaryLineList listLabel={`設定 ${frame}`} frame={frame}>
      <SummaryLine
        leading={<Leading icon={StoreIcon} />}
        label="フリマの連携"
        summary="4 つのフリマ"
        opening={SCREEN}
        isCurrent
      />
      <SummaryLine
        leading={<Leading icon={MapPinIcon} />}
        label="発送元の地域"
        description="新しい商品に使います。"
        summary="東京都"
        opening={PRESS}
      />
      <SummaryLine
        leading={<Leading icon={TruckIcon} />}
        label="配送方法"
        summary="未設定"
        summaryTone={SummaryTone.ATTENTION}
        opening={PRESS}
      />
      <SummaryLine
        leading={<Leading icon={MessageCircleIcon} />}
        label="購入のお礼"
        summary="自動で送る"
        opening={{
          kind: SummaryOpeningKind.IN_PLACE,
          isOpen,
          onOpenChange: setIsOpen,
          sheetTitle: '購入のお礼',
        }}
      >
        <TextField label="送る文面" value={message} onChange={setMessage} />
      </SummaryLine>
      <SummaryLine
        leading={<Leading icon={CreditCardIcon} />}
        label="お支払い"
        summary="カードの期限が切れています"
        summaryTone={SummaryTone.DANGER}
        opening={OUTSIDE}
      />
    </SummaryLineList>
  );
}

function Leading({ icon: Icon }: { readonly icon: LucideIcon }) {
  return <Icon aria-hidden="true" className="size-5 text-ink-faint" />;
}
