import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** The marketplace was not asked. */
export function notReadAnswerOf<Reason>(notReadReason: Reason, { number }: ErrorNumberEntry) {
  return { isRead: false, notReadReason, errorNumber: number, platformMessage: null } as const;
}

/** The marketplace was asked and did not give it. */
export function notSucceededAnswerOf<Reason>(
  notReadReason: Reason,
  { errorNumber, platformMessage }: PlatformTriage,
) {
  return { isRead: false, notReadReason, errorNumber, platformMessage } as const;
}
