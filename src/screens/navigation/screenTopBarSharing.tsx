import {
  createContext,
  type ReactNode,
  useContext,
  useId,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react';
import { type FrameCounts, NO_FRAME_COUNTS } from './frameCounts.ts';
import type { PlatformAccountMark } from './platformAccountMark.ts';
import { frameTopBandFormOf } from './topBarPolicy.ts';

/** What a screen hands to the top bar of a narrow frame. */
type ScreenTopBarSlot = {
  readonly besideTitle?: ReactNode;
  readonly trailingOperation?: ReactNode;
  /** The title is only read aloud. */
  readonly isScreenTitleHidden?: boolean;
  readonly screenTitle?: string;
  /** Where the top bar's back button leads. */
  readonly parentScreenPath?: string;
};

type SharedScreenTopBar = {
  readonly slot: ScreenTopBarSlot | null;
  readonly logout: { readonly logOut: () => void; readonly isLoggingOut: boolean };
  readonly frameCounts: FrameCounts;
  readonly platformAccountMarks: readonly PlatformAccountMark[] | null;
};

/** Lets the screens and the frame below the top bar write what it shows. */
export function ScreenTopBarSharingProvider({
  isNarrowFrameWidth,
  logout,
  children,
}: {
  readonly isNarrowFrameWidth: boolean;
  readonly logout: SharedScreenTopBar['logout'];
  readonly children: ReactNode;
}) {
  const [entries, setEntries] = useState<readonly SlotEntry[]>([]);
  const [frameCounts, writeFrameCounts] = useState(NO_FRAME_COUNTS);
  const [platformAccountMarks, writePlatformAccountMarks] =
    useState<SharedScreenTopBar['platformAccountMarks']>(null);
  const writing = useMemo<TopBarWriting>(
    () => ({
      writeSlot: (entry) => setEntries((all) => entriesWith(all, entry)),
      removeSlot: (screenIdentity) =>
        setEntries((all) => all.filter((one) => one.screenIdentity !== screenIdentity)),
      writeFrameCounts,
      writePlatformAccountMarks,
    }),
    [],
  );
  const { isSlotShown } = frameTopBandFormOf({ isNarrowFrameWidth, isSharedWithScreens: true });
  return (
    <Writing value={writing}>
      <SlotShown value={isSlotShown}>
        <Shared
          value={{ slot: entries.at(-1)?.slot ?? null, logout, frameCounts, platformAccountMarks }}
        >
          {children}
        </Shared>
      </SlotShown>
    </Writing>
  );
}

/** Null outside a sharing. */
export function useSharedScreenTopBar(): SharedScreenTopBar | null {
  return useContext(Shared);
}

/** Gives whether the top bar shows the slot. When it doesn't, the screen draws its own heading. */
export function useScreenTopBarSlot({
  besideTitle,
  trailingOperation,
  isScreenTitleHidden,
  screenTitle,
  parentScreenPath,
}: ScreenTopBarSlot): boolean {
  const writing = useContext(Writing);
  const screenIdentity = useId();
  const isSlotShown = useContext(SlotShown);
  useLayoutEffect(() => {
    if (!isSlotShown) return;
    const slot = {
      besideTitle,
      trailingOperation,
      isScreenTitleHidden,
      screenTitle,
      parentScreenPath,
    };
    writing?.writeSlot({ screenIdentity, slot });
  }, [
    writing,
    screenIdentity,
    isSlotShown,
    besideTitle,
    trailingOperation,
    isScreenTitleHidden,
    screenTitle,
    parentScreenPath,
  ]);
  // Removed apart from the writing, so that a changed slot keeps its place among the others.
  useLayoutEffect(
    () => (isSlotShown ? () => writing?.removeSlot(screenIdentity) : undefined),
    [writing, screenIdentity, isSlotShown],
  );
  return isSlotShown;
}

export function useFrameCountsSharing(frameCounts: FrameCounts): void {
  const writing = useContext(Writing);
  useLayoutEffect(() => writing?.writeFrameCounts(frameCounts), [writing, frameCounts]);
  useLayoutEffect(() => () => writing?.writeFrameCounts(NO_FRAME_COUNTS), [writing]);
}

export function usePlatformAccountMarksSharing(
  marks: SharedScreenTopBar['platformAccountMarks'],
): void {
  const writing = useContext(Writing);
  useLayoutEffect(() => writing?.writePlatformAccountMarks(marks), [writing, marks]);
  useLayoutEffect(() => () => writing?.writePlatformAccountMarks(null), [writing]);
}

type SlotEntry = { readonly screenIdentity: string; readonly slot: ScreenTopBarSlot };

type TopBarWriting = {
  readonly writeSlot: (entry: SlotEntry) => void;
  readonly removeSlot: (screenIdentity: string) => void;
  readonly writeFrameCounts: (counts: FrameCounts) => void;
  readonly writePlatformAccountMarks: (marks: SharedScreenTopBar['platformAccountMarks']) => void;
};

// Several contexts, so that a screen that writes is not drawn again for what it has written.
const Writing = createContext<TopBarWriting | null>(null);
const SlotShown = createContext(false);
const Shared = createContext<SharedScreenTopBar | null>(null);

function entriesWith(entries: readonly SlotEntry[], entry: SlotEntry): readonly SlotEntry[] {
  const isWritten = entries.some((one) => one.screenIdentity === entry.screenIdentity);
  if (!isWritten) return [...entries, entry];
  return entries.map((one) => (one.screenIdentity === entry.screenIdentity ? entry : one));
}
