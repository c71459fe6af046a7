import {
  type NeedsSetting,
  NeedsSettingKind,
  NeedsSettingReason,
  NeedsSettingSubjectKind,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { BodyObject, ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import type { BodyReader, ContractMismatches } from '../screenServerPort.ts';
import { presentListOf } from './listReading.ts';

/** Undefined when the server left them out. */
export function presentNeedsSettingsOf(
  object: BodyObject,
  name: string,
  reading: ServerBodyReading,
): readonly NeedsSetting[] | undefined {
  return presentListOf(object, name, reading, needsSettingOf);
}

/** A text that this version doesn't know is logged once for each answer. */
export function logUnknownNeedsSettings(
  operationId: string,
  needsSettings: readonly NeedsSetting[],
  { logContractMismatch }: ContractMismatches,
): void {
  for (const serverText of new Set(needsSettings.flatMap(unknownTextsOf))) {
    logContractMismatch(
      new CallerMistakeError(ServerPortErrorNumber.UNKNOWN_NEEDS_SETTING_TEXT, {
        operationId,
        serverText,
      }),
    );
  }
}

const needsSettingOf: BodyReader<NeedsSetting> = (setting, reading) => {
  const words = {
    kind: reading.openChoiceOf(setting, 'kind', NeedsSettingKind),
    serverKindText: reading.textOf(setting, 'kind'),
    reasons: reading.textListOf(setting, 'reasons').map((serverReasonText) => ({
      reason: reading.openChoiceOf({ reason: serverReasonText }, 'reason', NeedsSettingReason),
      serverReasonText,
    })),
  };
  return {
    ...words,
    subjectKind: reading.openChoiceOf(setting, 'subject_kind', NeedsSettingSubjectKind),
    subjectId: reading.integerOf(setting, 'subject_id'),
    unknownTextErrorNumber:
      unknownTextsOf(words).length > 0
        ? ServerPortErrorNumber.UNKNOWN_NEEDS_SETTING_TEXT.number
        : null,
  };
};

function unknownTextsOf({
  kind,
  reasons,
  serverKindText,
}: Pick<NeedsSetting, 'kind' | 'serverKindText' | 'reasons'>): readonly string[] {
  return [
    ...(kind === null ? [serverKindText] : []),
    ...reasons
      .filter(({ reason }) => reason === null)
      .map(({ serverReasonText }) => serverReasonText),
  ];
}
