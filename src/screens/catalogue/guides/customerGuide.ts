import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { SCREEN_OPERATION_BY_OPERATION_ID } from '#screens/catalogue/operations/screenOperationByOperationId.ts';
import { SERVER_MISTAKE_GUIDE_BY_SCREEN_OPERATION } from './guideByScreenOperation.ts';
import { inquiryLineOf, SERVER_MISTAKE_GUIDE_LAST_LINE } from './inquiryLine.ts';
import { SERVER_MISTAKE_TEXT_BY_ERROR_NUMBER } from './textByErrorNumber.ts';
import { type TextValues, withTextValues } from './textValues.ts';

export type ServerMistakeGuideSet = {
  readonly guideByScreenOperation: ReadonlyMap<string, string>;
  readonly screenOperationByOperationId: ReadonlyMap<string, string>;
  readonly textByErrorNumber: ReadonlyMap<string, string>;
  readonly lastLineTemplate: string;
  readonly unknownOperationLines: string;
};

export const UNKNOWN_OPERATION_GUIDE_LINES =
  '処理を完了できませんでした。\n時間をおいてから、再度お試しください。';

export const LISTED_SERVER_MISTAKE_GUIDES: ServerMistakeGuideSet = {
  guideByScreenOperation: new Map(Object.entries(SERVER_MISTAKE_GUIDE_BY_SCREEN_OPERATION)),
  screenOperationByOperationId: new Map(Object.entries(SCREEN_OPERATION_BY_OPERATION_ID)),
  textByErrorNumber: SERVER_MISTAKE_TEXT_BY_ERROR_NUMBER,
  lastLineTemplate: SERVER_MISTAKE_GUIDE_LAST_LINE,
  unknownOperationLines: UNKNOWN_OPERATION_GUIDE_LINES,
};

/** A failed call to the server, and the operation that it was for, if the call named one. */
export type ServerFailure = {
  readonly errorNumber: string;
  readonly screenOperation?: ScreenOperationReference;
  readonly operationId?: string;
  /** These win over the values that the screen operation carries. */
  readonly textValues?: TextValues;
};

/** Null when neither the number nor the operation has a text. */
export function serverMistakeGuideOf(
  failure: ServerFailure,
  guides: ServerMistakeGuideSet = LISTED_SERVER_MISTAKE_GUIDES,
): string | null {
  const operation = failedOperationOf(failure, guides);
  const values = { ...operation.textValues, ...presentValuesOf(failure.textValues) };
  const text = guides.textByErrorNumber.get(failure.errorNumber);
  if (text !== undefined) return withTextValues(text, values);
  const guide = guides.guideByScreenOperation.get(operation.operationName ?? '');
  return guide === undefined
    ? null
    : `${withTextValues(guide, values)}\n${inquiryLineOf(guides.lastLineTemplate, failure.errorNumber)}`;
}

/** A value that the failure leaves open does not take the operation's away. */
function presentValuesOf(values: TextValues = {}): TextValues {
  return Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined));
}

/** What the seller reads about a failed call to the server. */
export function failureGuideOf(
  failure: ServerFailure,
  guides: ServerMistakeGuideSet = LISTED_SERVER_MISTAKE_GUIDES,
): string {
  return (
    serverMistakeGuideOf(failure, guides) ??
    `${guides.unknownOperationLines}\n${inquiryLineOf(guides.lastLineTemplate, failure.errorNumber)}`
  );
}

/** The id counts only when the call named no screen operation, even one without a guide. */
function failedOperationOf(
  { screenOperation, operationId }: ServerFailure,
  guides: ServerMistakeGuideSet,
): { readonly operationName?: string | undefined; readonly textValues?: TextValues } {
  if (typeof screenOperation === 'object') return screenOperation;
  return {
    operationName:
      screenOperation ??
      (operationId === undefined
        ? undefined
        : guides.screenOperationByOperationId.get(operationId)),
  };
}
