import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { ToastHost } from '#screens/kit/notices/ToastHost.tsx';

/** What lies over every screen: short notices, and the question that waits for an answer. */
export function ScreenOverlayHosts() {
  return (
    <>
      <ToastHost />
      <ConfirmDialogHost />
    </>
  );
}
