import {
  type BodyPath,
  type ResponseBodyCondition,
  ResponseBodyConditionKind,
} from './platformTriageTable.ts';

export type ReceivedBody = {
  readonly bodyText: string;
  /** Undefined when the text is not JSON. */
  readonly parsedBody: unknown;
};

export function valuesAtBodyPath(value: unknown, path: BodyPath): readonly unknown[] {
  return path.reduce<readonly unknown[]>(
    (values, name) =>
      values.flatMap((one) =>
        typeof one === 'object' && one !== null && Object.hasOwn(one, name)
          ? openedValuesOf((one as Record<string, unknown>)[name]) // hasOwn found the name
          : [],
      ),
    value === undefined ? [] : openedValuesOf(value),
  );
}

export function isBodyConditionMet(condition: ResponseBodyCondition, body: ReceivedBody): boolean {
  switch (condition.kind) {
    case ResponseBodyConditionKind.FIELD_EQUALS:
      return valuesAtBodyPath(body.parsedBody, condition.fieldPath).includes(
        condition.matchingValue,
      );
    case ResponseBodyConditionKind.FIELD_INCLUDES:
      return valuesAtBodyPath(body.parsedBody, condition.fieldPath).some(
        (value) => typeof value === 'string' && value.includes(condition.includedText),
      );
    case ResponseBodyConditionKind.BODY_TEXT_EQUALS:
      return body.bodyText === condition.matchingText;
    case ResponseBodyConditionKind.BODY_TEXT_INCLUDES:
      return body.bodyText.includes(condition.includedText);
    case ResponseBodyConditionKind.BODY_TEXT_EXCLUDES:
      return !body.bodyText.includes(condition.excludedText);
  }
}

function openedValuesOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value.flatMap(openedValuesOf) : [value];
}
