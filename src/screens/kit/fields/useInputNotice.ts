import { useCallback, useRef, useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/**
 * The notice that stands below a field while its text is refused. It comes and goes when the field is
 * left, and moves what stands below it: during a press it waits, so that the press still hits its button.
 */
export function useInputNotice() {
  const [inputNotice, showNotice] = useState<CustomerNotice | null>(null);
  const latestNotice = useRef<CustomerNotice | null>(null);
  const setRefusal = useCallback((refusal: ErrorNumberEntry | null) => {
    latestNotice.current = refusal && {
      text: refusal.customerGuide,
      errorNumber: refusal.number,
    };
    const show = () => showNotice(latestNotice.current);
    if (document.documentElement.matches(':active')) runAfterPress(show);
    else show();
  }, []);
  return { inputNotice, setRefusal };
}

function runAfterPress(action: () => void): void {
  const listening = new AbortController();
  const end = () => {
    listening.abort();
    // The click comes right after the mouse button went up.
    setTimeout(action);
  };
  for (const eventType of ['mouseup', 'dragend']) {
    window.addEventListener(eventType, end, { capture: true, signal: listening.signal });
  }
}
