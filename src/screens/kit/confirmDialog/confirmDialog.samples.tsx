import { useState } from 'react';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ConfirmDialogView } from './ConfirmDialogHost.tsx';
import type { ConfirmWindowOptions } from './confirmDialog.ts';

export const samples = declareScreenSamples('confirm-dialog', '確かめの窓', [
  sampleScene(StandardSampleScene.EMPTY, '題だけ', () => (
    <Question options={{ title: 'この画面を離れますか？' }} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '終わる出品', () => (
    <Question
      options={{
        title: 'この変更で売れなくなる出品があります',
        sections: [
          { heading: '出品を終えます', lines: ['メルカリ（2 件）', 'Yahoo!オークション'] },
          { heading: '売り切れにします（ページは残ります）', lines: ['ラクマ'] },
        ],
        confirmLabel: '変更する',
        tone: 'danger',
      }}
    />
  )),
  sampleScene(StandardSampleScene.EDGE, '長い説明とエラー番号', () => (
    <Question
      options={{
        title: '選んだ 128 件の商品のうち、取引中の 3 件を除く 125 件をゴミ箱へ移しますか？',
        description:
          'ゴミ箱へ移した商品は、出品しているすべてのフリマで取り下げます。\n30 日のあいだは元に戻せますが、取り下げた出品は戻りません。',
        sections: [
          {
            heading: '移せない商品',
            lines: [
              'ウール混 チェスターコート ネイビー M サイズ 秋冬もの 一度だけ着用',
              'コーデュロイ ワイドパンツ ベージュ',
            ],
            errorNumber: 'E-PRODUCT-115',
          },
        ],
        confirmLabel: '125 件をゴミ箱へ移す',
        cancelLabel: '一覧に戻って選び直す',
        tone: 'danger',
      }}
    />
  )),
]);

function Question({ options }: { readonly options: ConfirmWindowOptions }) {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <>
      <button
        type="button"
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
        onClick={() => setIsOpen(true)}
      >
        たずねる
      </button>
      <ConfirmDialogView options={options} isOpen={isOpen} onSettle={() => setIsOpen(false)} />
    </>
  );
}
