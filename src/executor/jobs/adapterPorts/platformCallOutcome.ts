import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';

export type PlatformCallOutcome<Value> =
  | { readonly isSucceeded: true; readonly succeededValue: Value }
  | { readonly isSucceeded: false; readonly triage: PlatformTriage };
