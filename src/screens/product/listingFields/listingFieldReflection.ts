import { LISTING_FIELD_INPUTS_BY_PLATFORM } from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
import {
  ReflectionOutcome,
  TargetValueState,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type {
  FieldReflection,
  ListingFieldReflectionPort,
} from '#screens/server/listingFields/listingFieldReflectionServer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';

/** The fields whose value is carried over to the product's other marketplaces. */
export const REFLECTED_FIELD_NAMES: readonly string[] = ['brand', 'size'];

export enum ReflectionTrigger {
  /** Fills empty fields alone. */
  AFTER_SAVING = 'AFTER_SAVING',
  /** Replaces what was chosen elsewhere. */
  BY_BUTTON = 'BY_BUTTON',
}

export enum ReflectionLineKind {
  SET = 'SET',
  UNCHANGED = 'UNCHANGED',
  NOT_SET = 'NOT_SET',
  FAILED = 'FAILED',
}

/** What became of one marketplace's field. */
export type ReflectionLine =
  | {
      readonly kind: Exclude<ReflectionLineKind, ReflectionLineKind.FAILED>;
      readonly text: string;
    }
  | { readonly kind: ReflectionLineKind.FAILED; readonly notice: CustomerNotice };

export type TargetReflection = FieldReflection['targetReflections'][number];

type ReflectionContext = {
  readonly reflectionPort: ListingFieldReflectionPort;
  readonly editListingFields: ListingScreenServerPort['editListingFields'];
  /** The seller has chosen a value there since the reflection began. */
  readonly isChosenSince: (listingSettingId: number, fieldName: string) => boolean;
};

/** The marketplace whose field was set. */
export type ReflectionSource = {
  readonly listingSettingId: number;
  readonly platformCode: string;
  readonly platformName: string;
};

/** Never rejects as long as the context doesn't. */
export async function reflectFieldToOtherPlatforms(
  { reflectionPort, editListingFields, isChosenSince }: ReflectionContext,
  { listingSettingId, platformCode, platformName }: ReflectionSource,
  fieldName: string,
  trigger: ReflectionTrigger,
): Promise<readonly ReflectionLine[]> {
  const answer = await reflectionPort.readFieldReflection(listingSettingId, fieldName);
  if (answer.kind !== ServerAnswerKind.DONE) {
    return [failedLineOf(noticeOfFailedAnswer(answer, { platformName }))];
  }
  const reflection: FieldReflection = {
    ...answer.doneBody,
    targetReflections: answer.doneBody.targetReflections.filter(
      ({ listingSettingId: targetId }) =>
        trigger === ReflectionTrigger.BY_BUTTON || !isChosenSince(targetId, fieldName),
    ),
  };
  if (trigger === ReflectionTrigger.BY_BUTTON) {
    const label = listingFieldLabelOf(platformCode, fieldName);
    if (reflection.sourceName === null) {
      return [notSetLineOf(`${label}が未設定のため、ほかのフリマに設定できません。`)];
    }
    if (reflection.targetReflections.length === 0) {
      return [notSetLineOf(`ほかに${label}を設定できるフリマがありません。`)];
    }
  }
  const failureNotices = new Map<number, CustomerNotice>();
  await Promise.all(
    reflectionWritesOf(reflection, trigger).map(async ({ target, fieldValues }) => {
      const written = await editListingFields(target.listingSettingId, fieldValues);
      if (written.kind === ServerAnswerKind.DONE) return;
      const { platformName } = target;
      failureNotices.set(target.listingSettingId, noticeOfFailedAnswer(written, { platformName }));
    }),
  );
  return reflectionLinesOf(reflection, trigger, failureNotices);
}

/** A cleared field, one set to none, and an identifier that only one marketplace knows stay there. */
export function reflectedFieldNamesOfSaving(fieldValues: ListingFieldValues): readonly string[] {
  return REFLECTED_FIELD_NAMES.filter((fieldName) => isReflectable(fieldValues[fieldName]));
}

/** Only what is saved can be carried over. */
export function isReflectionOffered(
  fieldName: string,
  savedValue: unknown,
  enteredText: string,
): boolean {
  return (
    REFLECTED_FIELD_NAMES.includes(fieldName) &&
    isReflectable(savedValue) &&
    String(savedValue) === enteredText
  );
}

export function reflectionWritesOf(
  { fieldName, targetReflections }: FieldReflection,
  trigger: ReflectionTrigger,
): readonly { readonly target: TargetReflection; readonly fieldValues: ListingFieldValues }[] {
  const isWritten = ({ targetValueState }: TargetReflection) =>
    trigger === ReflectionTrigger.AFTER_SAVING
      ? targetValueState === TargetValueState.EMPTY
      : targetValueState !== TargetValueState.SAME_VALUE;
  return targetReflections
    .filter((target) => hasSameValue(target) && isWritten(target))
    .map((target) => ({ target, fieldValues: { [fieldName]: target.listingFieldValue } }));
}

export function listingFieldLabelOf(platformCode: string, fieldName: string | null): string {
  const inputs = LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [];
  return inputs.find((input) => input.fieldName === fieldName)?.label ?? 'この項目';
}

/** After saving, nothing is told of marketplaces that have a value already. */
export function reflectionLinesOf(
  reflection: FieldReflection,
  trigger: ReflectionTrigger,
  failureNoticeByListingSettingId: ReadonlyMap<number, CustomerNotice>,
): readonly ReflectionLine[] {
  return reflection.targetReflections
    .filter(
      ({ targetValueState }) =>
        trigger === ReflectionTrigger.BY_BUTTON || targetValueState === TargetValueState.EMPTY,
    )
    .map((target) => {
      const failureNotice = failureNoticeByListingSettingId.get(target.listingSettingId);
      return failureNotice ? failedLineOf(failureNotice) : lineOf(reflection, target);
    });
}

function lineOf(
  { fieldName, sourceName }: FieldReflection,
  target: TargetReflection,
): ReflectionLine {
  const { platformCode, platformName, outcome, dependsOnFieldName } = target;
  const label = listingFieldLabelOf(platformCode, fieldName);
  const placeText = `${platformName}の${label}`;
  const dependedOnLabel = listingFieldLabelOf(platformCode, dependsOnFieldName);
  if (hasSameValue(target)) {
    const valueText = `「${target.reflectedName ?? sourceName ?? target.listingFieldValue}」`;
    return target.targetValueState === TargetValueState.SAME_VALUE
      ? {
          kind: ReflectionLineKind.UNCHANGED,
          text: `${placeText}は${valueText}で設定済みです。`,
        }
      : { kind: ReflectionLineKind.SET, text: `${placeText}に${valueText}を設定しました。` };
  }
  switch (outcome) {
    case ReflectionOutcome.AMBIGUOUS:
      return notSetLineOf(
        `${platformName}には同じ名前の${label}が${target.matchingCount}件あるため、設定しませんでした。${placeText}の欄で選んでください。`,
      );
    case ReflectionOutcome.WAITING_FOR_FIELD:
      return notSetLineOf(
        `${platformName}の${dependedOnLabel}が未設定のため、${label}を設定しませんでした。${dependedOnLabel}を選んでから、再度お試しください。`,
      );
    case ReflectionOutcome.FIELD_NOT_USED:
      return notSetLineOf(
        `${platformName}の今の${dependedOnLabel}には${label}の欄がないため、設定しませんでした。`,
      );
    case ReflectionOutcome.REFLECTABLE:
    case ReflectionOutcome.NO_MATCH:
      return notSetLineOf(
        `${platformName}に同じ${label}が見つからないため、設定しませんでした。${placeText}の欄で選んでください。`,
      );
  }
}

/** Whether the server has named the value that means the same there: writing null would empty the field. */
function hasSameValue({ outcome, listingFieldValue }: TargetReflection): boolean {
  return outcome === ReflectionOutcome.REFLECTABLE && listingFieldValue !== null;
}

function isReflectable(value: unknown): value is string | number {
  return (typeof value === 'string' && value !== '') || typeof value === 'number';
}

function notSetLineOf(text: string): ReflectionLine {
  return { kind: ReflectionLineKind.NOT_SET, text };
}

function failedLineOf(notice: CustomerNotice): ReflectionLine {
  return { kind: ReflectionLineKind.FAILED, notice };
}
