import { decodeJwtExpSeconds } from './jwtReading.ts';

const NEAR_END_MILLISECONDS = 30_000;

let isClockRight = true;

/** A token that is at its end when it arrives shows that this PC's clock runs ahead of the server's. */
export function judgeClockBy(arrivedAccessToken: string): void {
  isClockRight = true;
  isClockRight = !expiresSoon(arrivedAccessToken);
}

export function expiresSoon(accessToken: string): boolean {
  const rest = millisecondsToExpiryOf(accessToken, Date.now());
  return rest !== null && rest < NEAR_END_MILLISECONDS;
}

/** Null when the token does not tell, or when this PC's clock can't be compared with it. */
export function millisecondsToExpiryOf(accessToken: string, now: number): number | null {
  const expSeconds = isClockRight ? decodeJwtExpSeconds(accessToken) : null;
  return expSeconds === null ? null : expSeconds * 1000 - now;
}
