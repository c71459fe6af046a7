export enum AnswerSheetOperationTone {
  PRIMARY = 'primary',
  SECONDARY = 'secondary',
  /** The answer destroys something or cannot be undone. */
  DANGER = 'danger',
}

export type AnswerSheetOperation = {
  readonly label: string;
  readonly onPress: () => void;
  readonly tone?: AnswerSheetOperationTone;
  readonly isSending?: boolean;
  readonly unavailableReason?: string;
};

export type AnswerSheetStep = { readonly ordinal: number; readonly totalCount: number };

/** The place in a row of questions. */
export type QuestionCardPosition = AnswerSheetStep & {
  /** Null when every question is answered. */
  readonly currentQuestionId: string | null;
  readonly isAllAnswered: boolean;
};

/** Null for a question that stands alone. */
export function answerSheetStepTextOf(step: AnswerSheetStep | null | undefined): string | null {
  return step && step.totalCount > 1 ? `${step.ordinal} / ${step.totalCount}` : null;
}

export function isAnswerSheetOperationPressable(operation: AnswerSheetOperation): boolean {
  return !operation.unavailableReason && !operation.isSending;
}

export function shownUnavailableReasonOf(
  operation: AnswerSheetOperation | null | undefined,
): string | null {
  return operation?.unavailableReason || null;
}

export function questionCardPositionOf({
  questionIds,
  answeredQuestionIds,
}: {
  readonly questionIds: readonly string[];
  readonly answeredQuestionIds: ReadonlySet<string>;
}): QuestionCardPosition {
  const totalCount = questionIds.length;
  const index = questionIds.findIndex((id) => !answeredQuestionIds.has(id));
  return {
    currentQuestionId: questionIds[index] ?? null,
    ordinal: index < 0 ? totalCount : index + 1,
    totalCount,
    isAllAnswered: index < 0,
  };
}
