export enum PlatformLoginOpeningKind {
  OPENED = 'OPENED',
  BRIDGE_ABSENT = 'BRIDGE_ABSENT',
  OPENING_FAILED = 'OPENING_FAILED',
}

export enum PlatformLogoutKind {
  LOGGED_OUT = 'LOGGED_OUT',
  BRIDGE_ABSENT = 'BRIDGE_ABSENT',
  CLEARING_FAILED = 'CLEARING_FAILED',
}

type WithGuide<Kind, FailureKind extends Kind> =
  | { readonly kind: Exclude<Kind, FailureKind> }
  | { readonly kind: FailureKind; readonly failureGuide: string | null };

export type PlatformLoginPort = {
  readonly openPlatformLogin: (
    platformCode: string,
  ) => Promise<WithGuide<PlatformLoginOpeningKind, PlatformLoginOpeningKind.OPENING_FAILED>>;
};

export type PlatformLogoutPort = {
  readonly logOutOfPlatform: (
    platformCode: string,
    /** Clears the logins of other sites too, through which marketplaces can be entered. */
    isSellerLeaving?: boolean,
  ) => Promise<WithGuide<PlatformLogoutKind, PlatformLogoutKind.CLEARING_FAILED>>;
  readonly platformCodesLoggedOutTogether: (platformCode: string) => readonly string[];
};
