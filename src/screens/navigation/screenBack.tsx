import { createContext, type ReactNode, useContext, useId, useLayoutEffect, useRef } from 'react';
import { type Location, useLocation, useNavigate } from 'react-router';
import { useConfirmedLeaving } from './leaving/confirmedLeaving.ts';
import { ScreenBackDestinationKind, screenBackDestinationOf } from './screenBackPolicy.ts';

/** What the shown back buttons do, in the order in which they were placed. */
export type ScreenBackActions = Map<string, () => void>;

const PlacedActions = createContext<ScreenBackActions | null>(null);

/** Collects the back buttons below it, so that a shortcut can press the last one. */
export const ScreenBackActionsProvider = PlacedActions.Provider;

const HistoryIndexReading = createContext<() => number | null>(() => null);

/** For screens that are pages of a browser, whose history may begin before Selvio. */
export function BrowserHistoryIndexReading({ children }: { readonly children: ReactNode }) {
  return <HistoryIndexReading value={readBrowserHistoryIndex}>{children}</HistoryIndexReading>;
}

/** Gives what a back button does. It leads to the parent screen when the history has nothing before. */
export function useScreenBack(parentScreenPath: string): () => void {
  const location = useLocation();
  const navigate = useNavigate();
  const confirmLeaving = useConfirmedLeaving();
  const readHistoryIndex = useContext(HistoryIndexReading);
  const leftLocation = useRef<Location | null>(null);

  const goBack = () => {
    // The second press of a double click would ask again, or go back one screen more.
    if (leftLocation.current === location) return;
    leftLocation.current = location;
    const leave = () => {
      const destination = screenBackDestinationOf({
        locationKey: location.key,
        historyIndex: readHistoryIndex(),
      });
      if (destination === ScreenBackDestinationKind.PREVIOUS_SCREEN) void navigate(-1);
      else void navigate(parentScreenPath);
    };
    confirmLeaving(leave, () => {
      leftLocation.current = null;
    });
  };
  usePlacedAction(goBack);
  return goBack;
}

function usePlacedAction(goBack: () => void): void {
  const actions = useContext(PlacedActions);
  const button = useId();
  // Set with every drawing, since `goBack` changes. The button keeps its place in the map.
  useLayoutEffect(() => void actions?.set(button, goBack));
  useLayoutEffect(() => () => void actions?.delete(button), [actions, button]);
}

/** Null for a page of the browser's history that Selvio has not opened. */
export function readBrowserHistoryIndex(): number | null {
  const { idx }: Readonly<Record<string, unknown>> = Object(globalThis.history.state);
  return typeof idx === 'number' ? idx : null;
}
