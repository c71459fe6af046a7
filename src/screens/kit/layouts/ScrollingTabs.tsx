import { useLayoutEffect, useRef } from 'react';
import {
  isTabCountShown,
  type ScreenTab,
  shownStartRevealingTab,
  shownTabTextsOf,
  tabNameAfterKeystrokeOf,
} from '#screens/catalogue/lists/tabStripPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { RoomKept } from './RoomKept.tsx';

export type ScrollingTabsInputs = {
  readonly tablistLabel: string;
  readonly tabs: readonly ScreenTab[];
  readonly selectedTabName: string;
  /** Called with the name of the tab; the screen answers with a new `selectedTabName`. */
  readonly onTabSelect: (tabName: string) => void;
  readonly isPinnedToTop?: boolean;
  /** Reaches over the 1rem of room at both sides of its container. */
  readonly isFullBleed?: boolean;
  readonly panelId: string;
};

export function ScrollingTabs({
  tablistLabel,
  tabs,
  selectedTabName,
  onTabSelect,
  isPinnedToTop = false,
  isFullBleed = false,
  panelId,
}: ScrollingTabsInputs) {
  const strip = useRef<HTMLDivElement>(null);
  const selectedTab = useRef<HTMLButtonElement>(null);
  const shownTexts = shownTabTextsOf(tabs);

  // biome-ignore lint/correctness/useExhaustiveDependencies: both change where the selected tab stands
  useLayoutEffect(() => {
    if (!strip.current || !selectedTab.current) return;
    strip.current.scrollLeft = shownStartRevealingTab({
      tabStart: selectedTab.current.offsetLeft,
      tabWidth: selectedTab.current.offsetWidth,
      shownStart: strip.current.scrollLeft,
      shownWidth: strip.current.clientWidth,
    });
  }, [selectedTabName, shownTexts]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus follows the selection
  useLayoutEffect(() => {
    if (strip.current?.contains(document.activeElement)) {
      selectedTab.current?.focus({ preventScroll: true });
    }
  }, [selectedTabName]);

  return (
    <div
      ref={strip}
      role="tablist"
      aria-label={tablistLabel}
      data-horizontal-scroll=""
      className={cn(
        'relative flex overflow-x-auto border-b border-line [scrollbar-width:none]',
        isFullBleed && '-mx-4 px-1',
        isPinnedToTop &&
          'sticky top-0 z-band bg-white/85 backdrop-blur less-transparency:bg-white less-transparency:backdrop-blur-none',
      )}
    >
      {tabs.map((tab) => {
        const isSelected = tab.tabName === selectedTabName;
        return (
          <button
            key={tab.tabName}
            ref={isSelected ? selectedTab : undefined}
            type="button"
            role="tab"
            aria-selected={isSelected}
            aria-controls={panelId}
            tabIndex={isSelected ? 0 : -1}
            data-tab-name={tab.tabName}
            data-tab-count={tab.count ?? undefined}
            onClick={() => onTabSelect(tab.tabName)}
            onKeyDown={(event) => {
              const nextTabName = tabNameAfterKeystrokeOf(tabs, selectedTabName, event.key);
              if (nextTabName === null) return;
              event.preventDefault();
              onTabSelect(nextTabName);
            }}
            className={cn(
              'relative flex h-11 shrink-0 items-center gap-1.5 rounded-lg px-3 text-sm whitespace-nowrap pointer-fine:h-10',
              focusRingInsideClass,
              isSelected
                ? 'font-semibold after:absolute after:inset-x-3 after:bottom-0 after:h-0.5 after:rounded-full after:bg-accent'
                : 'text-ink-faint hover:text-ink',
            )}
          >
            {tab.label}
            {isTabCountShown(tab) ? (
              <span className="min-w-3.5 text-left text-xs tabular-nums">
                {tab.count?.toLocaleString('ja-JP')}
              </span>
            ) : (
              tab.count === null && <RoomKept className="w-3.5" />
            )}
          </button>
        );
      })}
    </div>
  );
}
