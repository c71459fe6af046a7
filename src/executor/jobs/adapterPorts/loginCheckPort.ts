import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { LoginCheckOutcome } from '../shared/loginStatePolicy.ts';

export enum TokenRefreshMeans {
  REFRESH_REQUEST = 'REFRESH_REQUEST',
  PLATFORM_PAGE_REOPENING = 'PLATFORM_PAGE_REOPENING',
  NONE = 'NONE',
}

/** What the seller does with the login while it is checked. */
export type UserLoginOperations = {
  readonly isLoggedOutByUser: () => boolean;
  readonly isLoginWindowOpen: () => boolean;
  readonly isCheckYieldingToLoginWindow: () => boolean;
};

export type LoginCheckPort = {
  readonly tokenRefreshMeans: TokenRefreshMeans;
  /** Tells what the marketplace's page keeps of a login, without any value of it. */
  readonly loginPageSnapshotReading?: {
    readonly readLoginPageSnapshotKind: () => Promise<string>;
  };
  readonly refreshToken: (
    platformCode: string,
  ) => Promise<
    | { readonly isSucceeded: true }
    | { readonly isSucceeded: false; readonly triage: PlatformTriage }
  >;
  readonly checkLogin: (
    platformCode: string,
    userLoginOperations: UserLoginOperations,
  ) => Promise<LoginCheckOutcome>;
};
