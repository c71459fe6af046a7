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

type DirectPlatformWriteJob = ReturnType<typeof directPlatformWriteJobOf>;

/** The job queue, as those see it who write for a screen. */
export type DirectWrites = {
  readonly addDirectWrite: (job: DirectPlatformWriteJob) => void;
  /** Waiting or in progress. */
  readonly isDirectWriteQueued: (job: DirectPlatformWriteJob) => boolean;
};
