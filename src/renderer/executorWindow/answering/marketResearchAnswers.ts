import { PlatformBrandsForScreenRefusal } from '#executor/jobs/screenServices/platformBrandsForScreen.ts';
import { MarketResearchForScreenRefusal } from '#executor/jobs/screenServices/screenCallRefusals.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { MarketResearchNotReadReason } from '#executor/requests/marketResearchRequest.ts';
import { PlatformBrandsNotReadReason } from '#executor/requests/platformBrandsRequest.ts';
import type { AnswersByKind } from './executorRequestAnswers.ts';
import { notReadAnswerOf, notSucceededAnswerOf } from './notReadAnswers.ts';

const RESEARCH_REFUSAL_ANSWERS = {
  [MarketResearchForScreenRefusal.PLATFORM_NOT_LOGGED_IN]: notReadAnswerOf(
    MarketResearchNotReadReason.PLATFORM_NOT_LOGGED_IN,
    AssemblyErrorNumber.PLATFORM_NOT_LOGGED_IN_FOR_MARKET_RESEARCH,
  ),
  [MarketResearchForScreenRefusal.LOGIN_BEING_CHECKED]: notReadAnswerOf(
    MarketResearchNotReadReason.LOGIN_BEING_CHECKED,
    AssemblyErrorNumber.LOGIN_BEING_CHECKED_FOR_MARKET_RESEARCH,
  ),
  [MarketResearchForScreenRefusal.MARKET_RESEARCH_ABSENT]: notReadAnswerOf(
    MarketResearchNotReadReason.MARKET_RESEARCH_ABSENT,
    AssemblyErrorNumber.MARKET_RESEARCH_ABSENT_FOR_PLATFORM,
  ),
} as const;

const BRANDS_REFUSAL_ANSWERS = {
  [PlatformBrandsForScreenRefusal.BRAND_LIST_READING_ABSENT]: {
    isRead: false,
    notReadReason: PlatformBrandsNotReadReason.BRAND_LIST_READING_ABSENT,
    errorNumber: AssemblyErrorNumber.BRAND_LIST_READING_ABSENT_FOR_PLATFORM.number,
  },
  [PlatformBrandsForScreenRefusal.PLATFORM_NOT_LOGGED_IN]: {
    isRead: false,
    notReadReason: PlatformBrandsNotReadReason.PLATFORM_NOT_LOGGED_IN,
    errorNumber: AssemblyErrorNumber.PLATFORM_NOT_LOGGED_IN_FOR_BRAND_LIST.number,
  },
} as const;

export const MARKET_RESEARCH_ANSWERS: AnswersByKind<
  | ExecutorRequestKind.READ_MARKET_RESEARCH_PLATFORMS
  | ExecutorRequestKind.RESEARCH_MARKET
  | ExecutorRequestKind.READ_PLATFORM_BRANDS
> = {
  [ExecutorRequestKind.READ_MARKET_RESEARCH_PLATFORMS]: ({ screenOperations }) => ({
    marketResearchPlatforms: screenOperations.listMarketResearchPlatforms(),
  }),
  [ExecutorRequestKind.RESEARCH_MARKET]: async ({ screenOperations }, request) => {
    const { photo, platformCode, productCondition } = request;
    const research = { platformCode, photo, productCondition };
    const outcome = await screenOperations.researchMarketForScreen(research);
    if (!outcome.isCalled) return { marketResearch: RESEARCH_REFUSAL_ANSWERS[outcome.refusal] };
    const { platformCallOutcome } = outcome;
    if (!platformCallOutcome.isSucceeded) {
      const reason = MarketResearchNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED;
      return { marketResearch: notSucceededAnswerOf(reason, platformCallOutcome.triage) };
    }
    const soldListings = platformCallOutcome.succeededValue.map((listing) => ({
      ...listing,
      soldAt: listing.soldAt?.toISOString() ?? null,
    }));
    return { marketResearch: { isRead: true, soldListings } };
  },
  [ExecutorRequestKind.READ_PLATFORM_BRANDS]: async ({ screenOperations }, { platformCode }) => {
    const outcome = await screenOperations.readPlatformBrandsForScreen(platformCode);
    if (!outcome.isCalled) return { platformBrands: BRANDS_REFUSAL_ANSWERS[outcome.refusal] };
    const { platformCallOutcome } = outcome;
    return {
      platformBrands: platformCallOutcome.isSucceeded
        ? { isRead: true, platformBrands: platformCallOutcome.succeededValue }
        : {
            isRead: false,
            notReadReason: PlatformBrandsNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED,
            errorNumber: platformCallOutcome.triage.errorNumber,
          },
    };
  },
};
