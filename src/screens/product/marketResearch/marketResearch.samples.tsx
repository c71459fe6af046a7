import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  MARKET_RESEARCH_NOT_FINISHED_NOTICE,
  type MarketResearchReading,
  type SoldListing,
} from '../ports/marketResearchReadings.ts';
import { MarketResearchLink } from './MarketResearchLink.tsx';
import { MarketResearchWindow } from './MarketResearchWindow.tsx';

const declaredPlatforms = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'YAHOO_FLEA_MARKET', platformName: 'Yahoo!フリマ' },
];

const photos = Object.values(SAMPLE_PHOTOS);
const soldListings: readonly SoldListing[] = [4800, 5200, 4500, 128_000, 4980, 5500].map(
  (price, index) => ({
    externalItemId: `m${index}`,
    title: 'デニムジャケット メンズ M ヴィンテージ',
    price,
    soldAt: new Date(Date.now() - index * 3 * 86_400_000).toISOString(),
    thumbnailUrl: photos[index] ?? null,
    pageUrl: 'https://market.example/',
  }),
);

const inputs = {
  readPhotoToResearch: async () => ({ isRead: true, photo: new Blob() }) as const,
  productCondition: null,
  productName: 'デニムジャケット M',
  onOpenPage: () => {},
};

function portWith(platformCount: number, reading: MarketResearchReading) {
  return {
    readMarketResearchPlatforms: async () =>
      ({
        isRead: true,
        marketResearchPlatforms: declaredPlatforms
          .slice(0, platformCount)
          .map(({ platformCode }) => ({ platformCode, maxPhotoLongEdge: 400 })),
      }) as const,
    researchMarket: async () => reading,
  };
}

function Window({
  platformCount = 1,
  reading,
}: {
  readonly platformCount?: number;
  readonly reading: MarketResearchReading;
}) {
  return (
    <DeclaredPlatformNamesProvider declaredPlatforms={declaredPlatforms}>
      <MarketResearchWindow
        isOpen
        onClose={() => {}}
        marketResearchPort={portWith(platformCount, reading)}
        {...inputs}
      />
    </DeclaredPlatformNamesProvider>
  );
}

export const samples = declareScreenSamples('market-research', '相場調査', [
  sampleScene(StandardSampleScene.EMPTY, '売れた記録がない', () => (
    <Window reading={{ isRead: true, soldListings: [] }} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '相場', () => (
    <Window platformCount={2} reading={{ isRead: true, soldListings }} />
  )),
  sampleScene(StandardSampleScene.EDGE, '途中で止まった', () => (
    <Window reading={{ isRead: false, failureNotice: MARKET_RESEARCH_NOT_FINISHED_NOTICE }} />
  )),
  sampleScene('links', '商品の写真がないとき', () => (
    <div className="flex flex-col gap-4">
      {[null, '写真を入れると、相場を調べられます。'].map((blockedReason) => (
        <MarketResearchLink
          key={blockedReason}
          marketResearchPort={portWith(0, { isRead: true, soldListings: [] })}
          blockedReason={blockedReason}
          {...inputs}
        />
      ))}
    </div>
  )),
]);
