import { useCallback, useSyncExternalStore } from 'react';

/** Whether the window matches a media condition; false where conditions can't be asked. */
export function useMediaCondition(condition: string): boolean {
  const listenForChange = useCallback(
    (onChange: () => void) => {
      const media = globalThis.matchMedia?.(condition);
      media?.addEventListener('change', onChange);
      return () => media?.removeEventListener('change', onChange);
    },
    [condition],
  );
  return useSyncExternalStore(
    listenForChange,
    () => globalThis.matchMedia?.(condition).matches ?? false,
    () => false,
  );
}
