const MAX_CONCURRENT_READINGS = 6;

/** In their order, a few at a time, and no further one once they are no longer wanted. */
export async function readWithConcurrencyLimit<Subject>(
  subjects: readonly Subject[],
  read: (subject: Subject) => Promise<unknown>,
  isStillWanted: () => boolean,
): Promise<void> {
  const waiting = subjects.values();
  const readOneAfterTheOther = async () => {
    // All readers take from this one iterator.
    for (const subject of waiting) {
      if (!isStillWanted()) return;
      await read(subject);
    }
  };
  await Promise.all(Array.from({ length: MAX_CONCURRENT_READINGS }, readOneAfterTheOther));
}
