import { toast } from 'sonner';
import { afterAll, beforeEach, vi } from 'vitest';

// The files before it have run in the same page.
beforeEach(() => {
  // A Tab beyond the last control leaves the frame of the tests, and the next one would press nothing in it.
  window.focus();
  // A press shortly before, at the same place, would make the first tap a second one.
  dispatchEvent(new PointerEvent('pointercancel'));
  // The next place for toasts would show them again.
  toast.dismiss();
  localStorage.clear();
  sessionStorage.clear();
});

afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});
