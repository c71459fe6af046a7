import { BulkOperationScreenErrorNumber } from '../errors/bulkOperationScreenErrorNumber.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
  noticeOfFailedAnswer,
} from '../serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '../serverAnswers/serverAnswer.ts';
import { BULK_OPERATION_ACTION_WORDS } from './bulkActionWords.ts';
import type { BulkOperationChoice } from './bulkOperationChoices.ts';
import type { BulkItemsPlan } from './itemsPlanConfirmation.ts';

export enum BulkOperationStartingOutcomeKind {
  STARTED = 'STARTED',
  REFUSED = 'REFUSED',
  FAILED = 'FAILED',
}

/** What every start came to, whatever it started. */
export type StartingOutcome =
  | {
      readonly kind: BulkOperationStartingOutcomeKind.STARTED;
      readonly notice: null;
      readonly shouldReloadProductList: true;
      readonly canSendAgain: false;
    }
  | {
      readonly kind:
        | BulkOperationStartingOutcomeKind.REFUSED
        | BulkOperationStartingOutcomeKind.FAILED;
      readonly notice: CustomerNotice;
      readonly shouldReloadProductList: false;
      /** With the same creating request id. */
      readonly canSendAgain: boolean;
    };

export type BulkOperationStartingOutcome = StartingOutcome & {
  /** The server's present plan, where a refusal brought it. */
  readonly itemsPlan: BulkItemsPlan | null;
};

export type StartGuard = {
  /** Stands beside the unavailable start button. */
  readonly quietReason: string | null;
  readonly warningNotice: CustomerNotice | null;
};

/** Until the seller enters something, what is missing is told without an error number. */
export function startGuardOf({
  choice,
  inputNotice,
  isInputStarted,
  isPreviewReading,
  applicableCount,
}: {
  readonly choice: BulkOperationChoice;
  readonly inputNotice: CustomerNotice | null;
  readonly isInputStarted: boolean;
  readonly isPreviewReading: boolean;
  readonly applicableCount: number | null;
}): StartGuard {
  if (inputNotice) {
    return isInputStarted
      ? { quietReason: null, warningNotice: inputNotice }
      : { quietReason: inputNotice.text, warningNotice: null };
  }
  const hasNoProducts = !isPreviewReading && applicableCount === 0;
  return {
    quietReason: hasNoProducts
      ? `${BULK_OPERATION_ACTION_WORDS[choice].includedLabel}商品がありません。`
      : null,
    warningNotice: null,
  };
}

export function canStartBulkOperation({
  isPlatformChoiceRequired,
  chosenPlatformCount,
  itemsPlan,
}: {
  readonly isPlatformChoiceRequired: boolean;
  readonly chosenPlatformCount: number;
  readonly itemsPlan: Pick<BulkItemsPlan, 'applicableItemCount'> | null;
}): { readonly canStart: boolean; readonly notice: CustomerNotice | null } {
  if (isPlatformChoiceRequired && chosenPlatformCount === 0) {
    const { customerGuide, number } = BulkOperationScreenErrorNumber.NO_PLATFORM_CHOSEN;
    return { canStart: false, notice: { text: customerGuide, errorNumber: number } };
  }
  return { canStart: itemsPlan !== null && itemsPlan.applicableItemCount > 0, notice: null };
}

export function outcomeOfStartingAnswer(
  answer: ServerAnswer<unknown, { readonly itemsPlan?: BulkItemsPlan | null }>,
): BulkOperationStartingOutcome {
  return {
    ...startingOutcomeOf(answer),
    itemsPlan: answer.kind === ServerAnswerKind.REFUSED ? (answer.itemsPlan ?? null) : null,
  };
}

export function startingOutcomeOf(answer: ServerAnswer): StartingOutcome {
  if (answer.kind === ServerAnswerKind.DONE) {
    return {
      kind: BulkOperationStartingOutcomeKind.STARTED,
      notice: null,
      shouldReloadProductList: true,
      canSendAgain: false,
    };
  }
  return {
    kind:
      answer.kind === ServerAnswerKind.REFUSED
        ? BulkOperationStartingOutcomeKind.REFUSED
        : BulkOperationStartingOutcomeKind.FAILED,
    notice: noticeOfFailedStart(answer),
    shouldReloadProductList: false,
    canSendAgain: canSendAgainAfter(answer),
  };
}

export function noticeOfFailedStart(answer: FailedServerAnswer): CustomerNotice {
  return answer.kind === ServerAnswerKind.REFUSED
    ? failureNoticeOf(answer)
    : noticeOfFailedAnswer(answer);
}

export function canSendAgainAfter({ kind }: Pick<ServerAnswer, 'kind'>): boolean {
  return kind === ServerAnswerKind.NOT_REACHED || kind === ServerAnswerKind.TOO_MANY_REQUESTS;
}
