import {
  DecidingBandArrangement,
  DecidingBandPinning,
  DecidingOperationIcon,
  DecidingStatusTone,
} from '#screens/catalogue/bands/decidingBandPolicy.ts';
import {
  NoticeBandEdge,
  NoticeBandPressingKind,
  NoticeBandSizing,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  operationProgressBandOf,
  WorkLineOpeningTargetKind,
  WorkLineTone,
} from '#screens/catalogue/bands/workProgressPolicy.ts';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { DecidingOperationBand } from './DecidingOperationBand.tsx';
import { NoticeBand, NoticeLineToneIcon } from './NoticeBand.tsx';
import { NoticeLinesBand } from './NoticeLinesBand.tsx';
import { OperationProgressBand } from './OperationProgressBand.tsx';
import { WorkLine } from './WorkLine.tsx';

const press = () => {};

export const samples = declareScreenSamples('bands', '帯', [
  sampleScene(StandardSampleScene.EMPTY, '一言だけの帯', () => (
    <div className="flex flex-col gap-6">
      <NoticeBand tone={NoticeBandTone.PLAIN} text="在庫を読み直しています。" />
      <WorkLine
        lineLabel="一括の進み具合"
        tone={WorkLineTone.PLAIN}
        title="価格変更"
        opening={{ label: '', wideLabel: '', target: null }}
      />
      <OperationProgressBand label="価格変更" band={progressOf(0, 0)} />
      <DecidingOperationBand primaryOperation={{ label: '写真を撮る', onPress: press }} />
    </div>
  )),
  sampleScene(StandardSampleScene.TYPICAL, 'いつもの帯', () => (
    <div className="flex flex-col gap-6">
      <Notices />
      <WorkLines />
      <Progresses />
      <DecidingOperationBand
        status={{ text: '3 つのフリマに出品します', supplement: '予約: 今日 21:00' }}
        primaryOperation={{ label: '出品する', onPress: press }}
        secondaryOperations={[{ label: '予約する', onPress: press }]}
        progress={{ completedCount: 3, totalCount: 4 }}
      />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い文・狭い場所・答え待ち', () => (
    <div className="flex flex-col gap-6">
      <LongNotices />
      <LongWork />
      <DecidingBands />
    </div>
  )),
]);

function progressOf(finishedCount: number, totalCount: number, isAwaitingOperatingDevice = false) {
  return operationProgressBandOf({ finishedCount, totalCount, isAwaitingOperatingDevice });
}

const attentions = (
  [
    [NoticeBandTone.DANGER, 'ラクマで出品に失敗しました。', '内容を直す'],
    [NoticeBandTone.ATTENTION, 'メルカリからログアウトされています。', 'ログインする'],
    [NoticeBandTone.PLAIN, '発送の期限が近い取引が 1 件あります。', '取引を見る'],
  ] as const
).map(([tone, text, label]) => ({
  lineIdentity: text,
  content: (
    <div className="flex gap-2">
      <NoticeLineToneIcon tone={tone} />
      <p className="min-w-0 grow">{wholeCounts(text)}</p>
      <button
        type="button"
        data-touch-hit-area=""
        className={cn('shrink-0 rounded-xs underline underline-offset-2', focusRingClass)}
      >
        {label}
      </button>
    </div>
  ),
}));

