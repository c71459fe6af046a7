export type RouteAnswer = {
  readonly httpStatus: number;
  /** JSON, or the bytes of a file. */
  readonly body: unknown;
  readonly headers?: Readonly<Record<string, string>>;
};

/**
 * Thrown wherever a handler notices that it can't do what it was asked. What it had changed by then is
 * forgotten.
 */
export class Refusal extends Error {
  readonly answer: RouteAnswer;
  /** What stands beside the reason, where the seller's data is the reason. */
  readonly details: Readonly<Record<string, unknown>> | null;

  constructor(answer: RouteAnswer, details: Refusal['details'] = null) {
    super(`${answer.httpStatus} ${JSON.stringify(answer.body)}`);
    this.answer = answer;
    this.details = details;
  }
}

/** The seller's data does not allow it. */
export function refused(
  refusalReason: string,
  errorNumber: string,
  details: Readonly<Record<string, unknown>> = {},
): Refusal {
  const reason = { answer: 'REFUSED', refusal_reason: refusalReason, error_number: errorNumber };
  return new Refusal({ httpStatus: 409, body: { ...reason, ...details } }, details);
}

/** Of a report that comes too late: somebody else has the task, or it is settled. */
export function skipped(): Refusal {
  return new Refusal({ httpStatus: 409, body: { answer: 'SKIPPED' } });
}

export function notAccepted(
  httpStatus: number,
  errorNumber: string,
  details: Readonly<Record<string, unknown>> = {},
): Refusal {
  return new Refusal({ httpStatus, body: { error_number: errorNumber, ...details } });
}
