import { useEffect } from 'react';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import type { ScreenRereadTriggers } from './screenRereadTriggers.ts';

// Each takes a reread that stays the same between drawings, and ends with its part of the screen.

export function useScreenRereadTrigger(
  triggers: ScreenRereadTriggers,
  kind: ScreenRereadTriggerKind,
  reread: () => void,
): void {
  useEffect(() => triggers.listenForRereadTrigger(kind, reread), [triggers, kind, reread]);
}

/** The executor changes the states of listings in bursts: one reread at once, and one after the interval. */
export function usePacedListingStatesReread(
  triggers: ScreenRereadTriggers,
  intervalMilliseconds: number,
  reread: () => void,
): void {
  useEffect(() => {
    let lastRereadAt = Number.NEGATIVE_INFINITY;
    let arranged: ReturnType<typeof setTimeout> | null = null;
    const rereadNow = () => {
      arranged = null;
      lastRereadAt = performance.now();
      reread();
    };
    const stopListening = triggers.listenForRereadTrigger(
      ScreenRereadTriggerKind.LISTING_STATES,
      () => {
        if (arranged !== null) return;
        const waitMilliseconds = lastRereadAt + intervalMilliseconds - performance.now();
        if (waitMilliseconds > 0) arranged = setTimeout(rereadNow, waitMilliseconds);
        else rereadNow();
      },
    );
    return () => {
      stopListening();
      if (arranged !== null) clearTimeout(arranged);
    };
  }, [triggers, intervalMilliseconds, reread]);
}

/** The seller comes back to the window. */
export function useRereadOnScreenReturn(reread: () => void, isPaused = false): void {
  useEffect(() => {
    if (isPaused) return;
    const rereadWhenVisible = () => {
      if (document.visibilityState === 'visible') reread();
    };
    window.addEventListener('focus', reread);
    document.addEventListener('visibilitychange', rereadWhenVisible);
    return () => {
      window.removeEventListener('focus', reread);
      document.removeEventListener('visibilitychange', rereadWhenVisible);
    };
  }, [reread, isPaused]);
}
