import * as z from 'zod/mini';
import type { CategoryInferenceServer } from '#executor/jobs/categoryInference/categoryInferenceRun.ts';
import {
  CategoryInferenceKind,
  type CategoryInferenceRegistrationAnswer,
  CategoryInferenceRegistrationAnswerKind,
  type CategoryInferenceTarget,
  type CategoryInferenceTargetsAnswer,
  CategoryInferenceTargetsAnswerKind,
  type CategoryInferenceToRegister,
} from '#executor/jobs/shared/categoryInferenceKinds.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { idText, listOf, record } from '#shared/serverClient/serverRecords.ts';
import { checkNotDelivered, ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

const ACCOUNT_ABSENT_ERROR_NUMBER = 'E-INFERENCE-101';

export class SelvioCategoryInferenceServer
  extends ExecutorServerPort
  implements CategoryInferenceServer
{
  async readCategoryInferenceTargets(
    platformAccountId: string,
    limit: number,
  ): Promise<CategoryInferenceTargetsAnswer> {
    const operationId = 'read_category_inference_targets';
    const accountId = serverIdOf(operationId, 'platformAccountId', platformAccountId);
    const answer = await this.get(
      `api/platform-accounts/${accountId}/category-inference-targets/?limit=${limit}`,
    );
    if (answer.kind === ServerAnswerKind.DONE) {
      const targets = readDoneBody(operationId, answer, categoryInferenceTargets);
      for (const target of targets.categoryInferenceTargets) {
        checkInput(targets.categoryInferenceKind, target);
      }
      return { kind: CategoryInferenceTargetsAnswerKind.READ, ...targets };
    }
    const isAccountAbsent =
      answer.kind === ServerAnswerKind.NOT_ACCEPTED &&
      answer.httpStatus === 404 &&
      answer.errorNumber === ACCOUNT_ABSENT_ERROR_NUMBER;
    if (isAccountAbsent) {
      return { kind: CategoryInferenceTargetsAnswerKind.PLATFORM_ACCOUNT_ABSENT };
    }
    checkNotDelivered(operationId, answer);
    return { kind: CategoryInferenceTargetsAnswerKind.NOT_DELIVERED };
  }

  async registerCategoryInference({
    categoryInferenceInputHash,
    inferredBrandId,
    inferredCategoryIds,
    listingSettingId,
  }: CategoryInferenceToRegister): Promise<CategoryInferenceRegistrationAnswer> {
    const operationId = 'register_category_inference';
    const settingId = serverIdOf(operationId, 'listingSettingId', listingSettingId);
    const answer = await this.post(
      `api/listing-settings/${settingId}/register-category-inference/`,
      {
        category_inference_input_hash: categoryInferenceInputHash,
        inferred_category_ids: inferredCategoryIds,
        inferred_brand_id: inferredBrandId,
      },
    );
    switch (answer.kind) {
      case ServerAnswerKind.DONE:
        return { kind: CategoryInferenceRegistrationAnswerKind.REGISTERED };
      case ServerAnswerKind.SKIPPED:
        return { kind: CategoryInferenceRegistrationAnswerKind.SKIPPED };
      case ServerAnswerKind.REFUSED: {
        const { errorNumber } = answer;
        return { kind: CategoryInferenceRegistrationAnswerKind.REFUSED, errorNumber };
      }
      default:
        checkNotDelivered(operationId, answer);
        return { kind: CategoryInferenceRegistrationAnswerKind.NOT_DELIVERED };
    }
  }
}

const categoryInferenceTargets = record({
  categoryInferenceKind: z.pipe(
    z.enum([...Object.values(CategoryInferenceKind), 'NONE']),
    z.transform((kind) => (kind === 'NONE' ? null : kind)),
  ),
  categoryInferenceTargets: listOf(
    record({
      listingSettingId: idText,
      productId: idText,
      categoryInferenceInputHash: z.string(),
      imagePaths: listOf(z.string()),
      title: z.nullable(z.string()),
    }),
  ),
});

/** What is inferred from another input would not belong to the input's hash. */
function checkInput(
  categoryInferenceKind: CategoryInferenceKind | null,
  { imagePaths, listingSettingId, title }: CategoryInferenceTarget,
): void {
  const isOfKind =
    (categoryInferenceKind === CategoryInferenceKind.IMAGE && title === null) ||
    (categoryInferenceKind === CategoryInferenceKind.TITLE && imagePaths.length === 0);
  if (isOfKind) return;
  throw new CallerMistakeError(
    ServerPortErrorNumber.CATEGORY_INFERENCE_TARGET_INPUT_NOT_MATCHING_KIND,
    {
      categoryInferenceKind: categoryInferenceKind ?? 'NONE',
      listingSettingId,
      imagePathCount: imagePaths.length,
      hasTitle: title !== null,
    },
  );
}
