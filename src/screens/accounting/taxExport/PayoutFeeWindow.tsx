import { OnOffToggle } from '#screens/kit/basics/OnOffToggle.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  OperationWindow,
  OperationWindowCloseActions,
} from '#screens/kit/windows/OperationWindow.tsx';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import { PAYOUT_FEE_SETTING_NAME, type PayoutFeeWindowView } from '../taxCsv/payoutFeeLine.ts';
import { InfoNote } from './InfoNote.tsx';
import type { BookSettings, BookSettingsPort, ShownBookSettings } from './useBookSettings.ts';

type PayoutFeeEditing = {
  readonly view: PayoutFeeWindowView;
  readonly shown: ShownBookSettings;
  readonly editAccountingInclusion: BookSettingsPort['editAccountingInclusion'];
};

export function PayoutFeeWindow({
  isOpen,
  onClose,
  ...editing
}: PayoutFeeEditing & { readonly isOpen: boolean; readonly onClose: () => void }) {
  return (
    <OperationWindow
      isOpen={isOpen}
      onClose={onClose}
      title={PAYOUT_FEE_SETTING_NAME}
      description={editing.view.leadText}
    >
      <PayoutFeeControls {...editing} />
      <OperationWindowCloseActions onClose={onClose} />
    </OperationWindow>
  );
}

function PayoutFeeControls({ editAccountingInclusion, shown, view }: PayoutFeeEditing) {
  const { notice, requestEdit } = useSettingsEdit<BookSettings>(shown, {
    send: ({ includesPayoutFeesInAccounting }) =>
      editAccountingInclusion(includesPayoutFeesInAccounting === true),
  });
  useWindowClosingHold(shown.isSending);
  return (
    <div className="flex flex-col gap-2">
      <OnOffToggle
        label={view.toggleLabel}
        description={view.toggleDescription}
        isOn={shown.settings.includesPayoutFeesInAccounting === true}
        isSending={shown.isSending}
        onToggle={(isIncluded) =>
          void requestEdit(() => ({ includesPayoutFeesInAccounting: isIncluded }))
        }
      />
      <InfoNote text={view.freeeNoteText} />
      <InfoNote text={view.doubleCountingCautionText} isCaution />
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