function Notices() {
  return (
    <div className="flex flex-col gap-3">
      <NoticeBand
        tone={NoticeBandTone.ATTENTION}
        text="メイン PC が止まっています。"
        supplement="売れても、ほかのフリマの出品は取り下げられません。"
        errorNumber="E-SCREEN-731"
        edge={NoticeBandEdge.FRAME_STRIP}
        pressing={{ kind: NoticeBandPressingKind.OPENS_DETAIL, label: '詳しく', onOpen: press }}
      />
      <NoticeBand
        tone={NoticeBandTone.ATTENTION}
        text="出品するフリマが選ばれていません。"
        pressing={{
          kind: NoticeBandPressingKind.FOLLOW_UPS,
          followUps: [
            {
              kind: NoticeFollowUpKind.SCREEN_LINK,
              label: '設定でフリマを選ぶ',
              screenPath: '/screens/settings/platforms',
            },
            { kind: NoticeFollowUpKind.OPERATION, label: '読み直す', onPress: press },
          ],
        }}
      />
      <NoticeLinesBand
        tone={NoticeBandTone.DANGER}
        bandLabel="要対応"
        lines={attentions}
        summaryText="ラクマで出品に失敗しました。"
        detailLabel="ほか 2 件"
      />
      <NoticeLinesBand
        tone={NoticeBandTone.ATTENTION}
        sizing={NoticeBandSizing.CONTENT_WIDTH}
        isOneLineOnWideWindow
        bandLabel="手を打つこと"
        lines={attentions}
        summaryText="メルカリからログアウトされています。"
        shortenedText="ログインが必要です"
        detailLabel="ほか 2 件"
      />
    </div>
  );
}

function WorkLines() {
  const opening = {
    label: '見る',
    wideLabel: '一括の履歴を見る',
    target: { kind: WorkLineOpeningTargetKind.SCREEN, screenPath: '/screens/bulk-history' },
  } as const;
  const dismissal = { label: '閉じる', onDismiss: press };
  return (
    <div className="flex flex-col gap-3">
      <WorkLine
        lineLabel="進んでいる一括"
        tone={WorkLineTone.PLAIN}
        title="価格変更"
        titleCount="48 / 120"
        supplement="ほか 1 件が進んでいます"
        progressPercent={40}
        opening={opening}
        operations={[{ label: '中止', onPress: press, isDanger: true, isWideOnly: true }]}
      />
      <WorkLine
        lineLabel="答えを待つ一括"
        tone={WorkLineTone.ATTENTION}
        title="出品の取り下げが途中で止まりました"
        supplement="12 / 30 件"
        isBoxed
        progressPercent={40}
        opening={opening}
        operations={[
          { label: '続きを送る', onPress: press, isPrimary: true },
          { label: '中止する', onPress: press, isDanger: true },
        ]}
      />
      <WorkLine
        lineLabel="終わった一括"
        tone={WorkLineTone.SUCCESS}
        title="コメント送信が終わりました"
        supplement="24 件"
        isBoxed
        opening={opening}
        dismissal={dismissal}
      />
    </div>
  );
}

function Progresses() {
  return (
    <div className="flex flex-col gap-3">
      <OperationProgressBand
        label="価格変更"
        band={progressOf(48, 120, true)}
        cancelling={{
          onCancel: press,
          isCancelling: false,
          hintText: 'まだ送っていない残りは送られません。送った分はそのままです。',
        }}
      />
      <OperationProgressBand
        label="出品の取り下げ"
        band={progressOf(12, 30)}
        resuming={{
          stoppedText: '途中で止まりました',
          hintText: 'メイン PC のアプリが終わったため、残りの 18 件を送っていません。',
          continueLabel: '続きを送る',
          abortLabel: '中止する',
          isAnswering: false,
          onContinue: press,
          onAbort: press,
        }}
      />
    </div>
  );
}

const LONG_TEXT =
  '出品しているフリマの設定が変わったため、128 件の商品の配送方法を確かめてから、もう一度出品し直してください。';

