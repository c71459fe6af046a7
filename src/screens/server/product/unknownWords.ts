import {
  type NeedsSetting,
  unknownWordsOf,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import type { ContractMismatches } from '../screenServerPort.ts';

const { UNKNOWN_ATTENTION_KIND, UNKNOWN_NEEDS_SETTING_TEXT } = ServerPortErrorNumber;

/** A word that this version doesn't know is logged once for each answer. */
export function logUnknownWords(
  operationId: string,
  {
    attentions = [],
    needsSettings = [],
  }: {
    readonly attentions?: readonly Pick<Attention, 'kind' | 'serverKindText'>[] | undefined;
    readonly needsSettings?: readonly NeedsSetting[] | undefined;
  },
  { logContractMismatch }: ContractMismatches,
): void {
  const unknownAttentions = attentions.filter(({ kind }) => kind === null);
  for (const serverKindText of new Set(unknownAttentions.map((one) => one.serverKindText))) {
    logContractMismatch(
      new CallerMistakeError(UNKNOWN_ATTENTION_KIND, { operationId, serverKindText }),
    );
  }
  for (const serverText of new Set(needsSettings.flatMap(unknownWordsOf))) {
    logContractMismatch(
      new CallerMistakeError(UNKNOWN_NEEDS_SETTING_TEXT, { operationId, serverText }),
    );
  }
}
