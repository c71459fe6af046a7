import {
  type NeedsSetting,
  unknownWordsOf,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import type { ContractMismatches } from '../screenServerPort.ts';

/** A word that this version doesn't know is logged once for each answer. */
export function logUnknownNeedsSettings(
  operationId: string,
  needsSettings: readonly NeedsSetting[],
  { logContractMismatch }: ContractMismatches,
): void {
  for (const serverText of new Set(needsSettings.flatMap(unknownWordsOf))) {
    logContractMismatch(
      new CallerMistakeError(ServerPortErrorNumber.UNKNOWN_NEEDS_SETTING_TEXT, {
        operationId,
        serverText,
      }),
    );
  }
}
