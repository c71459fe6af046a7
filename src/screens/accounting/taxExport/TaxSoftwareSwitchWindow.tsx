import { OperationWindow, OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import type { TaxSoftwareSwitchConfirmation } from '../taxCsv/taxSoftwareSwitch.ts';

/** Open while there is something to confirm. */
export function TaxSoftwareSwitchWindow({
  confirmation,
  onConfirm,
  onCancel,
}: {
  readonly confirmation: TaxSoftwareSwitchConfirmation | null;
  readonly onConfirm: () => void;
  readonly onCancel: () => void;
}) {
  if (!confirmation) return null;
  return (
    <OperationWindow isOpen onClose={onCancel} title={confirmation.title}>
      <form
        className="flex flex-col gap-2 text-sm leading-6"
        onSubmit={(event) => {
          event.preventDefault();
          onConfirm();
        }}
      >
        <p>{confirmation.description}</p>
        <p className="text-ink-faint">{confirmation.returningNote}</p>
        <OperationWindowActions
          confirmLabel={confirmation.confirmLabel}
          isConfirmable
          onCancel={onCancel}
        />
      </form>
    </OperationWindow>
  );
}
