import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  CategoryCandidates,
  ImageCategoryInferencePort,
} from '#executor/jobs/adapterPorts/researchPorts.ts';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  MultipartFilePlacement,
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { isJsonObject, jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { RakumaCategoryInferenceErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';

import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

export const RAKUMA_MAX_IMAGES_TO_TRY = 5;

export class RakumaImageCategoryInference implements ImageCategoryInferencePort {
  readonly inferenceKind = CategoryInferenceKind.IMAGE;
  readonly maxImagesToTry = RAKUMA_MAX_IMAGES_TO_TRY;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async inferCategoriesFromImage(
    photo: ImageToSend,
  ): Promise<PlatformCallOutcome<CategoryCandidates>> {
    const { displayOrder, fileBytes, fileName } = photo;
    if (fileBytes.length === 0) {
      throw new CallerMistakeError(RakumaCategoryInferenceErrorNumber.PHOTO_WITHOUT_BYTES, {
        fileName,
        displayOrder,
      });
    }
    return sendAndRead(
      this.#session,
      imageCategoryInferenceRequestOf(photo),
      categoryInferenceCandidatesOfProductSuggestions,
    );
  }
}

export function imageCategoryInferenceRequestOf({
  contentType,
  fileBytes,
  fileName,
}: Pick<ImageToSend, 'contentType' | 'fileBytes' | 'fileName'>): PlatformRequest {
  return {
    platformCode: 'RAKUMA',
    endpoint: RakumaEndpoint.IMAGE_CATEGORY_INFERENCE,
    method: PlatformRequestMethod.POST,
    url: `${marketplaceOrigins().rakumaInterface}/api/image_recognition/product_suggestions`,
    headers: { accept: '*/*' },
    body: {
      kind: PlatformRequestBodyKind.MULTIPART,
      filePlacement: MultipartFilePlacement.AFTER_FORM_FIELDS,
      formFields: [],
      files: [{ fieldName: 'image', fileName, contentType, fileBytes }],
    },
    sendingContext: SendingContext.WITHOUT_CREDENTIALS,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 60_000,
  };
}

/** One product without a category makes the answer unreadable. */
export function categoryInferenceCandidatesOfProductSuggestions(
  answerText: string,
): CategoryCandidates | null {
  const products = jsonObjectOf(answerText)?.products;
  if (!Array.isArray(products)) return null;
  const suggestions = products.map((product: unknown) => {
    const info = isJsonObject(product) ? product.item_info : null;
    return isJsonObject(info)
      ? { categoryId: idTextOf(info.category_id), brandId: idTextOf(info.brand_id) }
      : { categoryId: null, brandId: null };
  });
  const categoryIds = suggestions
    .map(({ categoryId }) => categoryId)
    .filter((categoryId) => categoryId !== null);
  if (categoryIds.length < suggestions.length) return null;
  return {
    inferredCategoryIds: [...new Set(categoryIds)],
    candidateBrandIds: suggestions.map(({ brandId }) => brandId),
  };
}

function idTextOf(value: unknown): string | null {
  return typeof value === 'number' && Number.isSafeInteger(value) && value > 0
    ? String(value)
    : null;
}