function LongNotices() {
  return (
    <div className="flex flex-col gap-3">
      <NoticeBand
        tone={NoticeBandTone.DANGER}
        text={LONG_TEXT}
        supplement="途中で終了すると、出品が中途半端な状態で止まります。"
        isSupplementForWidePlacementOnly={false}
        errorNumber="E-SCREEN-658"
        pressing={{ kind: NoticeBandPressingKind.OPENS_DETAIL, label: '確かめる', onOpen: press }}
      />
      <NoticeBand
        tone={NoticeBandTone.PLAIN}
        text={'ログインの控えを作り直しました。\nもう一度ログインしてください。'}
        pressing={{
          kind: NoticeBandPressingKind.FOLLOW_UPS,
          followUps: [
            {
              kind: NoticeFollowUpKind.OPERATION,
              label: 'ログイン画面を開いています',
              onPress: press,
              isInProgress: true,
            },
            { kind: NoticeFollowUpKind.OPERATION, label: 'あとで', onPress: press },
          ],
        }}
      />
      {[250, 600].map((width) => (
        <div key={width} style={{ width }} className="@container max-w-full">
          <NoticeBand
            tone={NoticeBandTone.DANGER}
            text={LONG_TEXT}
            shortenedText="128 件を確かめる"
            sizing={NoticeBandSizing.CONTENT_WIDTH}
            pressing={{
              kind: NoticeBandPressingKind.OPENS_DETAIL,
              label: 'ほか 3 件',
              onOpen: press,
            }}
          />
        </div>
      ))}
    </div>
  );
}

function LongWork() {
  return (
    <div className="flex flex-col gap-3">
      <WorkLine
        lineLabel="受け取りを待つ一括"
        tone={WorkLineTone.WAITING}
        title="おすすめカテゴリを入れる操作が、メイン PC の受け取りを待っています"
        titleCount="0 / 1,280"
        supplement="メイン PC で Selvio を開くと始まります。ほか 12 件が進んでいます"
        progressPercent={0}
        opening={{
          label: '一覧',
          wideLabel: '終わっていない一括を見る',
          target: { kind: WorkLineOpeningTargetKind.PRESS, onPress: press },
        }}
        operations={[{ label: '中止しています…', onPress: press, isDanger: true, isSending: true }]}
        dismissal={{ label: '閉じる', onDismiss: press }}
      />
      <OperationProgressBand
        label="選んだ商品の配送の設定を変更"
        band={progressOf(1, 1280)}
        closingText="中止しました　ラクマの 3 件は対象外です"
      />
      <OperationProgressBand
        label="ゴミ箱"
        band={progressOf(2, 3)}
        cancelling={{ onCancel: press, isCancelling: true }}
      />
    </div>
  );
}

function DecidingBands() {
  const pinning = DecidingBandPinning.NONE;
  const secondaryOperations = [
    { label: '写真を選ぶ', icon: DecidingOperationIcon.PHOTO_LIBRARY, onPress: press },
    { label: '商品を分ける', icon: DecidingOperationIcon.SPLIT, onPress: press },
  ];
  return (
    <div className="flex flex-col gap-6">
      <DecidingOperationBand
        pinning={pinning}
        status={{
          text: '必要な項目が 3 つ足りません',
          hintText: '足りない項目は、フリマごとの欄に赤く示しています。',
          tone: DecidingStatusTone.DANGER,
          supplement: 'ラクマの配送方法、発送元の地域、発送までの日数',
          supplementTone: DecidingStatusTone.ATTENTION,
          onPress: press,
        }}
        primaryOperation={{
          label: '出品する',
          onPress: press,
          unavailableReason: '足りない項目を入れてください。',
        }}
        secondaryOperations={secondaryOperations}
      />
      <DecidingOperationBand
        pinning={pinning}
        arrangement={DecidingBandArrangement.STACKED}
        status={{
          text: '12 点の写真を並べました',
          tone: DecidingStatusTone.ATTENTION,
          hintText: '投稿すると、写真から商品を作ります。',
        }}
        primaryOperation={{ label: '投稿しています…', onPress: press, isSending: true }}
        secondaryOperations={secondaryOperations}
      />
      <DecidingOperationBand
        pinning={pinning}
        arrangement={DecidingBandArrangement.OPERATIONS_STACKED}
        primaryOperation={{
          label: '写真を撮る',
          icon: DecidingOperationIcon.CAMERA,
          onPress: press,
        }}
        secondaryOperations={secondaryOperations}
      />
    </div>
  );
}
