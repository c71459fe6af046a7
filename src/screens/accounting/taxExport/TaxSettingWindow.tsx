import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  describeTaxSettingSection,
  type SellerTaxSetting,
} from '#screens/catalogue/settings/taxSetting.ts';
import { OnOffToggle } from '#screens/kit/basics/OnOffToggle.tsx';
import { SegmentedChoice } from '#screens/kit/choiceFields/SegmentedChoice.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  OperationWindow,
  OperationWindowCloseActions,
} from '#screens/kit/windows/OperationWindow.tsx';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import {
  type BookSettings,
  type BookSettingsPort,
  type ShownBookSettings,
  sellerTaxSettingOf,
} from './useBookSettings.ts';

/** Each choice is saved at once. */
export function TaxSettingWindow({
  isOpen,
  readingNotice,
  onClose,
  ...editing
}: TaxSettingEditing & {
  readonly isOpen: boolean;
  /** Why nothing is read. */
  readonly readingNotice: CustomerNotice | null;
  readonly onClose: () => void;
}) {
  const taxSetting = sellerTaxSettingOf(editing.shown.settings);
  return (
    <OperationWindow
      isOpen={isOpen}
      onClose={onClose}
      title="税の設定"
      description="申告ソフト向けの CSV の仕訳に使います。保存した後に出す CSV から変わります。"
    >
      {taxSetting && <TaxSettingControls {...editing} taxSetting={taxSetting} />}
      {readingNotice && <ScreenNoticeLine notice={readingNotice} />}
      <OperationWindowCloseActions onClose={onClose} />
    </OperationWindow>
  );
}

type TaxSettingEditing = {
  readonly shown: ShownBookSettings;
  readonly editSellerTaxSetting: BookSettingsPort['editSellerTaxSetting'];
};

function TaxSettingControls({
  editSellerTaxSetting,
  shown,
  taxSetting,
}: TaxSettingEditing & { readonly taxSetting: SellerTaxSetting }) {
  const { notice, requestEdit } = useSettingsEdit<BookSettings>(shown, {
    send: editSellerTaxSetting,
  });
  useWindowClosingHold(shown.isSending);
  const view = describeTaxSettingSection(taxSetting);
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-col gap-1.5">
        <span className="text-xs text-ink-faint">事業の形</span>
        <SegmentedChoice
          label="事業の形"
          options={view.businessEntityChoices.map(({ businessEntityKind, label }) => ({
            value: businessEntityKind,
            label,
          }))}
          chosenValue={taxSetting.businessEntityKind}
          isDisabled={shown.isSending}
          onChoose={(businessEntityKind) => void requestEdit(() => ({ businessEntityKind }))}
        />
        <p className="text-xs text-ink-faint">{view.donationLedgerAccountText}</p>
      </div>
      <OnOffToggle
        label="課税事業者"
        description={view.taxCategoryText}
        isOn={view.isTaxableBusiness}
        isSending={shown.isSending}
        onToggle={(isTaxableBusiness) => void requestEdit(() => ({ isTaxableBusiness }))}
      />
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
