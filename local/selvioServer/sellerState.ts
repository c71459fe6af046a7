/** The login that the local server knows. */
export const DEMO_SELLER = {
  userId: 1,
  username: 'seller@selvio.example',
  password: 'selvio-local',
} as const;

/** Everything that the server holds for its one seller. */
export type SellerState = {
  readonly seller: {
    readonly userId: number;
    readonly username: string;
    readonly password: string;
  };
  /** By name. */
  readonly masters: Record<string, unknown>;
  readonly usedRefreshTokens: Set<string>;
};

export function newSellerState(): SellerState {
  return { seller: DEMO_SELLER, masters: {}, usedRefreshTokens: new Set() };
}
