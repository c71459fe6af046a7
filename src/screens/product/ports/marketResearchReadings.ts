import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import type { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import type { marketResearchAnswerOf } from '#executor/requests/marketResearchRequest.ts';
import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import {
  type NoticeFollowUp,
  NoticeFollowUpKind,
} from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import {
  type DeclaredPlatform,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { executorGuideOf } from '#screens/session/executorRequests/executorGuide.ts';
import {
  type ExecutorRequestResult,
  noticeOfError,
} from '#screens/session/executorRequests/executorRequestResult.ts';

/** What a similar item sold for. */
export type SoldListing = Extract<
  ReturnType<typeof marketResearchAnswerOf>,
  { readonly isRead: true }
>['soldListings'][number];

export type MarketResearchReading =
  { readonly isRead: true; readonly soldListings: readonly SoldListing[] } | NotRead;

type MarketResearchPlatform = {
  readonly platformCode: string;
  /** In pixels: the marketplace takes no larger photo. */
  readonly maxPhotoLongEdge: number;
};

export type MarketResearchPlatformsReading =
  | {
      readonly isRead: true;
      readonly marketResearchPlatforms: readonly MarketResearchPlatform[];
    }
  | NotRead;

type NotRead = { readonly isRead: false; readonly failureNotice: CustomerNotice };

export type MarketResearchPlatformChoice = MarketResearchPlatform & {
  readonly platformName: string;
};

export const PHOTO_NOT_READY_NOTICE = noticeOfError(
  ListingScreenErrorNumber.MARKET_RESEARCH_PHOTO_NOT_READY,
);

/** For a step that threw. */
export const MARKET_RESEARCH_NOT_FINISHED_NOTICE = noticeOfError(
  ListingScreenErrorNumber.MARKET_RESEARCH_NOT_FINISHED,
);

export function marketResearchReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.RESEARCH_MARKET>,
): MarketResearchReading {
  if (!result.isAnswered) return { isRead: false, failureNotice: result.failureNotice };
  const { marketResearch } = result.executorAnswer;
  if (marketResearch.isRead) return { isRead: true, soldListings: marketResearch.soldListings };
  const { errorNumber } = marketResearch;
  const text = executorGuideOf(marketResearch) ?? platformCallFailureTextOf(errorNumber);
  return { isRead: false, failureNotice: { text, errorNumber } };
}

export function marketResearchPlatformsReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_MARKET_RESEARCH_PLATFORMS>,
): MarketResearchPlatformsReading {
  return result.isAnswered
    ? { isRead: true, marketResearchPlatforms: result.executorAnswer.marketResearchPlatforms }
    : { isRead: false, failureNotice: result.failureNotice };
}

export function marketResearchPlatformChoicesOf(
  marketResearchPlatforms: readonly MarketResearchPlatform[],
  declaredPlatforms: readonly DeclaredPlatform[],
): readonly MarketResearchPlatformChoice[] {
  return marketResearchPlatforms.map((platform) => ({
    ...platform,
    platformName: platformNameOf(platform.platformCode, [], declaredPlatforms),
  }));
}

export function notReadFollowUpsOf(
  { errorNumber }: CustomerNotice,
  platformCode: string,
): readonly NoticeFollowUp[] {
  if (errorNumber !== AssemblyErrorNumber.PLATFORM_NOT_LOGGED_IN_FOR_MARKET_RESEARCH.number) {
    return [];
  }
  return [
    {
      kind: NoticeFollowUpKind.SCREEN_LINK,
      label: '設定を開く',
      screenPath: settingsScreenPathOf(platformCode),
    },
  ];
}

function platformCallFailureTextOf(errorNumber: string): string {
  const { customerGuide } = ListingScreenErrorNumber.MARKET_RESEARCH_PLATFORM_CALL_FAILED;
  return `${customerGuide}${platformFailureInquiryLineOf(errorNumber)}`;
}
