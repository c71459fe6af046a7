import { useId } from 'react';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { TextLengthCount, TextLengthGuideLine } from '../fields/TextLengthGuideLine.tsx';
import type { TextLengthGuide } from '../fields/textLengthGuide.ts';
import type { ProductCommentActionNotice } from './productCommentOutcomeHandling.ts';

export const REPLY_INPUT_LABEL = 'コメントの返事';

type ReplyFormInputs = {
  readonly replyBody: string;
  readonly replyBodyCheck: { readonly canSend: boolean };
  readonly lengthGuide: TextLengthGuide;
  readonly isSending: boolean;
  readonly outcome: ProductCommentActionNotice | null;
  readonly onReplyBodyChange: (replyBody: string) => void;
  readonly onSend: () => void;
};

export function ReplyForm({
  replyBody,
  replyBodyCheck,
  lengthGuide,
  isSending,
  outcome,
  onReplyBodyChange,
  onSend,
}: ReplyFormInputs) {
  const fieldId = useId();
  const guideId = useId();
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-baseline justify-between gap-2">
        <label htmlFor={fieldId} className={fieldLabelClass}>
          {REPLY_INPUT_LABEL}
        </label>
        <TextLengthCount guide={lengthGuide} />
      </div>
      <Textarea
        id={fieldId}
        rows={3}
        aria-describedby={guideId}
        value={replyBody}
        disabled={isSending}
        onChange={({ target }) => onReplyBodyChange(target.value)}
        className="min-h-22 pointer-coarse:min-h-24"
      />
      <TextLengthGuideLine guide={lengthGuide} id={guideId} />
      <div className="flex flex-wrap items-start justify-end gap-x-4 gap-y-2">
        <div className="min-w-0 flex-1 basis-60 empty:hidden">
          <ActionNoticeLines actionNotice={outcome} />
        </div>
        <button
          type="button"
          disabled={isSending || !replyBodyCheck.canSend}
          aria-busy={isSending}
          onClick={onSend}
          className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
        >
          {isSending ? '送信しています…' : '送信'}
        </button>
      </div>
    </div>
  );
}

export function ActionNoticeLines({
  actionNotice,
}: {
  readonly actionNotice: ProductCommentActionNotice | null;
}) {
  if (!actionNotice) return null;
  const { successText, failureNotice, exceededLimitLines } = actionNotice;
  return (
    <div className="flex flex-col gap-1 empty:hidden">
      {successText !== null && (
        <p role="status" className="text-xs text-success">
          {successText}
        </p>
      )}
      {failureNotice && <ScreenNoticeLine notice={failureNotice} />}
      {exceededLimitLines.map((line) => (
        <p key={line} className="text-xs text-danger">
          {line}
        </p>
      ))}
    </div>
  );
}
