import {
  PlatformErrorNumber,
  PlatformSessionErrorNumber,
} from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { PlatformResponseMeaning } from './platformTriage.ts';

export enum ResponseBodyConditionKind {
  FIELD_EQUALS = 'FIELD_EQUALS',
  FIELD_INCLUDES = 'FIELD_INCLUDES',
  BODY_TEXT_EQUALS = 'BODY_TEXT_EQUALS',
  BODY_TEXT_INCLUDES = 'BODY_TEXT_INCLUDES',
  BODY_TEXT_EXCLUDES = 'BODY_TEXT_EXCLUDES',
}

/** Names from the parsed body inwards; a list on the way stands for each of its elements. */
export type BodyPath = readonly string[];

export type ResponseBodyCondition =
  | {
      readonly kind: ResponseBodyConditionKind.FIELD_EQUALS;
      readonly fieldPath: BodyPath;
      readonly matchingValue: FieldValue;
    }
  | {
      readonly kind: ResponseBodyConditionKind.FIELD_INCLUDES;
      readonly fieldPath: BodyPath;
      readonly includedText: string;
    }
  | {
      readonly kind: ResponseBodyConditionKind.BODY_TEXT_EQUALS;
      /** May be empty: an answer without a body. */
      readonly matchingText: string;
    }
  | {
      readonly kind: ResponseBodyConditionKind.BODY_TEXT_INCLUDES;
      readonly includedText: string;
      /** The text is what the marketplace tells the seller. */
      readonly isPlatformMessage?: boolean;
    }
  | {
      readonly kind: ResponseBodyConditionKind.BODY_TEXT_EXCLUDES;
      readonly excludedText: string;
    };

const { BODY_TEXT_EQUALS, BODY_TEXT_EXCLUDES, BODY_TEXT_INCLUDES, FIELD_EQUALS, FIELD_INCLUDES } =
  ResponseBodyConditionKind;

type FieldValue = string | number | boolean | null;

export const fieldEquals = (fieldPath: BodyPath, matchingValue: FieldValue) =>
  ({ kind: FIELD_EQUALS, fieldPath, matchingValue }) as const;
export const fieldIncludes = (fieldPath: BodyPath, includedText: string) =>
  ({ kind: FIELD_INCLUDES, fieldPath, includedText }) as const;
export const bodyEquals = (matchingText: string) =>
  ({ kind: BODY_TEXT_EQUALS, matchingText }) as const;
export const bodyIncludes = (includedText: string) =>
  ({ kind: BODY_TEXT_INCLUDES, includedText }) as const;
export const bodyExcludes = (excludedText: string) =>
  ({ kind: BODY_TEXT_EXCLUDES, excludedText }) as const;

/** Where a marketplace's answer tells its error. The other paths begin at the error. */
type ErrorBodyReading = {
  readonly errorListPath: BodyPath;
  readonly errorCodePaths: readonly BodyPath[];
  readonly platformMessagePaths: readonly BodyPath[];
  readonly detailMessagePaths?: readonly BodyPath[];
};

export type KnownErrorResponse = {
  readonly errorNumber: string;
  readonly meaning: PlatformResponseMeaning;
  readonly endpoints: readonly string[];
  readonly httpStatuses: readonly number[];
  /** All of them hold. */
  readonly bodyConditions: readonly ResponseBodyCondition[];
  readonly redirectLocationIncludes?: string;
  /** Names the recorded answer that the row was written from. */
  readonly captureSection: string;
  readonly customerGuide?: string;
};

export type PlatformTriageTable = {
  readonly platformCode: string;
  readonly endpoints: readonly string[];
  /** The first one that finds an error is used. */
  readonly bodyReadings: readonly ErrorBodyReading[];
  /** For marketplaces that tell their refusals in a page. */
  readonly platformMessageReadingOfPage?: (bodyText: string) => string | null;
  readonly knownErrorResponses: readonly KnownErrorResponse[];
  readonly endedLogin?: EndedLogin;
};

/** What the marketplace answers to every request once the login has ended. Rows are tried first. */
export type EndedLogin = {
  readonly errorNumber: string;
  /** Either all of them hold, or the answer leads to the page to log in on. */
  readonly bodyConditions: readonly [ResponseBodyCondition, ...ResponseBodyCondition[]];
  readonly isLoginPage?: (address: URL) => boolean;
};

const soundTables = new WeakSet<PlatformTriageTable>();

/** Throws for a table that would misread answers. */
export function checkPlatformTriageTable(table: PlatformTriageTable): void {
  if (soundTables.has(table)) return;
  const fault = table.knownErrorResponses.map((row) => faultOfRow(row, table)).find(Boolean);
  if (fault) {
    throw new CallerMistakeError(PlatformSessionErrorNumber.TRIAGE_TABLE_MALFORMED, {
      platformCode: table.platformCode,
      fault,
    });
  }
  soundTables.add(table);
}

const GENERAL_ERROR_NUMBERS: readonly string[] = Object.values(PlatformErrorNumber).map(
  ({ number }) => number,
);

const MEANINGS_OF_NO_ROW: readonly PlatformResponseMeaning[] = [
  PlatformResponseMeaning.RESPONSE_CHANGED,
  PlatformResponseMeaning.NETWORK,
  PlatformResponseMeaning.UNKNOWN,
];

function faultOfRow(row: KnownErrorResponse, table: PlatformTriageTable): string | null {
  const { errorNumber, meaning, endpoints, httpStatuses, bodyConditions } = row;
  const fault = (what: string): string => `${errorNumber}: ${what}`;

  if (!/^E-PLATFORM-\d{3}$/.test(errorNumber)) return fault('番号が E-PLATFORM- と 3 桁でない');
  if (GENERAL_ERROR_NUMBERS.includes(errorNumber)) return fault('全フリマ共通の番号を使っている');
  if (table.knownErrorResponses.some((one) => one !== row && one.errorNumber === errorNumber)) {
    return fault('同じ番号の行が 2 つ以上ある');
  }
  if (MEANINGS_OF_NO_ROW.includes(meaning)) return fault(`行に書けない意味（${meaning}）`);
  if (httpStatuses.includes(429)) return fault('HTTP 429 の行がある');
  const undeclared = endpoints.find((endpoint) => !table.endpoints.includes(endpoint));
  if (undeclared !== undefined) return fault(`表の endpoints に無い口（${undeclared}）`);
  if ([row.redirectLocationIncludes, ...bodyConditions.map(searchedTextOf)].includes('')) {
    return fault('探す文字が空');
  }
  if (
    meaning === PlatformResponseMeaning.AUTHENTICATION &&
    bodyConditions.length === 0 &&
    row.redirectLocationIncludes === undefined
  ) {
    return fault('HTTP の状態だけでログインの失敗とみなしている');
  }
  return null;
}

function searchedTextOf(condition: ResponseBodyCondition): string | undefined {
  switch (condition.kind) {
    case ResponseBodyConditionKind.FIELD_INCLUDES:
    case ResponseBodyConditionKind.BODY_TEXT_INCLUDES:
      return condition.includedText;
    case ResponseBodyConditionKind.BODY_TEXT_EXCLUDES:
      return condition.excludedText;
    case ResponseBodyConditionKind.FIELD_EQUALS:
    case ResponseBodyConditionKind.BODY_TEXT_EQUALS:
      return undefined;
  }
}
