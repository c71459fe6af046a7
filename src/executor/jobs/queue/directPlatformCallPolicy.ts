/** Marketplace calls that a screen asks for. */
export enum DirectPlatformCallKind {
  /** Made at once, beside the queue. */
  DIRECT_PLATFORM_READ = 'DIRECT_PLATFORM_READ',
  /** Goes first among the account's jobs. */
  DIRECT_PLATFORM_WRITE = 'DIRECT_PLATFORM_WRITE',
}

/** The job that carries out a write; an identity waits only once. */
export function directPlatformWriteJobOf(platformAccountId: string, callIdentity: string) {
  const jobKind = DirectPlatformCallKind.DIRECT_PLATFORM_WRITE as const;
  return { platformAccountId, jobKind, jobIdentity: `${jobKind}:${callIdentity}` };
}
