import type { ErrorNumberEntry } from '#errors/numberedError.ts';
import type { CustomerNotice } from '#listingScreen/serverAnswers/failureNotice.ts';

/** What a field tells about a text that it doesn't take. */
export function inputNoticeOf({ customerGuide, number }: ErrorNumberEntry): CustomerNotice {
  return { text: customerGuide, errorNumber: number };
}
