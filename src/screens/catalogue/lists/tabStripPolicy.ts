export type ScreenTab = {
  /** Unique in the strip. */
  readonly tabName: string;
  readonly label: string;
  /** Null while it is being read. */
  readonly count?: number | null;
};

/** The tab to select, or null when the key moves nothing. There is no wrap-around. */
export function tabNameAfterKeystrokeOf(
  tabs: readonly ScreenTab[],
  selectedTabName: string,
  key: string,
): string | null {
  const selectedIndex = tabs.findIndex((tab) => tab.tabName === selectedTabName);
  if (selectedIndex < 0) return null;
  return tabs[indexAfterKeystrokeOf(key, selectedIndex, tabs.length)]?.tabName ?? null;
}

/** The strip's new scroll start. All values are pixels along the strip's scrolled content. */
export function shownStartRevealingTab(strip: {
  readonly tabStart: number;
  readonly tabWidth: number;
  readonly shownStart: number;
  readonly shownWidth: number;
}): number {
  const tabEnd = strip.tabStart + strip.tabWidth;
  if (strip.tabStart < strip.shownStart) return strip.tabStart;
  if (tabEnd > strip.shownStart + strip.shownWidth) return tabEnd - strip.shownWidth;
  return strip.shownStart;
}

export function isTabCountShown(tab: ScreenTab): boolean {
  return tab.count !== null && tab.count !== undefined;
}

/** Changes whenever a label or a shown count changes, and with it the tabs' widths. */
export function shownTabTextsOf(tabs: readonly ScreenTab[]): string {
  return JSON.stringify(
    tabs.map((tab) => (isTabCountShown(tab) ? [tab.label, tab.count] : [tab.label])),
  );
}

/** An index outside the tabs when the key moves nothing. */
function indexAfterKeystrokeOf(key: string, selectedIndex: number, tabCount: number): number {
  switch (key) {
    case 'ArrowRight':
      return selectedIndex + 1;
    case 'ArrowLeft':
      return selectedIndex - 1;
    case 'Home':
      return 0;
    case 'End':
      return tabCount - 1;
    default:
      return -1;
  }
}
