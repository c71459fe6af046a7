import type { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';

/** How a screen hears that the executor changed something. */
export type ScreenRereadTriggers = {
  /** Listens until the function that it gives is called. */
  readonly listenForRereadTrigger: (
    kind: ScreenRereadTriggerKind,
    reread: () => void,
  ) => () => void;
  /** The executor then triggers that kind again. */
  readonly reportRereadNotFinished: (kind: ScreenRereadTriggerKind) => void;
};

/** Where no executor runs. */
export const NO_SCREEN_REREAD_TRIGGERS: ScreenRereadTriggers = {
  listenForRereadTrigger: () => () => {},
  reportRereadNotFinished: () => {},
};

// The least time between two rereads that triggers for listing states cause.
export const PRODUCT_LIST_TRIGGERED_REREAD_INTERVAL_MILLISECONDS = 10_000;
export const PRODUCT_SCREEN_TRIGGERED_REREAD_INTERVAL_MILLISECONDS = 2000;
