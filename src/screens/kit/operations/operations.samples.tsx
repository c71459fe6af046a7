import { PencilIcon, PinIcon, Trash2Icon } from 'lucide-react';
import { useState } from 'react';
import {
  BandOperationMark,
  BandOperationTone,
} from '#screens/catalogue/bands/operationBandPolicy.ts';
import {
  buttonPrimaryClass,
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ActionButton } from './ActionButton.tsx';
import { AiGeneratingCover } from './AiGeneratingCover.tsx';
import { IconOnlyButton } from './IconOnlyButton.tsx';
import { MoreOperationsMenu } from './MoreOperationsMenu.tsx';
import { type BandOperation, OperationBand } from './OperationBand.tsx';
import { RereadButton, RereadButtonForm, RereadButtonWithMark } from './RereadButton.tsx';
import { SavedMark, useSavedMark } from './SavedMark.tsx';

export const samples = declareScreenSamples('operations', '操作のボタン', [
  sampleScene(StandardSampleScene.EMPTY, '操作なし・商品を選ぶ前', () => (
    <div className="flex flex-col gap-6">
      <Band operations={[]} />
      <Band
        operations={BULK_OPERATIONS.map((operation) => ({
          ...operation,
          unavailableReason: '商品を選んでから押してください',
        }))}
      />
    </div>
  )),
  sampleScene(StandardSampleScene.TYPICAL, 'いつもの操作', () => (
    <div className="flex flex-col gap-6">
      <Band operations={BULK_OPERATIONS} />
      <Buttons />
      <Saving />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '狭い帯・押せない・生成中', () => (
    <div className="flex flex-col gap-6">
      <div className="md:max-w-60">
        <Band operations={BULK_OPERATIONS} />
      </div>
      <Blocked />
      <AiGeneratingCover isGenerating>
        <Textarea
          aria-label="商品の説明"
          className="block"
          defaultValue={'ウール混のチェスターコートです。\n昨年の冬に 3 回ほど着用しました。'}
        />
      </AiGeneratingCover>
    </div>
  )),
]);

const operation = (
  operationName: string,
  label: string,
  mark?: BandOperationMark,
  tone?: BandOperationTone,
): BandOperation => ({ operationName, label, mark, tone, onPress: () => {} });

const BULK_OPERATIONS: readonly BandOperation[] = [
  operation('START_LISTING', '出品', BandOperationMark.LISTING),
  operation('WITHDRAW', '出品の取り下げ', BandOperationMark.WITHDRAWAL),
  operation('SET_PRICE', '価格変更', BandOperationMark.PRICE),
  operation('SET_STOCK', '在庫変更', BandOperationMark.STOCK),
  operation('RELIST', '再出品', BandOperationMark.RELISTING),
  operation('SEND_COMMENT', 'コメント送信', BandOperationMark.COMMENT),
  operation('RESCHEDULE', '予約時刻変更', BandOperationMark.SCHEDULE),
  operation('COPY_LISTING', '複製', BandOperationMark.COPY),
  operation('SET_CATEGORY', 'おすすめカテゴリ'),
  operation('TRASH', 'ゴミ箱', BandOperationMark.DELETION, BandOperationTone.DANGER),
];

function Band({ operations }: { readonly operations: readonly BandOperation[] }) {
  return (
    <div className="flex items-center gap-3">
      <OperationBand
        operations={operations}
        bandLabel="選んだ商品の操作"
        otherOperationsLabel="その他"
        otherOperationsTitle="その他の操作"
        otherOperationsEnding={{
          label: '一括の履歴を見る',
          destinationPath: '/screens/bulk-history',
          mark: BandOperationMark.HISTORY,
        }}
      />
    </div>
  );
}

const takeASecond = () => new Promise((resolve) => setTimeout(resolve, 1000));

function Buttons() {
  return (
    <div className={cn(surfaceClass, '@container flex flex-wrap items-center gap-2 p-4')}>
      <RereadButton onReread={takeASecond} />
      <RereadButton onReread={takeASecond} form={RereadButtonForm.MARK_ONLY} />
      <RereadButton onReread={takeASecond} form={RereadButtonForm.MARK_ONLY} isRereadDone />
      <RereadButtonWithMark onReread={takeASecond} />
      <div className="ml-auto flex items-center gap-4">
        <IconOnlyButton label="名前を変える" icon={PencilIcon} onClick={() => {}} />
        <IconOnlyButton label="ピン留めする" icon={PinIcon} onClick={() => {}} disabled />
        <MoreOperationsMenu
          title="メルカリの出品の操作"
          heading={
            <p className="text-xs text-ink-faint">
              紐付いている出品 <b>m12345678901</b>
            </p>
          }
          operations={[
            {
              label: '別の商品に紐付け直す',
              hint: 'この出品の紐付け先を、別の商品に変更します',
              onSelect: () => {},
            },
            { label: '出品を取り下げる', onSelect: () => {}, isDestructive: true },
          ]}
        />
      </div>
    </div>
  );
}

function Saving() {
  const { isSavedMarkShown, showSavedMark } = useSavedMark();
  return (
    <div className="flex items-center gap-3">
      <ActionButton
        onClick={showSavedMark}
        className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
      >
        保存する
      </ActionButton>
      <SavedMark isShown={isSavedMarkShown} text="保存しました" />
      <SavedMark isShown text="価格を保存しました" />
    </div>
  );
}

function Blocked() {
  const [isBusy, setIsBusy] = useState(true);
  return (
    <div className="flex flex-wrap items-center gap-2">
      <ActionButton
        blockedReason="メイン PC でだけ押せます。"
        onClick={() => {}}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      >
        <Trash2Icon aria-hidden="true" />
        取り下げる
      </ActionButton>
      <ActionButton
        busy={isBusy}
        onClick={() => setIsBusy(true)}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      >
        送っています…
      </ActionButton>
      <RereadButton
        onReread={takeASecond}
        form={RereadButtonForm.WORD_AND_MARK}
        isReading={isBusy}
      />
      <button type="button" onClick={() => setIsBusy(false)} className={buttonQuietClass}>
        答えが来たことにする
      </button>
    </div>
  );
}
