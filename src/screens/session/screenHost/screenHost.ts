import type { PublicPageOpener } from './publicPageOpener.ts';

/** The one record through which the screens reach what lies outside them. */
export type ScreenHost = {
  readonly publicPageOpener: PublicPageOpener;
};

/** For a screen that is drawn without a host around it. */
export const UNCONNECTED_SELVIO_APP_SCREEN_HOST: ScreenHost = {
  publicPageOpener: { openPublicPage: () => {} },
};
