import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';

/** The executor's own guide for what it could not read; null when the marketplace's answer was the reason. */
export function executorGuideOf({
  notReadReason,
  errorNumber,
}: {
  readonly notReadReason: string;
  readonly errorNumber: string;
}): string | null {
  return notReadReason === 'PLATFORM_CALL_NOT_SUCCEEDED'
    ? null
    : executorGuideOfErrorNumber(errorNumber);
}

/** Null for a number that isn't the executor's. */
export function executorGuideOfErrorNumber(errorNumber: string): string | null {
  const entry = Object.values(AssemblyErrorNumber).find(({ number }) => number === errorNumber);
  return entry?.customerGuide ?? null;
}
