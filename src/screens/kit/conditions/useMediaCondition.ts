import { useCallback, useMemo, useSyncExternalStore } from 'react';

/** Whether the window matches a media condition; false where conditions can't be asked. */
export function useMediaCondition(condition: string): boolean {
  // Kept, because React looks several times in each drawing, and a long table has many who ask.
  const media = useMemo(() => globalThis.matchMedia?.(condition), [condition]);
  const listenForChange = useCallback(
    (onChange: () => void) => {
      media?.addEventListener('change', onChange);
      return () => media?.removeEventListener('change', onChange);
    },
    [media],
  );
  return useSyncExternalStore(
    listenForChange,
    () => media?.matches ?? false,
    () => false,
  );
}
