import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type {
  BodyObject,
  EveryFieldOf,
  ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import type { BodyReader, ContractMismatches } from '../screenServerPort.ts';
import { answerContentsOf } from './attentionAnswerContents.ts';
import { presentListOf } from './listReading.ts';

/** Undefined when the server left them out. */
export function presentAttentionsOf(
  object: BodyObject,
  name: string,
  reading: ServerBodyReading,
): readonly Attention[] | undefined {
  return presentListOf(object, name, reading, attentionOf);
}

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

const attentionOf: BodyReader<EveryFieldOf<Attention>> = (attention, reading) => ({
  kind: reading.openChoiceOf(attention, 'kind', AttentionKind),
  serverKindText: reading.textOf(attention, 'kind'),
  subjectKind: reading.openChoiceOf(attention, 'subject_kind', AttentionSubjectKind),
  subjectId: reading.integerOf(attention, 'subject_id'),
  platformAccountId: reading.nullableIntegerOf(attention, 'platform_account_id'),
  warningContentHash: reading.nullableTextOf(attention, 'warning_content_hash'),
  isFailureRetryable: reading.booleanOf(attention, 'is_failure_retryable'),
  ...answerContentsOf(attention, reading),
});
