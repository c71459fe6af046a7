import type * as z from 'zod/mini';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerPortErrorNumber } from './serverPortErrorNumber.ts';

/** A JSON object of an answer. */
export type BodyObject = Readonly<Record<string, unknown>>;

export function isBodyObject(value: unknown): value is BodyObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** For an answer whose body tells nothing. */
export function readNothing(): null {
  return null;
}

/**
 * Reads one answer's body. A value that isn't as described throws `SERVER_ANSWER_NOT_MATCHING_CONTRACT`;
 * fields that nobody asks for may be anything.
 */
export class ServerBodyReading {
  readonly #operationId: string;
  readonly #httpStatus: number;

  constructor(operationId: string, httpStatus: number) {
    this.#operationId = operationId;
    this.#httpStatus = httpStatus;
  }

  read<Value>(description: z.ZodMiniType<Value, unknown>, value: unknown, name?: string): Value {
    const reading = description.safeParse(value, { reportInput: true });
    if (reading.success) return reading.data;
    throw new CallerMistakeError(ServerPortErrorNumber.SERVER_ANSWER_NOT_MATCHING_CONTRACT, {
      operationId: this.#operationId,
      httpStatus: this.#httpStatus,
      mismatch: mismatchOf(reading.error, name),
    });
  }
}

/** Tells the first thing that is not as described. The reading has to report its input. */
export function mismatchOf({ issues: [issue] }: z.core.$ZodError, name?: string): string {
  const path = [...(name === undefined ? [] : [name]), ...(issue?.path ?? [])];
  return `${path.join('.')} が ${expectedBy(issue)} でない（${JSON.stringify(issue?.input)}）`;
}

function expectedBy(issue: z.core.$ZodIssue | undefined): string {
  if (issue && 'values' in issue) return `${issue.values.join('・')} のどれか`;
  return String(issue && 'expected' in issue ? issue.expected : issue?.code);
}
