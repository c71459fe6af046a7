import { isWithin } from './notedTimes.ts';

/** In milliseconds, how long failures count as one. */
export type OutageLength = {
  /** While the marketplace answers other things. */
  readonly whileAnswering: number;
  readonly whileSilent: number;
};

/** When each marketplace has last answered, whatever was asked. One that answers everything else is not down. */
export class PlatformAnswers {
  readonly #lastAnsweredAtByPlatformCode = new Map<string, Date>();

  receiveAnswer(platformCode: string, now: Date): void {
    this.#lastAnsweredAtByPlatformCode.set(platformCode, now);
  }

  /** Whether what fails now belongs to the outage that was counted then. */
  isSameOutage(
    platformCode: string,
    countedAt: Date,
    now: Date,
    { whileAnswering, whileSilent }: OutageLength,
  ): boolean {
    const lastAnsweredAt = this.#lastAnsweredAtByPlatformCode.get(platformCode);
    const isAnswering = lastAnsweredAt !== undefined && lastAnsweredAt >= countedAt;
    return isWithin(isAnswering ? whileAnswering : whileSilent, countedAt, now);
  }
}
