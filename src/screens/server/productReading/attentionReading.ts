import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import type { ContractMismatches } from '../screenServerPort.ts';

/** A kind that this version doesn't know is logged once for each answer. */
export function logUnknownAttentionKinds(
  operationId: string,
  attentions: readonly Pick<Attention, 'kind' | 'serverKindText'>[],
  { logContractMismatch }: ContractMismatches,
): void {
  const unknownTexts = attentions
    .filter(({ kind }) => kind === null)
    .map(({ serverKindText }) => serverKindText);
  for (const serverKindText of new Set(unknownTexts)) {
    logContractMismatch(
      new CallerMistakeError(ServerPortErrorNumber.UNKNOWN_ATTENTION_KIND, {
        operationId,
        serverKindText,
      }),
    );
  }
}
