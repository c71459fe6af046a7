import { useId, useState } from 'react';
import { confirmLabelOf } from '#screens/catalogue/bulkOperations/bulkActionWords.ts';
import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import type {
  CommentSendingPlan,
  CommentSendingTargets,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  blockOfCommentSendingRefusal,
  COMMENT_IRREVOCABILITY_WARNING,
  COMMENT_SENDING_DESCRIPTION,
  type CommentProblem,
  type CommentSendingConfirmation,
  canConfirmCommentSending,
  canStartCommentSending,
  confirmationOfCommentSendingPlan,
} from '#screens/catalogue/bulkOperations/commentSending.ts';
import { setAsideGroupsOf } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import {
  ConfirmationCountSummary,
  NoticeWithTargetNames,
} from '#screens/kit/notices/ConfirmationCountSummary.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import { OperationWindow, OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import { targetProductsOf } from '../bulkOperationRequests.ts';
import {
  BULK_OPERATION_CONFIRM_LABELS,
  BULK_OPERATION_WINDOW_TITLES,
} from '../texts/bulkOperationTexts.ts';
import type { BulkWindowInputs } from './BulkOperationWindow.tsx';
import { useBulkStart } from './useBulkStart.ts';
import { useUnnumberedReasonRecord } from './useUnnumberedReasonRecord.ts';

const CHOICE = BulkOperationChoice.SEND_COMMENT;

type Step =
  | { readonly kind: 'EDIT'; readonly problem: CommentProblem | null }
  | {
      readonly kind: 'CONFIRM';
      readonly plan: CommentSendingPlan;
      readonly notice: CustomerNotice | null;
    };

const FIRST_STEP: Step = { kind: 'EDIT', problem: null };

/** One public comment under many listings. It can't be taken back, so the seller confirms it apart. */
export function CommentSendingWindow({
  context: { platformsForNaming, productListQuery },
  ports: { serverPort },
  selection,
  onClose,
  onStarted,
  onUncertain,
}: BulkWindowInputs) {
  const [commentBody, setCommentBody] = useState('');
  const [step, setStep] = useState(FIRST_STEP);
  const [isIrrevocabilityChecked, setIsIrrevocabilityChecked] = useState(false);
  const [isWorking, setIsWorking] = useState(false);
  const targets = { ...targetProductsOf(productListQuery, selection), commentBody };
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, commentBody !== '');
  useUnnumberedReasonRecord('コメント送信', step.kind === 'CONFIRM' ? step.plan.items : []);
  const starting = useBulkStart({
    choice: CHOICE,
    send: (named: CommentSendingTargets, requestId) =>
      serverPort.startCommentSending(named, requestId, ScreenOperation.SEND_COMMENT),
    planOf: ({ commentSendingPlan }) => commentSendingPlan,
    summaryOf: (plan) => (
      <CountSummary {...confirmationOfCommentSendingPlan(plan, commentBody, platformsForNaming)} />
    ),
    onStarted,
    onUncertain,
  });

  const check = async () => {
    // An id of its own: this asks what a start would say, and starts nothing.
    const answer = await serverPort.previewCommentSending(
      targets,
      newCreatingRequestId(),
      ScreenOperation.CHECK_COMMENT,
    );
    setIsIrrevocabilityChecked(false);
    if (answer.kind !== ServerAnswerKind.DONE) {
      const notice = noticeOfFailedAnswer(answer);
      setStep({ kind: 'EDIT', problem: { notice, exceededLimitLines: [], excludedGroups: [] } });
      return;
    }
    const { blockingRefusal, commentSendingPlan } = answer.doneBody;
    setStep(
      blockingRefusal
        ? {
            kind: 'EDIT',
            problem: blockOfCommentSendingRefusal(
              { ...blockingRefusal, commentSendingPlan },
              platformsForNaming,
            ),
          }
        : { kind: 'CONFIRM', plan: commentSendingPlan, notice: null },
    );
  };

  const start = async (plan: CommentSendingPlan) => {
    const notStarted = await starting.start(targets, plan);
    if (!notStarted) return;
    const { notice, refusal } = notStarted;
    // The comment may have been sent already: the seller decides anew whether to send it.
    setIsIrrevocabilityChecked(false);
    setStep(
      refusal
        ? { kind: 'EDIT', problem: blockOfCommentSendingRefusal(refusal, platformsForNaming) }
        : { kind: 'CONFIRM', plan, notice },
    );
  };

  const isSubmittable =
    step.kind === 'EDIT'
      ? canConfirmCommentSending(commentBody)
      : canStartCommentSending(isIrrevocabilityChecked);
  const submit = async () => {
    if (!isSubmittable || isWorking) return;
    setIsWorking(true);
    await (step.kind === 'EDIT' ? check() : start(step.plan));
    setIsWorking(false);
  };

  return (
    <OperationWindow
      isOpen
      onClose={onClose}
      title={BULK_OPERATION_WINDOW_TITLES[CHOICE]}
      description={COMMENT_SENDING_DESCRIPTION}
    >
      <OperationWindowForm
        onConfirm={submit}
        confirmLabel={
          step.kind === 'EDIT'
            ? '内容を確認する'
            : confirmLabelOf(CHOICE, {
                applicableCount: step.plan.applicableItemCount,
                isSending: isWorking,
                fallbackLabel: BULK_OPERATION_CONFIRM_LABELS[CHOICE],
              })
        }
        isConfirmable={isSubmittable}
        isSending={isWorking}
        unconfirmableReason={
          step.kind === 'CONFIRM' ? '取り消せないことを確かめてから送信してください。' : undefined
        }
        onCancel={onClose}
      >
        {step.kind === 'EDIT' ? (
          <CommentEditing
            commentBody={commentBody}
            problem={step.problem}
            isDisabled={isWorking}
            onChange={setCommentBody}
          />
        ) : (
          <div className="flex flex-col gap-4">
            <CommentSendingConfirmationSection
              confirmation={confirmationOfCommentSendingPlan(
                step.plan,
                commentBody,
                platformsForNaming,
              )}
              isIrrevocabilityChecked={isIrrevocabilityChecked}
              isWorking={isWorking}
              onCheck={setIsIrrevocabilityChecked}
            />
            <NoticeInView notice={step.notice} />
            <button
              type="button"
              disabled={isWorking}
              onClick={() => setStep(FIRST_STEP)}
              className={cn(buttonLinkClass, 'self-start')}
            >
              本文を直す
            </button>
          </div>
        )}
      </OperationWindowForm>
    </OperationWindow>
  );
}

