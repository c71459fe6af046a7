import type { JobExecutor } from '#executor/jobs/executor/jobExecutor.ts';
import type { ScreenOperationsOfExecutor } from '#executor/jobs/executor/screenOperations.ts';
import type {
  ExecutorRequest,
  ExecutorRequestAnswer,
  ExecutorRequestKind,
} from '#executor/requests/executorRequestPolicy.ts';

/** What the answering uses of the job executor. */
export type AskedExecutor = Pick<
  JobExecutor,
  | 'isRefusingNewWork'
  | 'isRunning'
  | 'repeatServerReadAtNextConfirmation'
  | 'requestConfirmationNow'
  | 'start'
  | 'untilStartIsDecided'
> & {
  readonly screenOperations: Pick<ScreenOperationsOfExecutor, keyof ScreenOperationsOfExecutor>;
};

export type RequestOfKind<Kind extends ExecutorRequestKind> = Extract<
  ExecutorRequest,
  { readonly requestKind: Kind }
>;

/** What an answer carries beside its kind. */
export type AnswerFields<Kind extends ExecutorRequestKind> = Omit<
  Extract<ExecutorRequestAnswer<Kind>, { readonly isAnswered: true }>,
  'isAnswered' | 'requestKind'
>;

export type AnswersByKind<Kinds extends ExecutorRequestKind> = {
  readonly [Kind in Kinds]: (
    executor: AskedExecutor,
    request: RequestOfKind<Kind>,
  ) => AnswerFields<Kind> | Promise<AnswerFields<Kind>>;
};
