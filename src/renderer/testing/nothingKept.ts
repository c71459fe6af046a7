import { toast } from 'sonner';
import { afterAll, beforeEach, vi } from 'vitest';

// The files before it have run in the same browser.
beforeEach(() => {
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