function CommentEditing({
  commentBody,
  problem,
  isDisabled,
  onChange,
}: {
  readonly commentBody: string;
  readonly problem: CommentProblem | null;
  readonly isDisabled: boolean;
  readonly onChange: (commentBody: string) => void;
}) {
  const fieldId = useId();
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-col gap-1">
        <label htmlFor={fieldId} className={fieldLabelClass}>
          コメントの本文
        </label>
        <Textarea
          id={fieldId}
          placeholder="コメント本文"
          value={commentBody}
          disabled={isDisabled}
          onChange={(event) => onChange(event.target.value)}
          className="min-h-28"
        />
      </div>
      {problem && (
        <div className="flex flex-col gap-2">
          <ScreenNoticeLine notice={problem.notice} />
          <ul className="text-xs text-danger empty:hidden">
            {problem.exceededLimitLines.map((line) => (
              <li key={line}>{line}</li>
            ))}
          </ul>
          {problem.excludedGroups.map(({ notice, targetNames }) => (
            <NoticeWithTargetNames
              key={`${notice.errorNumber}:${notice.text}`}
              notice={notice}
              targetNames={targetNames}
            />
          ))}
        </div>
      )}
    </div>
  );
}

function CountSummary({
  resultSummary,
  waitingProducts,
}: Pick<CommentSendingConfirmation, 'resultSummary' | 'waitingProducts'>) {
  return (
    <ConfirmationCountSummary
      choice={CHOICE}
      summary={resultSummary}
      setAsideGroups={setAsideGroupsOf([], waitingProducts)}
    />
  );
}

function CommentSendingConfirmationSection({
  confirmation,
  isIrrevocabilityChecked,
  isWorking,
  onCheck,
}: {
  readonly confirmation: CommentSendingConfirmation;
  readonly isIrrevocabilityChecked: boolean;
  readonly isWorking: boolean;
  readonly onCheck: (isChecked: boolean) => void;
}) {
  const { commentBodyText, platformNamesText, targetText } = confirmation;
  return (
    <>
      <section className="flex flex-col gap-2">
        <h3 className="text-sm font-semibold">送るコメント</h3>
        <p
          className={cn(
            surfaceClass,
            'max-h-40 overflow-y-auto px-4 py-3 text-sm whitespace-pre-wrap wrap-anywhere',
          )}
        >
          {commentBodyText}
        </p>
      </section>
      <div className="text-sm">
        <p>{targetText}</p>
        <p>{platformNamesText}</p>
      </div>
      <CountSummary {...confirmation} />
      <p className="rounded-lg border border-warning-line bg-warning-ground px-4 py-3 text-sm text-warning">
        {COMMENT_IRREVOCABILITY_WARNING}
      </p>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box is a button, which a label names */}
      <label className="flex items-center gap-2 text-sm">
        <Checkbox
          checked={isIrrevocabilityChecked}
          disabled={isWorking}
          onCheckedChange={(isChecked) => onCheck(isChecked === true)}
        />
        取り消せないことを確かめました
      </label>
    </>
  );
}
