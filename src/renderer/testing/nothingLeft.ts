import { toast } from 'sonner';
import { afterEach, vi } from 'vitest';
import { declineAllConfirmations } from '#screens/kit/confirmDialog/confirmDialog.ts';

// The files share their page: what one test has opened or stored, the next one must not meet.
afterEach(() => {
  declineAllConfirmations();
  toast.dismiss();
  localStorage.clear();
  sessionStorage.clear();
  vi.unstubAllGlobals();
});
