import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';

/** How one marketplace's login is kept. */
export type LoginDeclaration = {
  readonly platformCode: string;
  /** Null where the token is refreshed only after a failed check. */
  readonly tokenRefreshIntervalSeconds: number | null;
  readonly tokenRefreshMeans: TokenRefreshMeans;
};

const TOKEN_REFRESH_INTERVAL_SECONDS: Readonly<Record<string, number>> = { MERCARI_SHOPS: 20 * 60 };

export function loginDeclarationsOf(
  platformCodes: readonly string[],
  tokenRefreshMeansByPlatform: ReadonlyMap<string, TokenRefreshMeans>,
): readonly LoginDeclaration[] {
  return [...new Set(platformCodes)].map((platformCode) => {
    const tokenRefreshMeans =
      tokenRefreshMeansByPlatform.get(platformCode) ?? TokenRefreshMeans.NONE;
    return {
      platformCode,
      tokenRefreshIntervalSeconds:
        tokenRefreshMeans === TokenRefreshMeans.NONE
          ? null
          : (TOKEN_REFRESH_INTERVAL_SECONDS[platformCode] ?? null),
      tokenRefreshMeans,
    };
  });
}

/** The marketplaces that the seller uses, whether or not an account is known there yet. */
export function selectedPlatformCodesToCheckLogin(
  platformSelections: readonly { readonly platformCode: string; readonly isLaunched: boolean }[],
  declarations: readonly LoginDeclaration[],
): readonly string[] {
  const declaredCodes = new Set(declarations.map(({ platformCode }) => platformCode));
  return platformSelections
    .filter(({ isLaunched, platformCode }) => isLaunched && declaredCodes.has(platformCode))
    .map(({ platformCode }) => platformCode);
}
