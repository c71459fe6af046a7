import {
  createContext,
  type ReactNode,
  useContext,
  useId,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react';
import { NoticeBandEdge } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { NoticeLinesBand } from '#screens/kit/bands/NoticeLinesBand.tsx';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import {
  type FrameNotice,
  isFrameNoticeStacked,
  type StackedNotice,
  stackedNoticesInOrder,
  stackedSummarySupplementOf,
  stackedSummaryTextOf,
  stackedToneOf,
} from './frameNoticeStacking.ts';

type StackWriting = {
  readonly write: (notice: StackedNotice) => void;
  readonly remove: (bandIdentity: string) => void;
};

// Three contexts, so that a band is not drawn again for the texts of the others.
const Writing = createContext<StackWriting | null>(null);
const Stacked = createContext(false);
const Notices = createContext<readonly StackedNotice[]>([]);

/** Gathers the notice bands below it into one line while the frame has no room for them all. */
export function FrameNoticeStackProvider({ children }: { readonly children: ReactNode }) {
  const [notices, setNotices] = useState<readonly StackedNotice[]>([]);
  const isNarrowFrameWidth = useIsNarrowFrameWidth();
  const writing = useMemo<StackWriting>(
    () => ({
      write: (notice) => setNotices((all) => noticesWith(all, notice)),
      remove: (bandIdentity) =>
        setNotices((all) => all.filter((one) => one.bandIdentity !== bandIdentity)),
    }),
    [],
  );
  return (
    <Writing value={writing}>
      <Stacked value={isFrameNoticeStacked({ noticeCount: notices.length, isNarrowFrameWidth })}>
        <Notices value={notices}>{children}</Notices>
      </Stacked>
    </Writing>
  );
}

/** Gives whether the stacked line shows the notice. The band then draws nothing itself. */
export function useFrameNoticeStacking(notice: FrameNotice | null, onOpen?: () => void): boolean {
  const writing = useContext(Writing);
  const isStacked = useContext(Stacked);
  const bandIdentity = useId();
  const opener = useLatestValue(onOpen);
  const hasOpener = onOpen !== undefined;
  const hasNotice = notice !== null;
  const { priority, tone, text, alwaysShownSupplement } = notice ?? {};
  useLayoutEffect(() => {
    if (priority === undefined || tone === undefined || text === undefined) return;
    const openNotice = hasOpener ? () => opener.current?.() : null;
    writing?.write({ bandIdentity, priority, tone, text, alwaysShownSupplement, openNotice });
  }, [writing, bandIdentity, priority, tone, text, alwaysShownSupplement, hasOpener, opener]);
  // An effect of its own, so that a changed notice keeps its place among the others.
  useLayoutEffect(
    () => (hasNotice ? () => writing?.remove(bandIdentity) : undefined),
    [writing, bandIdentity, hasNotice],
  );
  return hasNotice && isStacked;
}

/** Names the most important notice, and opens all of them. */
export function FrameStackedNoticeLine() {
  const notices = stackedNoticesInOrder(useContext(Notices));
  if (!useContext(Stacked)) return null;
  return (
    <NoticeLinesBand
      bandLabel="枠のお知らせ"
      tone={stackedToneOf(notices)}
      edge={NoticeBandEdge.FRAME_STRIP}
      isOneLineOnWideWindow
      summaryText={stackedSummaryTextOf(notices)}
      summarySupplement={stackedSummarySupplementOf(notices) ?? undefined}
      detailLabel="全部見る"
      lines={notices.map((notice) => ({
        lineIdentity: notice.bandIdentity,
        content: <StackedLine notice={notice} />,
      }))}
    />
  );
}

function StackedLine({ notice }: { readonly notice: StackedNotice }) {
  const { text, alwaysShownSupplement = '', openNotice } = notice;
  const line = `${text}${alwaysShownSupplement}`;
  if (!openNotice) return <p className="py-2 text-sm leading-6">{line}</p>;
  return (
    <button
      type="button"
      className={`min-h-11 w-full rounded-lg py-2 text-left text-sm leading-6 hover:bg-hover ${focusRingClass}`}
      onClick={openNotice}
    >
      {line}
    </button>
  );
}

function noticesWith(
  notices: readonly StackedNotice[],
  notice: StackedNotice,
): readonly StackedNotice[] {
  const isWritten = notices.some((one) => one.bandIdentity === notice.bandIdentity);
  if (!isWritten) return [...notices, notice];
  return notices.map((one) => (one.bandIdentity === notice.bandIdentity ? notice : one));
}
