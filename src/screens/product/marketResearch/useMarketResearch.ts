import { useEffect, useState } from 'react';
import type { ProductCondition } from '#screens/catalogue/product/listingStateEnums.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { reportError } from '#screens/session/reportError.ts';
import { errorMessage } from '#shared/errors/failureTexts.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  MARKET_RESEARCH_NOT_FINISHED_NOTICE,
  type MarketResearchPlatformChoice,
  type MarketResearchPlatformsReading,
  type MarketResearchReading,
  marketResearchPlatformChoicesOf,
} from '../ports/marketResearchReadings.ts';
import { type MarketResearchDisplay, marketResearchDisplayOf } from './marketResearchDisplay.ts';

export type PhotoToResearchReading =
  | { readonly isRead: true; readonly photo: Blob }
  | { readonly isRead: false; readonly failureNotice: CustomerNotice };

export type MarketResearchInputs = {
  readonly marketResearchPort: NonNullable<ListingScreenPorts['marketResearchPort']>;
  /** Called at the start of every research. */
  readonly readPhotoToResearch: () => Promise<PhotoToResearchReading>;
  /** Null searches items of any condition. */
  readonly productCondition: ProductCondition | null;
};

type ResearchedPlatform = Pick<MarketResearchPlatformChoice, 'platformCode' | 'maxPhotoLongEdge'>;

/** One opening of the window: it starts from scratch with the first marketplace. */
export function useMarketResearch(inputs: MarketResearchInputs) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const [platforms, setPlatforms] = useState<MarketResearchPlatformsReading | null>(null);
  const [selectedCode, setSelectedCode] = useState<string | null>(null);
  /** Null while a marketplace is being searched. */
  const [displays, setDisplays] = useState<ReadonlyMap<string, MarketResearchDisplay | null>>(
    new Map(),
  );

  const research = async (platform: ResearchedPlatform) => {
    const { platformCode } = platform;
    const show = (display: MarketResearchDisplay | null) =>
      setDisplays((latest) => new Map(latest).set(platformCode, display));
    show(null);
    const reading = await researchMarket(inputs, platform);
    show(marketResearchDisplayOf(reading, new Date()));
  };
  const latestResearch = useLatestValue(research);
  const { marketResearchPort } = inputs;
  useEffect(() => {
    const start = async () => {
      const reading = await readPlatforms(marketResearchPort);
      setPlatforms(reading);
      const firstPlatform = reading.isRead ? reading.marketResearchPlatforms[0] : undefined;
      if (!firstPlatform) return;
      setSelectedCode(firstPlatform.platformCode);
      await latestResearch.current(firstPlatform);
    };
    void start();
  }, [marketResearchPort, latestResearch]);

  const choices = platforms?.isRead
    ? marketResearchPlatformChoicesOf(platforms.marketResearchPlatforms, declaredPlatforms)
    : [];
  const choiceOf = (code: string | null) =>
    choices.find(({ platformCode }) => platformCode === code) ?? null;
  const selectedPlatform = choiceOf(selectedCode);
  return {
    /** Null until they are read. */
    platforms,
    choices,
    selectedPlatform,
    display: (selectedCode !== null && displays.get(selectedCode)) || null,
    selectPlatform: (platformCode: string) => {
      setSelectedCode(platformCode);
      const choice = choiceOf(platformCode);
      if (choice && !displays.has(platformCode)) void research(choice);
    },
    researchAgain: () => {
      if (selectedPlatform) void research(selectedPlatform);
    },
  };
}

async function readPlatforms(
  port: MarketResearchInputs['marketResearchPort'],
): Promise<MarketResearchPlatformsReading> {
  try {
    return await port.readMarketResearchPlatforms();
  } catch (failure) {
    return notFinished(failure, 'readMarketResearchPlatforms', null);
  }
}

async function researchMarket(
  { marketResearchPort, readPhotoToResearch, productCondition }: MarketResearchInputs,
  { platformCode, maxPhotoLongEdge }: ResearchedPlatform,
): Promise<MarketResearchReading> {
  try {
    const photoReading = await readPhotoToResearch();
    if (!photoReading.isRead) return photoReading;
    return await marketResearchPort.researchMarket({
      platformCode,
      maxPhotoLongEdge,
      photo: photoReading.photo,
      productCondition,
    });
  } catch (failure) {
    return notFinished(failure, 'researchMarket', platformCode);
  }
}

/** Reports a port that threw, though it should answer with a notice, and gives such an answer in its place. */
function notFinished(failure: unknown, step: string, platformCode: string | null) {
  reportError({
    op: 'market-research',
    error: new Error(`MarketResearchWindow: ${step} が投げた（${errorMessage(failure)}）`),
    context: { step, platformCode },
  });
  return { isRead: false, failureNotice: MARKET_RESEARCH_NOT_FINISHED_NOTICE } as const;
}
