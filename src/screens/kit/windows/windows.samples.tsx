import { useState } from 'react';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { MobileLoginQrWindow } from './MobileLoginQrWindow.tsx';
import {
  OperationWindow,
  OperationWindowCloseActions,
  OperationWindowForm,
} from './OperationWindow.tsx';
import { ScreenWindow } from './ScreenWindow.tsx';
import { WindowActionRow } from './WindowActionRow.tsx';
import {
  WindowHeight,
  windowPrimaryButtonClass,
  windowQuietDismissButtonClass,
  windowSecondaryButtonClass,
} from './windowLooks.ts';

export const samples = declareScreenSamples('windows', '窓', [
  sampleScene(StandardSampleScene.EMPTY, '中身の少ない窓', () => <ShortWindow />),
  sampleScene(StandardSampleScene.TYPICAL, '操作の窓', () => <PriceWindow />),
  sampleScene(StandardSampleScene.EDGE, '長い窓と 3 つのボタン', () => <LongWindow />),
  sampleScene('mobile-login-qr', 'スマホで読む QR コード', () => (
    <MobileLoginQrWindow
      words={{
        title: 'スマホで写真を追加',
        description: 'QR コードをスマホで読み取ると、この商品に写真を追加できる画面が開きます。',
        footnote: '追加した写真はこの画面に自動で反映されます。完了したら閉じてください。',
      }}
      issueQr={async () => ({
        kind: ServerAnswerKind.DONE,
        doneBody: {
          mobileLoginUrl: 'https://selvio.example/mobile/?login=sample',
          expiresInSeconds: 300,
        },
      })}
      onClose={() => {}}
    />
  )),
]);

function useOpenWindow() {
  const [isOpen, setIsOpen] = useState(true);
  const opener = (
    <button
      type="button"
      className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      onClick={() => setIsOpen(true)}
    >
      窓を開く
    </button>
  );
  return { isOpen, setIsOpen, opener };
}

function ShortWindow() {
  const { isOpen, setIsOpen, opener } = useOpenWindow();
  return (
    <>
      {opener}
      <OperationWindow
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        title="取り込みが終わりました"
        description="12 件の商品を一覧に加えました。"
      >
        <OperationWindowCloseActions onClose={() => setIsOpen(false)} />
      </OperationWindow>
    </>
  );
}

function PriceWindow() {
  const { isOpen, setIsOpen, opener } = useOpenWindow();
  const [price, setPrice] = useState('4,800');
  return (
    <>
      {opener}
      <OperationWindow
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        title="価格を変える"
        titleAside="3 件"
        description={
          '選んだ商品の価格を、出品しているすべてのフリマで変えます。\n取引中の商品は変わりません。'
        }
      >
        <OperationWindowForm
          onConfirm={() => setIsOpen(false)}
          confirmLabel="価格を変える"
          isConfirmable={price !== ''}
          unconfirmableReason="価格を入れてください。"
          onCancel={() => setIsOpen(false)}
        >
          <TextField
            label="新しい価格（円）"
            value={price}
            onChange={setPrice}
            inputMode="numeric"
          />
        </OperationWindowForm>
      </OperationWindow>
    </>
  );
}

function LongWindow() {
  const { isOpen, setIsOpen, opener } = useOpenWindow();
  return (
    <>
      {opener}
      <ScreenWindow
        isOpen={isOpen}
        onOpenChange={setIsOpen}
        title="この商品と同じ品かもしれない出品が、ほかのフリマに 24 件見つかりました"
        titleAside="1 / 3"
        showsCloseMark
        windowHeight={WindowHeight.FIXED_TALL}
        centerWindowClassName="max-w-2xl"
      >
        <ol className="divide-y divide-line">
          {Array.from({ length: 24 }, (_, place) => `出品 ${place + 1}`).map((name) => (
            <li key={name} className="flex justify-between py-3">
              {name}
              <span className="tabular-nums">¥4,800</span>
            </li>
          ))}
        </ol>
        <WindowActionRow aside="まとめると、在庫は 1 つとして数えます。">
          <button type="button" className={windowQuietDismissButtonClass}>
            あとで決める
          </button>
          <button type="button" className={windowSecondaryButtonClass}>
            別の商品として取り込む
          </button>
          <button type="button" className={windowPrimaryButtonClass}>
            1 つの商品にまとめる
          </button>
        </WindowActionRow>
      </ScreenWindow>
    </>
  );
}
