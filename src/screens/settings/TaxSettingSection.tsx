import { useId } from 'react';
import {
  describeTaxSettingSection,
  type SellerTaxSetting,
} from '#screens/catalogue/settings/taxSetting.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import { SettingsSurface } from './SettingsSurface.tsx';

type TaxSettingSectionInputs = {
  readonly serverPort: Pick<SelvioSettingsScreenServer, 'editSellerTaxSetting'>;
  readonly shownTaxSetting: ShownSettings<SellerTaxSetting>;
};

export function TaxSettingSection({ serverPort, shownTaxSetting }: TaxSettingSectionInputs) {
  const idStart = useId();
  const { notice, requestEdit } = useSettingsEdit(shownTaxSetting, {
    send: (edit) => serverPort.editSellerTaxSetting(edit),
  });
  const { settings, isSending } = shownTaxSetting;
  const view = describeTaxSettingSection(settings);
  return (
    <SettingsSurface>
      <p className="text-sm leading-6 text-ink-soft">
        会計の画面で出す申告ソフト向けの CSV の仕訳に使います。保存した後に出す CSV から変わります。
      </p>
      <fieldset disabled={isSending} className="flex flex-col gap-1">
        <legend className={fieldLabelClass}>事業の形</legend>
        <div className="flex gap-6">
          {view.businessEntityChoices.map(({ businessEntityKind, label, isSelected }) => (
            <label
              key={businessEntityKind}
              className="flex min-h-8 items-center gap-2 text-sm pointer-coarse:min-h-11"
            >
              <input
                type="radio"
                name={`${idStart}businessEntityKind`}
                checked={isSelected}
                onChange={() => requestEdit(() => ({ businessEntityKind }))}
                className="size-4 accent-accent"
              />
              {label}
            </label>
          ))}
        </div>
        <p className="text-xs text-ink-faint">{view.donationLedgerAccountText}</p>
      </fieldset>
      <div className="flex flex-col gap-1">
        <div className="flex min-h-8 items-center gap-2 pointer-coarse:min-h-11">
          <Checkbox
            id={`${idStart}isTaxableBusiness`}
            checked={view.isTaxableBusiness}
            disabled={isSending}
            onCheckedChange={(checked) =>
              requestEdit(() => ({ isTaxableBusiness: checked === true }))
            }
          />
          <label htmlFor={`${idStart}isTaxableBusiness`} className="text-sm">
            課税事業者
          </label>
        </div>
        <p className="text-xs text-ink-faint">{view.taxCategoryText}</p>
      </div>
      {notice && <ScreenNoticeLine notice={notice} />}
    </SettingsSurface>
  );
}
