import { CheckIcon } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { SAVED_MARK_SHOWN_MILLISECONDS } from '#screens/catalogue/bands/rereadAndSavedMarkPolicy.ts';

/** Confirms that an entry was saved. Stays in its place while empty, so that it is announced. */
export function SavedMark({ isShown, text }: { readonly isShown: boolean; readonly text: string }) {
  return (
    <span
      role="status"
      data-saved-mark=""
      className="inline-flex items-center gap-1 text-sm font-medium whitespace-nowrap text-success"
    >
      {isShown && (
        <>
          <CheckIcon aria-hidden="true" className="size-3.5" />
          {text}
        </>
      )}
    </span>
  );
}

/** Shows the mark for a while, beginning anew with every saving. */
export function useSavedMark(): {
  readonly isSavedMarkShown: boolean;
  readonly showSavedMark: () => void;
} {
  const [isSavedMarkShown, setIsSavedMarkShown] = useState(false);
  const hiding = useRef<ReturnType<typeof setTimeout>>(undefined);
  const showSavedMark = useCallback(() => {
    clearTimeout(hiding.current);
    setIsSavedMarkShown(true);
    hiding.current = setTimeout(() => setIsSavedMarkShown(false), SAVED_MARK_SHOWN_MILLISECONDS);
  }, []);
  useEffect(() => () => clearTimeout(hiding.current), []);
  return { isSavedMarkShown, showSavedMark };
}
