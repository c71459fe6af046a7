import { toast } from 'sonner';
import { afterAll, beforeEach, vi } from 'vitest';

// All test files run in the same page, so each test first clears away what others have left.
beforeEach(() => {
  // A Tab beyond the last control leaves the frame of the tests. Keys would then reach nothing in it.
  window.focus();
  // A press shortly before, at the same place, would make the first tap a second one.
  dispatchEvent(new PointerEvent('pointercancel'));
  // Toasts that were left open would show up in the next test that has a place for them.
  toast.dismiss();
  localStorage.clear();
  sessionStorage.clear();
});

afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});
