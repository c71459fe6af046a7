import { TrashIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { AnswerSheetOperationTone } from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import { exchangeLinesOf } from '#screens/catalogue/trades/exchangeLines.ts';
import {
  type ReplyStep,
  ReplyStepKind,
  replyBoxViewOf,
} from '#screens/catalogue/trades/replySteps.ts';
import {
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  ANSWER_SHEET_SMALL_LEAD_CLASS,
  AnswerSheet,
  AnswerSheetCallout,
  AnswerSheetDoneTexts,
  AnswerSheetRecordedLine,
  AnswerSheetSection,
} from './AnswerSheet.tsx';
import { AnswerSheetActions, AnswerSheetCloseActions } from './AnswerSheetActions.tsx';
import { ExchangeBoxTone, ExchangeBubble, MessageExchange } from './MessageExchange.tsx';
import { QuestionCard } from './QuestionCard.tsx';
import { ReplyBox } from './ReplyBox.tsx';

export const samples = declareScreenSamples('answers', '答える・返事をする', [
  sampleScene(StandardSampleScene.EMPTY, '答えたあと', () => (
    <OpenedSheet title="売上の取り込み">
      {(close) => (
        <>
          <AnswerSheetDoneTexts
            texts={['売れた商品として記録しました', 'ほかのフリマの出品は、自動で取り下げます。']}
          />
          <AnswerSheetCloseActions onClose={close} />
        </>
      )}
    </OpenedSheet>
  )),
  sampleScene(StandardSampleScene.TYPICAL, 'メッセージの返事', () => (
    <div className="flex flex-col gap-6">
      <Conversation step={{ kind: ReplyStepKind.EDITING, draft: '' }} />
      <QuestionCard position={{ ordinal: 2, totalCount: 5 }} title="どの種類が売れましたか？">
        <div className="flex flex-wrap gap-2">
          {['ネイビー M', 'ネイビー L'].map((name) => (
            <button
              key={name}
              type="button"
              className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
            >
              {name}
            </button>
          ))}
        </div>
      </QuestionCard>
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い質問と確かめられない送信', () => (
    <>
      <Conversation
        step={{
          kind: ReplyStepKind.NOT_SENT,
          draft:
            'ご購入ありがとうございます。\n明日の午前中に発送します。\n\nお急ぎでしたら、お知らせください。\nよろしくお願いいたします。\nみなも',
          notice: { text: '送信できませんでした。', errorNumber: 'E-MESSAGE-104' },
        }}
      />
      <OpenedSheet
        title="この売上は、どの商品のものですか？"
        subject={{
          name: 'ヴィンテージ 1980 年代 フランス製 リネン混 ワークジャケット インディゴ染め XL ほぼ未使用 おまけ付き',
          detail: 'メルカリ・¥12,800・12 月 20 日',
        }}
        subjectPlatform={{ platformCode: 'MERCARI', platformName: 'メルカリ' }}
        stepText="2 / 5"
      >
        {(close) => (
          <>
            <p className={ANSWER_SHEET_LEAD_CLASS}>
              Selvio の商品と結び付けると、在庫がほかのフリマでも減ります。
            </p>
            <AnswerSheetCallout text="同じ商品が、ほかのフリマでも取引中です。" />
            <AnswerSheetSection heading="いままでの答え">
              <AnswerSheetRecordedLine text="12 月 18 日に「売れていない」と答えました。" />
              <p className={ANSWER_SHEET_SMALL_LEAD_CLASS}>あとから答えを変えられます。</p>
            </AnswerSheetSection>
            <AnswerSheetActions
              decidingOperation={{
                label: '売れた',
                onPress: close,
                unavailableReason: '先に商品を選んでください。',
              }}
              secondaryOperation={{
                label: '対象外にする',
                onPress: close,
                tone: AnswerSheetOperationTone.DANGER,
              }}
              onDismiss={close}
            />
          </>
        )}
      </OpenedSheet>
    </>
  )),
]);

function OpenedSheet({
  children,
  ...inputs
}: {
  readonly title: string;
  readonly subject?: { readonly name: string; readonly detail: string };
  readonly subjectPlatform?: { readonly platformCode: string; readonly platformName: string };
  readonly stepText?: string;
  readonly children: (close: () => void) => ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(true);
  const close = () => setIsOpen(false);
  return (
    <AnswerSheet isOpen={isOpen} onClose={close} {...inputs}>
      {children(close)}
    </AnswerSheet>
  );
}

function Conversation({ step }: { readonly step: ReplyStep }) {
  const [draft, setDraft] = useState(step.draft);
  return (
    <div className={cn(surfaceClass, 'max-w-2xl px-4 pt-4')}>
      <MessageExchange
        exchangeLabel="佐藤さんとのメッセージ"
        lines={exchangeLinesOf([
          message('1', '2026-12-20T03:05:00Z', '購入しました。よろしくお願いします！', '佐藤'),
          message('2', '2026-12-20T04:10:00Z', 'ありがとうございます。\n明日発送します。', null),
          message(
            '3',
            '2026-12-21T00:30:00Z',
            '追跡番号はこちらで合っていますか？ https://example.com/tracking/0123456789012345678901234567890123456789',
            '佐藤',
          ),
        ])}
      />
      <ol aria-label="商品コメント" className="my-4 flex flex-col gap-3">
        <ExchangeBubble
          isSentBySeller
          senderName="自分"
          body="値下げの予定はありません。"
          timeText="昨日 18:02"
          tone={ExchangeBoxTone.SELLER}
          besideBox={
            <button type="button" aria-label="コメントを削除" className={buttonQuietClass}>
              <TrashIcon aria-hidden="true" />
            </button>
          }
        />
        <ExchangeBubble
          isSentBySeller={false}
          senderName="購入検討者"
          body="削除されたコメント"
          timeText="昨日 18:05"
          tone={ExchangeBoxTone.QUIET}
        />
      </ol>
      <ReplyBox
        draft={draft}
        view={replyBoxViewOf({ ...step, draft })}
        inputLabel="返事"
        onDraftChange={setDraft}
        onSend={() => setDraft('')}
      />
    </div>
  );
}

function message(
  externalMessageId: string,
  sentAt: string,
  body: string,
  senderName: string | null,
) {
  return { externalMessageId, sentAt, body, isSentBySeller: senderName === null, senderName };
}
