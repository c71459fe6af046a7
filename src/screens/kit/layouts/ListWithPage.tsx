import { ChevronLeftIcon } from 'lucide-react';
import { createContext, Fragment, type ReactNode, useCallback, useContext, useRef } from 'react';
import {
  ListWithPagePane,
  narrowPaneOf,
  pageGroupsOf,
  pageNameCurrentBesidePageOf,
  pageOpeningHistoryStackingOf,
  pagePathOf,
  ScreenHistoryStacking,
  shownPageNameOf,
} from '#screens/catalogue/lists/listBesidePagePolicy.ts';
import {
  SummaryOpeningKind,
  SummaryPlacement,
  type SummaryTone,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { useFocusOfPanes } from './useFocusOfPanes.ts';

export type ListWithPageEntry = {
  /** Unique; the last part of the page's path. */
  readonly pageName: string;
  readonly title: string;
  readonly groupTitle: string;
  /** Before the title, such as a marketplace's mark. */
  readonly leading?: ReactNode;
  /** What the page is set to now. */
  readonly summary?: ReactNode;
  readonly summaryTone?: SummaryTone;
  /** The page draws a `ListWithPageHeading` itself. */
  readonly isHeadingInContent?: boolean;
  readonly renderPage: () => ReactNode;
};

export type ListWithPageInputs = {
  readonly listTitle: string;
  /** The screen path under which the pages lie. */
  readonly listPath: string;
  readonly pages: readonly ListWithPageEntry[];
  readonly openedPageName: string | null;
  readonly listFooter?: ReactNode;
};

/** A grouped list of pages beside the opened page; one of the two at a time in a narrow box. */
export function ListWithPage({
  listTitle,
  listPath,
  pages,
  openedPageName,
  listFooter,
}: ListWithPageInputs) {
  const columns = useRef<HTMLDivElement>(null);
  const historyStackingAtOpening = useCallback(
    () => pageOpeningHistoryStackingOf(columns.current?.getBoundingClientRect().width ?? 0),
    [],
  );
  const pageNames = pages.map((page) => page.pageName);
  const narrowPane = narrowPaneOf(openedPageName);
  const { listPane, openedPane } = useFocusOfPanes<HTMLElement>(openedPageName !== null);
  const shownPageName = shownPageNameOf(openedPageName, pageNames);
  const shownPage = pages.find((page) => page.pageName === shownPageName);
  const besidePageName = pageNameCurrentBesidePageOf(openedPageName, pageNames);
  const paneClassOf = (pane: ListWithPagePane) =>
    cn(
      'min-w-0 outline-hidden',
      pane !== narrowPane && 'hidden @min-[47.5rem]/list-with-page:block',
    );

  return (
    <HistoryStackingInList value={historyStackingAtOpening}>
      <div
        data-list-with-page=""
        data-narrow-pane={narrowPane}
        className="@container/list-with-page flex w-full grow flex-col"
      >
        <div className="flex grow flex-col p-4 @min-[47.5rem]/list-with-page:p-0">
          <div
            ref={columns}
            data-list-with-page-columns=""
            className="grid grow gap-6 @min-[47.5rem]/list-with-page:grid-cols-[19rem_minmax(0,1fr)] @min-[47.5rem]/list-with-page:gap-0"
          >
            <nav
              ref={listPane}
              tabIndex={-1}
              data-list-pane=""
              aria-label={listTitle}
              className={cn(
                paneClassOf(ListWithPagePane.LIST),
                '@min-[47.5rem]/list-with-page:sticky @min-[47.5rem]/list-with-page:top-0 @min-[47.5rem]/list-with-page:self-start @min-[47.5rem]/list-with-page:p-4',
              )}
            >
              {pageGroupsOf(pages).map((group) => (
                // A title may come back; the first page of a group never does.
                <section key={group.pages[0]?.pageName} className="mb-5">
                  <p
                    aria-hidden="true"
                    data-page-group-title=""
                    className="px-3 pb-1.5 text-xs font-semibold text-ink-faint"
                  >
                    {group.groupTitle}
                  </p>
                  <SummaryLineList listLabel={group.groupTitle}>
                    {group.pages.map((page) => (
                      <SummaryLine
                        key={page.pageName}
                        label={page.title}
                        leading={page.leading}
                        summary={page.summary}
                        summaryTone={page.summaryTone}
                        summaryPlacement={SummaryPlacement.BELOW_LABEL_ON_NARROW}
                        isCurrent={page.pageName === openedPageName}
                        isCurrentBesidePage={page.pageName === besidePageName}
                        opening={{
                          kind: SummaryOpeningKind.SCREEN,
                          screenPath: pagePathOf(listPath, page.pageName),
                          historyStackingAtOpening,
                        }}
                      />
                    ))}
                  </SummaryLineList>
                </section>
              ))}
              {listFooter}
            </nav>
            <div
              ref={openedPane}
              tabIndex={-1}
              data-page-pane=""
              data-shown-page={shownPage?.pageName}
              className={cn(
                paneClassOf(ListWithPagePane.PAGE),
                '@min-[47.5rem]/list-with-page:border-l @min-[47.5rem]/list-with-page:border-line @min-[47.5rem]/list-with-page:px-8 @min-[47.5rem]/list-with-page:py-5',
              )}
            >
              {shownPage && (
                <div className="mx-auto flex flex-col gap-4 @min-[47.5rem]/list-with-page:max-w-[40rem]">
                  {!shownPage.isHeadingInContent && (
                    <ListWithPageHeading>{shownPage.title}</ListWithPageHeading>
                  )}
                  {/* A page never takes over what was typed into another one. */}
                  <Fragment key={shownPage.pageName}>{shownPage.renderPage()}</Fragment>
                </div>
              )}
            </div>
          </div>
        </div>
      </div>
    </HistoryStackingInList>
  );
}

/** How a link inside a page is stacked in the history; to be asked at the moment it is followed. */
export function useHistoryStackingInListWithPage(): () => ScreenHistoryStacking {
  return useContext(HistoryStackingInList);
}

/** In a narrow window the top bar shows it. */
export function ListWithPageHeading({ children }: { readonly children: ReactNode }) {
  const isInTopBar = useIsNarrowFrameWidth();
  return (
    <h2 className={isInTopBar ? 'sr-only' : 'text-lg font-semibold tracking-tight'}>{children}</h2>
  );
}

/** Leads to another page of the list. In a narrow box the way back goes through the list. */
export function ListWithPageParentLink({
  to,
  label,
}: {
  readonly to: string;
  readonly label: string;
}) {
  return (
    <LinkConfirmingLeaving
      to={to}
      historyStackingAtFollowing={useHistoryStackingInListWithPage()}
      className={cn(
        'hidden items-center gap-0.5 self-start rounded-lg text-sm text-accent hover:underline @min-[47.5rem]/list-with-page:inline-flex pointer-coarse:min-h-11',
        focusRingClass,
      )}
    >
      <ChevronLeftIcon aria-hidden="true" className="size-4" />
      {label}
    </LinkConfirmingLeaving>
  );
}

const HistoryStackingInList = createContext(
  (): ScreenHistoryStacking => ScreenHistoryStacking.STACKED,
);
