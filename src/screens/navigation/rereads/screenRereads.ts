import { useCallback, useEffect, useRef } from 'react';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import type { ScreenRereadTriggers } from './screenRereadTriggers.ts';

// Each hook here takes a reread that stays the same between drawings, and ends with its part of the screen.

export function useScreenRereadTrigger(
  triggers: ScreenRereadTriggers,
  kind: ScreenRereadTriggerKind,
  reread: () => void,
): void {
  useEffect(() => triggers.listenForRereadTrigger(kind, reread), [triggers, kind, reread]);
}

/** The executor changes the states of listings in bursts. */
export function usePacedListingStatesReread(
  triggers: ScreenRereadTriggers,
  intervalMilliseconds: number,
  reread: () => unknown,
): void {
  useScreenRereadTrigger(
    triggers,
    ScreenRereadTriggerKind.LISTING_STATES,
    usePacedReread(intervalMilliseconds, reread),
  );
}

/** For changes that come in bursts: one reread at once, and one after the interval and the answer. */
export function usePacedReread(intervalMilliseconds: number, reread: () => unknown): () => void {
  const receiveChange = useRef(() => {});
  useEffect(() => {
    let isDue = false;
    let isHeldBack = false;
    let interval: ReturnType<typeof setTimeout>;
    const rereadWhenDue = async () => {
      if (!isDue || isHeldBack) return;
      isDue = false;
      isHeldBack = true;
      const pause = new Promise((resolve) => {
        interval = setTimeout(resolve, intervalMilliseconds);
      });
      await Promise.all([reread(), pause]);
      isHeldBack = false;
      void rereadWhenDue();
    };
    receiveChange.current = () => {
      isDue = true;
      void rereadWhenDue();
    };
    return () => {
      receiveChange.current = () => {};
      isDue = false;
      clearTimeout(interval);
    };
  }, [intervalMilliseconds, reread]);
  return useCallback(() => receiveChange.current(), []);
}

/** The seller comes back to the window, or a phone out of the tunnel. */
export function useRereadOnScreenReturn(reread: () => void, isPaused = false): void {
  useEffect(() => {
    if (isPaused) return;
    const rereadWhenVisible = () => {
      if (document.visibilityState === 'visible') reread();
    };
    window.addEventListener('focus', reread);
    window.addEventListener('online', reread);
    document.addEventListener('visibilitychange', rereadWhenVisible);
    return () => {
      window.removeEventListener('focus', reread);
      window.removeEventListener('online', reread);
      document.removeEventListener('visibilitychange', rereadWhenVisible);
    };
  }, [reread, isPaused]);
}
