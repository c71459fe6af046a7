import type { ReactNode } from 'react';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindow, OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import type { SaleIntakeAnswering } from './useSaleIntakeAnswering.ts';

export type LinkingInputs = {
  readonly answering: SaleIntakeAnswering;
  readonly headline: string;
  readonly onClose: () => void;
};

/** The window around everything that the seller chooses before a sale counts. */
export function LinkingForm({
  title,
  description,
  answering: { isSending, notice },
  confirmLabel,
  onConfirm,
  onClose,
  children,
}: Omit<LinkingInputs, 'headline'> & {
  readonly title: string;
  readonly description: string;
  readonly confirmLabel: string;
  /** Null while something is still to be chosen. */
  readonly onConfirm: (() => unknown) | null;
  readonly children: ReactNode;
}) {
  return (
    <OperationWindow isOpen onClose={onClose} title={title} description={description}>
      <OperationWindowForm
        onConfirm={() => onConfirm?.()}
        confirmLabel={isSending ? '送っています…' : confirmLabel}
        isConfirmable={onConfirm !== null}
        isSending={isSending}
        onCancel={onClose}
      >
        <fieldset disabled={isSending} className="flex min-w-0 flex-col gap-4">
          {children}
          {notice && <ScreenNoticeLine notice={notice} followUps={notice.followUps} />}
        </fieldset>
      </OperationWindowForm>
    </OperationWindow>
  );
}
