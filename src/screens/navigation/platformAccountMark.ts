import type { PlatformLoginStanding } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import type { PlatformMarkLook } from '#screens/catalogue/platforms/platformMarkLook.ts';

/** How the seller's accounts on one marketplace stand, as the top bar shows it. */
export type PlatformAccountMark = {
  readonly platform: { readonly platformCode: string; readonly platformName: string };
  readonly loginStanding: PlatformLoginStanding;
  readonly stateText: string;
  readonly look: PlatformMarkLook;
  /** The path of the marketplace's settings. */
  readonly destination: string;
  /** A press opens the marketplace's login window instead. */
  readonly opensLoginWindow: boolean;
};
