/** A code that logs a phone in. */
export type MobileLoginQr = {
  /** Logs in whoever opens it: never log it. */
  readonly mobileLoginUrl: string;
  readonly expiresInSeconds: number;
};

export function remainingSecondsOfQr(
  expiresInSeconds: number,
  issuedAtMilliseconds: number,
  nowMilliseconds: number,
): number {
  const elapsedSeconds = (nowMilliseconds - issuedAtMilliseconds) / 1000;
  return Math.max(0, Math.ceil(expiresInSeconds - elapsedSeconds));
}

/** As in "4:05". */
export function remainingTimeTextOf(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
