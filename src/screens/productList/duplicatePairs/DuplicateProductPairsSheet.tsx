import { type ReactNode, useState } from 'react';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { AnswerSheetOperationTone } from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import {
  type DuplicateProductPair,
  shownDuplicateProductPairsOf,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  AnswerSheet,
  AnswerSheetDoneTexts,
} from '#screens/kit/answers/AnswerSheet.tsx';
import {
  AnswerSheetActions,
  AnswerSheetCloseActions,
} from '#screens/kit/answers/AnswerSheetActions.tsx';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { DuplicateProductPairCards } from './DuplicateProductPairCards.tsx';
import {
  DuplicateProductPairsReadingKind,
  NOT_READ_NOTICE,
  RETRY_ACTION_LABEL,
} from './duplicatePairsEntrance.ts';
import type { DuplicateProductPairsPorts } from './duplicateProductPairsPorts.ts';
import { MergeChoiceName, mergeChoiceOffersOf, mergeConfirmationOf } from './mergeChoices.ts';
import { firstMergeBlockerNoticeOf, UNEXPECTED_MERGING_ANSWER_NOTICE } from './mergeNotices.ts';
import {
  type MergeOutcome,
  MergingStepKind,
  mergeDuplicateProducts,
  mergeResultTextOf,
} from './mergingSteps.ts';
import type { DuplicateProductPairs } from './useDuplicateProductPairs.ts';

type SheetInputs = {
  readonly isOpen: boolean;
  readonly onClose: () => void;
  readonly pairs: DuplicateProductPairs;
  readonly ports: DuplicateProductPairsPorts;
};

/** Walks through the pairs one at a time. What is decided makes room for the next one. */
export function DuplicateProductPairsSheet({ isOpen, onClose, pairs, ports }: SheetInputs) {
  const platforms = useScreenDeclaredPlatforms();
  const [position, setPosition] = useState(0);
  const [isMerging, setIsMerging] = useState(false);
  const [outcome, setOutcome] = useState<MergeOutcome | null>(null);
  const { hiddenIdentities, lastReadPairs, reading } = pairs;
  const shownPairs = shownDuplicateProductPairsOf(lastReadPairs, hiddenIdentities);
  const pair = shownPairs[position];
  // Work under way holds the window open. After a failed reading the seller must be able to leave.
  const isWorking = isMerging || reading.kind === DuplicateProductPairsReadingKind.READING;
  const canDecide = !isMerging && reading.kind === DuplicateProductPairsReadingKind.READ;
  const moveTo = (nextPosition: number) => {
    setOutcome(null);
    setPosition(nextPosition);
  };
  const close = () => {
    moveTo(0);
    onClose();
  };

  const merge = async (mergedPair: DuplicateProductPair, direction: MergeDirectionOfPair) => {
    if (!(await askConfirmation(mergeConfirmationOf(direction, mergedPair, platforms)))) return;
    setIsMerging(true);
    setOutcome(await mergeWithoutThrowing(direction, ports));
    setIsMerging(false);
    pairs.reread();
  };
  const decide = (decidedPair: DuplicateProductPair, choiceName: string) => {
    const [keepFirst, keepSecond] = decidedPair.mergeDirections;
    switch (choiceName) {
      case MergeChoiceName.KEEP_FIRST:
        return void merge(decidedPair, keepFirst);
      case MergeChoiceName.KEEP_SECOND:
        return void merge(decidedPair, keepSecond);
      case MergeChoiceName.DIFFERENT_ITEMS:
        setOutcome(null);
        pairs.hide(decidedPair);
    }
  };

  return (
    <AnswerSheet
      isOpen={isOpen}
      title="同じ品物ですか"
      onClose={close}
      stepText={pair && `${position + 1} / ${shownPairs.length} 組`}
    >
      {outcome && (
        <Outcome
          outcome={outcome}
          onReread={() => {
            // What is read next tells what became of the merge.
            setOutcome(null);
            pairs.reread();
          }}
        />
      )}
      {reading.kind === DuplicateProductPairsReadingKind.FAILED && (
        <NoticeWithAction
          notice={NOT_READ_NOTICE}
          actionLabel={RETRY_ACTION_LABEL}
          onAction={pairs.reread}
        />
      )}
      {pair ? (
        <>
          <DuplicateProductPairCards pair={pair} platforms={platforms} />
          {pair.mergeDirections.some((one) => firstMergeBlockerNoticeOf(one) === null) && (
            <p className={ANSWER_SHEET_LEAD_CLASS}>同じ品物なら、残す商品を押してください</p>
          )}
          <ChoiceLineList
            groupLabel="同じ品物かの選び"
            offers={mergeChoiceOffersOf(pair, platforms)}
            choosing={{
              form: ChoiceLineForm.DECIDES_ON_PRESS,
              isSending: !canDecide,
              onDecide: (choiceName) => decide(pair, choiceName),
            }}
          />
          <AnswerSheetActions
            decidingOperation={{
              label: 'あとで決める',
              tone: AnswerSheetOperationTone.SECONDARY,
              isSending: isWorking,
              onPress: () => moveTo(position + 1),
            }}
            secondaryOperation={
              position > 0 ? { label: '前の 1 組', onPress: () => moveTo(position - 1) } : undefined
            }
          />
        </>
      ) : (
        <>
          <p className={ANSWER_SHEET_LEAD_CLASS}>
            {lastReadPairs.length > 0 || outcome
              ? '確かめ終わりました'
              : '同じ品物かもしれない商品は見つかりませんでした'}
          </p>
          {hiddenIdentities.size > 0 && (
            <LinkButton onPress={pairs.restoreAll}>
              出さない {hiddenIdentities.size} 組を戻す
            </LinkButton>
          )}
          <AnswerSheetCloseActions onClose={close} />
        </>
      )}
    </AnswerSheet>
  );
}

type MergeDirectionOfPair = DuplicateProductPair['mergeDirections'][number];

async function mergeWithoutThrowing(
  direction: MergeDirectionOfPair,
  { deviceId, mergingPorts }: DuplicateProductPairsPorts,
): Promise<MergeOutcome> {
  try {
    return await mergeDuplicateProducts(direction, mergingPorts, deviceId);
  } catch (failure) {
    console.error('[productListScreen] 商品を 1 つにする口が投げた', failure);
    return { kind: MergingStepKind.STOPPED, notice: UNEXPECTED_MERGING_ANSWER_NOTICE };
  }
}

function Outcome({
  outcome,
  onReread,
}: {
  readonly outcome: MergeOutcome;
  readonly onReread: () => void;
}) {
  if (outcome.kind === MergingStepKind.STOPPED) {
    return (
      <NoticeWithAction
        notice={outcome.notice}
        actionLabel="もう一度確かめる"
        onAction={onReread}
      />
    );
  }
  const text = mergeResultTextOf(outcome);
  return <AnswerSheetDoneTexts texts={text === null ? [] : [text]} />;
}

function NoticeWithAction({
  notice,
  actionLabel,
  onAction,
}: {
  readonly notice: CustomerNotice;
  readonly actionLabel: string;
  readonly onAction: () => void;
}) {
  return (
    <div className="flex flex-col items-start gap-1">
      <ScreenNoticeLine notice={notice} />
      <LinkButton onPress={onAction}>{actionLabel}</LinkButton>
    </div>
  );
}

function LinkButton({
  onPress,
  children,
}: {
  readonly onPress: () => void;
  readonly children: ReactNode;
}) {
  return (
    <button type="button" onClick={onPress} className={cn(buttonLinkClass, '-ml-2 self-start')}>
      {children}
    </button>
  );
}
