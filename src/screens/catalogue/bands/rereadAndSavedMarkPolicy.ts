export const REREAD_BUTTON_LABEL = '再読み込み';

export const SAVED_MARK_SHOWN_MILLISECONDS = 2000;

/** Whether a guide sends the seller to the reread button. */
export function isRereadGuidedText(text: string): boolean {
  return text.includes(`「${REREAD_BUTTON_LABEL}」`);
}

/** The time since a moment, given in seconds since the Unix epoch. Days are counted in hours. */
export function elapsedDurationTextOf(startedAtSeconds: number, now: Date): string {
  const minutes = Math.max(0, Math.floor((now.getTime() - startedAtSeconds * 1000) / 60_000));
  const minutesBeyondHours = minutes % 60;
  if (minutes < 60) return `${minutes}分`;
  return `${Math.floor(minutes / 60)}時間${minutesBeyondHours === 0 ? '' : `${minutesBeyondHours}分`}`;
}
