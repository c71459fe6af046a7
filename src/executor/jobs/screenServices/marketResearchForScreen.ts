import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type {
  MarketResearchPort,
  ResearchedSoldListing,
} from '#executor/jobs/adapterPorts/researchPorts.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import { MarketResearchForScreenRefusal, type ScreenCallOutcome } from './screenCallRefusals.ts';

type MarketResearchPorts = Pick<JobPorts, 'accounts' | 'platformAdapters' | 'loginEvidence'> & {
  readonly platformFailureTexts: PlatformFailureTextsPort;
};

export type MarketResearchRequest = {
  readonly platformCode: string;
  readonly photo: Parameters<MarketResearchPort['researchSoldListings']>[0];
  readonly productCondition: string | null;
};

export function marketResearchPlatformsOfAdapters(
  adapters: Iterable<Pick<PlatformAdapter, 'platformCode' | 'marketResearch'>>,
): readonly { readonly platformCode: string; readonly maxPhotoLongEdge: number }[] {
  return [...adapters].flatMap(({ marketResearch, platformCode }) =>
    marketResearch ? [{ platformCode, maxPhotoLongEdge: marketResearch.maxPhotoLongEdge }] : [],
  );
}

/** Asks the marketplace for sold listings that look like the photo. */
export async function researchMarketForScreen(
  ports: MarketResearchPorts,
  { photo, platformCode, productCondition }: MarketResearchRequest,
): Promise<ScreenCallOutcome<MarketResearchForScreenRefusal, readonly ResearchedSoldListing[]>> {
  const { accounts, platformAdapters } = ports;
  const marketResearch = platformAdapters.get(platformCode)?.marketResearch;
  if (!marketResearch) {
    return { isCalled: false, refusal: MarketResearchForScreenRefusal.MARKET_RESEARCH_ABSENT };
  }
  const isOfPlatform = (accountId: string) => accounts.platformCodeOf(accountId) === platformCode;
  if (!accounts.listLoggedInAccountIds().some(isOfPlatform)) {
    const refusal = accounts.listLoginBeingCheckedAccountIds().some(isOfPlatform)
      ? MarketResearchForScreenRefusal.LOGIN_BEING_CHECKED
      : MarketResearchForScreenRefusal.PLATFORM_NOT_LOGGED_IN;
    return { isCalled: false, refusal };
  }
  const platformCallOutcome = await marketResearch.researchSoldListings(photo, productCondition);
  if (!platformCallOutcome.isSucceeded) {
    const { triage } = platformCallOutcome;
    reportScreenPlatformCallFailure(
      ports,
      { scene: ScreenPlatformCallScene.MARKET_RESEARCH, platformCode, triage },
      LoginEvidenceProcessing.READING,
    );
  }
  return { isCalled: true, platformCallOutcome };
}
