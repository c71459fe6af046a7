import { ProductContentScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import { AiGenerationState } from '#screens/catalogue/product/listingStateEnums.ts';
import { AiGenerationOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export enum AiGenerationNoticeKind {
  IN_PROGRESS = 'IN_PROGRESS',
  FAILED = 'FAILED',
}

export type AiGenerationNotice =
  | { readonly kind: AiGenerationNoticeKind.IN_PROGRESS; readonly text: string }
  | { readonly kind: AiGenerationNoticeKind.FAILED; readonly notice: CustomerNotice };

export type AiGenerationAnswer = ServerAnswer<{
  readonly generationOutcome: AiGenerationOutcome;
  readonly failureErrorNumber: string | null;
}>;

/** In code points. */
export const AI_INSTRUCTION_MAX_LENGTH = 300;

export const AI_GENERATION_CHOICE_LABEL = 'AI で商品名と説明を作る';
export const AI_GENERATION_CHOICE_HINT =
  '投稿した商品ごとに、写真から商品名と説明を AI で作ります。選んだ商品テンプレートの先頭と末尾を付けます。';

/** Null when the instruction can be sent. */
export function checkAiInstruction(instruction: string): CustomerNotice | null {
  const length = textLengthOf(instruction);
  return length > AI_INSTRUCTION_MAX_LENGTH
    ? {
        text: `指示は ${AI_INSTRUCTION_MAX_LENGTH} 字までです（今 ${length} 字）。`,
        errorNumber: ProductContentScreenErrorNumber.AI_INSTRUCTION_TOO_LONG.number,
      }
    : null;
}

export function noticeOfAiGenerationAnswer(answer: AiGenerationAnswer): CustomerNotice | null {
  if (answer.kind !== ServerAnswerKind.DONE) return failureNoticeOf(answer);
  const { generationOutcome, failureErrorNumber } = answer.doneBody;
  return generationOutcome === AiGenerationOutcome.FAILED
    ? {
        text: 'AI で商品名と説明を作れませんでした。商品名と説明を入力するか、再度 AI で作成してください。',
        errorNumber:
          failureErrorNumber ?? ProductContentScreenErrorNumber.AI_GENERATION_FAILED.number,
      }
    : null;
}

/** After a posting of photos, with one answer for each product that it made. */
export function photoUploadGenerationNoticesOf(
  answers: readonly AiGenerationAnswer[],
): readonly CustomerNotice[] {
  const cappedErrorNumbers = answers.flatMap((answer) =>
    answer.kind === ServerAnswerKind.REFUSED && answer.refusalReason === 'AI_SAFETY_CAP_REACHED'
      ? [answer.errorNumber]
      : [],
  );
  const notDoneCount =
    answers.filter((answer) => noticeOfAiGenerationAnswer(answer) !== null).length -
    cappedErrorNumbers.length;
  const [cappedErrorNumber] = cappedErrorNumbers;
  return [
    ...(notDoneCount > 0
      ? [
          {
            text: `AI で商品名と説明を作れなかった商品が ${notDoneCount} 件あります。商品の画面で作り直すか、入力してください。`,
            errorNumber:
              ProductContentScreenErrorNumber.AI_GENERATION_NOT_DONE_AFTER_PHOTO_UPLOAD.number,
          },
        ]
      : []),
    ...(cappedErrorNumber === undefined
      ? []
      : [
          {
            text: `AI で作れる回数が通常のご利用では届かない上限に達したため、${cappedErrorNumbers.length} 件は商品名と説明を作成していません。お問い合わせいただければ、個別に対応いたします。`,
            errorNumber: cappedErrorNumber,
          },
        ]),
  ];
}

/** The choice on the photo screen, where null means not yet made or not yet read. */
export function decideAiGenerationChoice(
  screenChoice: boolean | null,
  sellerDefault: boolean | null,
): { readonly isChosen: boolean } {
  return { isChosen: screenChoice ?? sellerDefault ?? true };
}

export function aiGenerationNoticeOf(state: AiGenerationState): AiGenerationNotice | null {
  switch (state) {
    case AiGenerationState.RUNNING:
      return {
        kind: AiGenerationNoticeKind.IN_PROGRESS,
        text: 'AI で商品名と説明を作っています。',
      };
    case AiGenerationState.FAILED: {
      const { customerGuide, number } = ProductContentScreenErrorNumber.AI_GENERATION_FAILED;
      return {
        kind: AiGenerationNoticeKind.FAILED,
        notice: { text: customerGuide, errorNumber: number },
      };
    }
    case AiGenerationState.NOT_REQUESTED:
    case AiGenerationState.DONE:
      return null;
  }
}

export function isContentEditingLockedByAiGeneration({
  aiGenerationState,
  isRegenerationAwaited,
}: {
  readonly aiGenerationState: AiGenerationState;
  readonly isRegenerationAwaited: boolean;
}): boolean {
  return isRegenerationAwaited || aiGenerationState === AiGenerationState.RUNNING;
}

/** Between two readings. What the AI wrote then replaces what was typed. */
export function hasAiGeneratedTextArrived(
  previousState: AiGenerationState,
  state: AiGenerationState,
): boolean {
  return previousState === AiGenerationState.RUNNING && state === AiGenerationState.DONE;
}
