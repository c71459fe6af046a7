export enum ErrorCategory {
  CALLER_MISTAKE = 'CALLER_MISTAKE',
  TRANSIENT_FAILURE = 'TRANSIENT_FAILURE',
  OPERATION_REFUSED = 'OPERATION_REFUSED',
  UNDELIVERED_REPORT = 'UNDELIVERED_REPORT',
  USER_CORRECTABLE_INPUT = 'USER_CORRECTABLE_INPUT',
  PLATFORM_RESPONSE_IRREGULARITY = 'PLATFORM_RESPONSE_IRREGULARITY',
}

/** One line of an error table. Numbers are unique in the application and never used again. */
export type ErrorNumberEntry = {
  readonly number: `E-${string}`;
  readonly category: ErrorCategory;
  /** For developers, with `{name}` placeholders. */
  readonly whatHappened: string;
  /** For developers, with `{name}` placeholders. */
  readonly howToFix: string;
  /** For the seller. */
  readonly customerGuide: string;
};

/** Begins a customer guide whose wording is not settled. Whoever shows the guide removes it. */
export const UNCONFIRMED_GUIDE_PREFIX = '未確定: ';

export type ErrorMessageValues = Readonly<Record<string, unknown>>;

/** Fills `{name}` placeholders; one without a value stays as written. */
export function fillErrorText(text: string, values: ErrorMessageValues): string {
  return text.replace(/\{([\p{L}\p{Nd}_]+)\}/gu, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? textOfValue(values[name]) : placeholder,
  );
}

function textOfValue(value: unknown): string {
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

export class SelvioError extends Error {
  // Set as texts, so that the names survive minifying.
  override readonly name: string = 'SelvioError';
  readonly errorNumber: string;
  readonly category: ErrorCategory;
  readonly messageValues: ErrorMessageValues;

  constructor(entry: ErrorNumberEntry, values: ErrorMessageValues = {}) {
    super(
      `${entry.number} ${fillErrorText(entry.whatHappened, values)}。${fillErrorText(entry.howToFix, values)}`,
    );
    this.errorNumber = entry.number;
    this.category = entry.category;
    this.messageValues = values;
  }
}

/** One part of the application broke its contract with another. Thrown, never returned. */
export class CallerMistakeError extends SelvioError {
  override readonly name: string = 'CallerMistakeError';
}
