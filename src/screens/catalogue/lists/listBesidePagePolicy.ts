/** The pane that a narrow box shows. */
export enum ListWithPagePane {
  LIST = 'list',
  PAGE = 'page',
}

export enum ScreenHistoryStacking {
  STACKED = 'stacked',
  REPLACED = 'replaced',
}

/** The narrowest box in which the list and the page stand side by side. */
export const LIST_BESIDE_PAGE_MIN_WIDTH_PX = 760;

/**
 * Side by side, going back leaves the list instead of walking through every page looked at. On a
 * narrow box the page took the list's place, so going back returns to the list.
 */
export function pageOpeningHistoryStackingOf(boxWidth: number): ScreenHistoryStacking {
  return boxWidth >= LIST_BESIDE_PAGE_MIN_WIDTH_PX
    ? ScreenHistoryStacking.REPLACED
    : ScreenHistoryStacking.STACKED;
}

export function pagePathOf(listPath: string, pageName: string): string {
  return `${listPath}/${pageName}`;
}

export function narrowPaneOf(openedPageName: string | null): ListWithPagePane {
  return openedPageName === null ? ListWithPagePane.LIST : ListWithPagePane.PAGE;
}

export function shownPageNameOf(
  openedPageName: string | null,
  pageNames: readonly string[],
): string | null {
  return openedPageName ?? pageNames[0] ?? null;
}

/** The page shown beside the list although the seller opened none. */
export function pageNameCurrentBesidePageOf(
  openedPageName: string | null,
  pageNames: readonly string[],
): string | null {
  return openedPageName === null ? (pageNames[0] ?? null) : null;
}

/** Gathers neighbours of the same title; a title that comes back later starts a group of its own. */
export function pageGroupsOf<Page extends { readonly groupTitle: string }>(
  pages: readonly Page[],
): readonly { readonly groupTitle: string; readonly pages: readonly Page[] }[] {
  const groups: { groupTitle: string; pages: Page[] }[] = [];
  for (const page of pages) {
    const group = groups.at(-1);
    if (group?.groupTitle === page.groupTitle) group.pages.push(page);
    else groups.push({ groupTitle: page.groupTitle, pages: [page] });
  }
  return groups;
}
