import { Toaster } from 'sonner';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';

/** What lies over every screen: short notices, and the question that waits for an answer. */
export function ScreenOverlayHosts() {
  return (
    <>
      <Toaster position="top-right" richColors closeButton />
      <ConfirmDialogHost />
    </>
  );
}
