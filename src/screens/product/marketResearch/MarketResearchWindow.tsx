import { RotateCwIcon, SearchIcon } from 'lucide-react';
import { useId } from 'react';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { ScrollingTabs } from '#screens/kit/layouts/ScrollingTabs.tsx';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ListingPhoto } from '#screens/kit/photos/ListingPhoto.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import {
  OperationWindow,
  OperationWindowCloseActions,
} from '#screens/kit/windows/OperationWindow.tsx';
import { notReadFollowUpsOf } from '../ports/marketResearchReadings.ts';
import {
  type MarketPriceLines,
  type MarketResearchDisplay,
  MarketResearchDisplayKind,
  NO_MARKET_RESEARCH_PLATFORM_TEXT,
  type SoldListingCard,
} from './marketResearchDisplay.ts';
import { type MarketResearchInputs, useMarketResearch } from './useMarketResearch.ts';

export type MarketResearchWindowInputs = MarketResearchInputs & {
  readonly isOpen: boolean;
  readonly onClose: () => void;
  /** Empty while the product has none. */
  readonly productName: string;
  readonly onOpenPage: (url: string) => void;
};

type PageOpening = Pick<MarketResearchWindowInputs, 'onOpenPage'>;

export function MarketResearchWindow({
  isOpen,
  onClose,
  productName,
  ...inputs
}: MarketResearchWindowInputs) {
  return (
    <OperationWindow
      isOpen={isOpen}
      onClose={onClose}
      title="相場調査"
      description={
        productName === ''
          ? undefined
          : `「${productName}」に似た商品の、売れた価格から相場を出します。`
      }
    >
      <Research {...inputs} />
      <OperationWindowCloseActions onClose={onClose} />
    </OperationWindow>
  );
}

/** Lives as long as the window is open. */
function Research({ onOpenPage, ...inputs }: MarketResearchInputs & PageOpening) {
  const { platforms, choices, selectedPlatform, display, selectPlatform, researchAgain } =
    useMarketResearch(inputs);
  const panelId = useId();
  if (!platforms) return <LoadingShape label="調べられるフリマを読み込んでいます…" />;
  if (!platforms.isRead) {
    return <ScreenNoticeLine notice={platforms.failureNotice} textSize="reading" />;
  }
  if (!selectedPlatform) {
    return <p className="text-sm leading-6">{NO_MARKET_RESEARCH_PLATFORM_TEXT}</p>;
  }
  const { platformCode, platformName } = selectedPlatform;
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center justify-between gap-2">
        {choices.length > 1 ? (
          <div className="min-w-0">
            <ScrollingTabs
              tablistLabel="調べるフリマ"
              tabs={choices.map((choice) => ({
                tabName: choice.platformCode,
                label: choice.platformName,
              }))}
              selectedTabName={platformCode}
              onTabSelect={selectPlatform}
              panelId={panelId}
            />
          </div>
        ) : (
          <span className="flex min-w-0 items-center gap-2 text-sm font-medium">
            <PlatformLogo platform={selectedPlatform} isDecorative />
            {platformName}
          </span>
        )}
        <button
          type="button"
          disabled={!display}
          onClick={researchAgain}
          className={cn(buttonQuietClass, 'shrink-0')}
        >
          <RotateCwIcon aria-hidden="true" />
          もう一度調べる
        </button>
      </div>
      <div id={panelId}>
        {display ? (
          <Result display={display} platformCode={platformCode} onOpenPage={onOpenPage} />
        ) : (
          <LoadingShape label="調べています…" />
        )}
      </div>
    </div>
  );
}

function Result({
  display,
  platformCode,
  onOpenPage,
}: PageOpening & { readonly display: MarketResearchDisplay; readonly platformCode: string }) {
  switch (display.kind) {
    case MarketResearchDisplayKind.NOT_READ:
      return (
        <ScreenNoticeLine
          notice={display.failureNotice}
          textSize="reading"
          followUps={notReadFollowUpsOf(display.failureNotice, platformCode)}
        />
      );
    case MarketResearchDisplayKind.NO_SOLD_LISTINGS:
      return <EmptyState icon={<SearchIcon />} title={display.text} />;
    case MarketResearchDisplayKind.ESTIMATED:
      return (
        <div className="flex flex-col gap-5">
          <MarketPrice lines={display.marketPriceLines} />
          <SoldListings cards={display.soldListingCards} onOpenPage={onOpenPage} />
        </div>
      );
  }
}

function MarketPrice({ lines }: { readonly lines: MarketPriceLines }) {
  return (
    <section aria-label="相場" className="rounded-xl bg-fill p-4">
      <p className="text-2xl font-semibold tabular-nums">{lines.marketPriceText}</p>
      <p className="mt-1 text-sm leading-6 tabular-nums">{lines.rangeText}</p>
      <p className="text-sm leading-6 tabular-nums">{lines.countText}</p>
      <p className="mt-1 text-xs text-ink-faint">{lines.weightingText}</p>
      {lines.fewSoldPricesNoteText && (
        <p className="mt-1 text-xs text-warning">{lines.fewSoldPricesNoteText}</p>
      )}
    </section>
  );
}

function SoldListings({
  cards,
  onOpenPage,
}: PageOpening & { readonly cards: readonly SoldListingCard[] }) {
  return (
    <section className="flex flex-col gap-2">
      <div className="flex items-baseline gap-2">
        <h3 className="text-sm font-semibold">売れた商品</h3>
        <span className="text-xs text-ink-faint tabular-nums">{cards.length} 件</span>
        <span className="ml-auto text-xs text-ink-faint">新しい順</span>
      </div>
      <ul className="grid grid-cols-4 gap-2">
        {cards.map((card) => (
          <li key={card.externalItemId} className="min-w-0">
            <button
              type="button"
              aria-label={`「${card.title}」のページを開く`}
              onClick={() => onOpenPage(card.pageUrl)}
              className={cn(
                'flex w-full flex-col rounded-lg text-left hover:bg-hover',
                focusRingClass,
              )}
            >
              <ListingPhoto imageUrl={card.thumbnailUrl} sizeClass="w-full" />
              <span className="mt-1 text-sm font-semibold tabular-nums">{card.priceText}</span>
              <span className="text-xs text-ink-faint">{card.soldAtText}</span>
              <span className="w-full truncate text-xs">{card.title}</span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}

function LoadingShape({ label }: { readonly label: string }) {
  return (
    <div role="status" aria-label={label} className="flex flex-col gap-5">
      <div className="flex flex-col gap-2">
        <Skeleton className="h-8 w-32" />
        <Skeleton className="h-4 w-56" />
        <Skeleton className="h-4 w-64" />
      </div>
      <div className="grid grid-cols-4 gap-2">
        {Array.from({ length: 8 }, (_, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the tiles are all alike
          <Skeleton key={position} className="aspect-square" />
        ))}
      </div>
    </div>
  );
}
