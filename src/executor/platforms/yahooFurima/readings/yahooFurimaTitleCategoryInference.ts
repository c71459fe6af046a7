import { candidatesWithoutBrandIdsOf } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  CategoryCandidates,
  TitleCategoryInferencePort,
} from '#executor/jobs/adapterPorts/researchPorts.ts';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooFurimaCategoryInferenceErrorNumber } from '#executor/platforms/yahooFurima/errors/yahooFurimaErrorNumber.ts';
import { sendAndRead } from '#executor/platforms/yahooFurima/requests/yahooFurimaExchangeReading.ts';
import {
  pageRequest,
  YahooFurimaEndpoint,
} from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { readEach } from './yahooFurimaAnswerReaders.ts';

export function titleCategoryInferenceRequestOf(title: string): PlatformRequest {
  // Half a surrogate pair, as a title cut in the middle of an emoji has it, can't be encoded.
  const encodedTitle = encodeURIComponent(title.toWellFormed());
  return pageRequest(
    YahooFurimaEndpoint.TITLE_CATEGORY_INFERENCE,
    `${marketplaceOrigins().yahooFurimaSecure}/api/v1/recommend/categories?title=${encodedTitle}&isWearItem=false`,
  );
}

export function inferredCategoryIdsOfRecommendedCategories(
  bodyText: string,
): readonly string[] | null {
  const categories = jsonObjectOf(bodyText)?.categories;
  if (!Array.isArray(categories)) return null;
  const categoryIds = readEach(categories, ({ id }) =>
    typeof id === 'number' && Number.isSafeInteger(id) && id > 0 ? String(id) : null,
  );
  return categoryIds && [...new Set(categoryIds)];
}

export class YahooFurimaTitleCategoryInference implements TitleCategoryInferencePort {
  readonly inferenceKind = CategoryInferenceKind.TITLE;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async inferCategoriesFromTitle(title: string): Promise<PlatformCallOutcome<CategoryCandidates>> {
    if (title.trim() === '') {
      throw new CallerMistakeError(YahooFurimaCategoryInferenceErrorNumber.TITLE_WITHOUT_TEXT, {
        titleLength: title.length,
      });
    }
    return sendAndRead(this.#session, titleCategoryInferenceRequestOf(title), ({ bodyText }) =>
      candidatesWithoutBrandIdsOf(inferredCategoryIdsOfRecommendedCategories(bodyText)),
    );
  }
}
