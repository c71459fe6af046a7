import { useId, useState } from 'react';
import { priceRangeProblemsInSellerOrder } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import type { FinalPriceOutsideRange } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type {
  SellerCommonSettings,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { ChoiceSelectField } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { priceRangeProblemText } from '#screens/kit/fields/priceRangeProblemText.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { SectionArrivalFrame } from '#screens/navigation/SectionArrivalFrame.tsx';
import { PLATFORM_PRICE_SECTION_MARK } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import {
  noticeOfSettingsAnswer,
  platformPriceSwitchScreenOperationOf,
} from '#screens/sellerSettings/settingsAnswerNotices.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import { SettingsSurface } from '../SettingsSurface.tsx';
import {
  type SellerCommonSettingsPort,
  useSellerCommonSettingsEdit,
} from '../sellerDefaults/useSellerCommonSettingsEdit.ts';
import { describeSellerCommonSettingsEditing } from '../sellerDefaults.ts';
import {
  InitialPriceAdjustmentLines,
  type InitialPricePorts,
} from './InitialPriceAdjustmentLines.tsx';
import {
  describePlatformPriceDisabling,
  PlatformPriceDisablingKind,
  type PlatformPriceSwitchTrouble,
} from './priceSection.ts';

type PriceSettingsSectionInputs = {
  readonly ports: InitialPricePorts & {
    readonly serverPort: SellerCommonSettingsPort & {
      readonly switchPlatformPrice: (
        isPlatformPriceEnabled: boolean,
        screenOperation: ScreenOperationReference,
      ) => Promise<
        ServerAnswer<
          unknown,
          { readonly pricesOutsidePlatformRange?: readonly FinalPriceOutsideRange[] }
        >
      >;
    };
  };
  readonly settings: SellerSettings;
  readonly shownCommonSettings: ShownSettings<SellerCommonSettings>;
  /** Gives the settings once they have been read again. */
  readonly onChanged: () => Promise<ReadRecord<SellerSettings>>;
};

export function PriceSettingsSection(inputs: PriceSettingsSectionInputs) {
  const { ports, settings, onChanged } = inputs;
  return (
    <SettingsSurface>
      <PlatformPriceSwitch {...inputs} />
      <PriceRounding {...inputs} />
      <InitialPriceAdjustmentLines ports={ports} settings={settings} onChanged={onChanged} />
    </SettingsSurface>
  );
}

function PlatformPriceSwitch(inputs: PriceSettingsSectionInputs) {
  const checkboxId = useId();
  const { isSending, trouble, requestSwitch } = usePlatformPriceSwitch(inputs);
  return (
    <div className="flex flex-col gap-2">
      <SectionArrivalFrame
        sectionMark={PLATFORM_PRICE_SECTION_MARK}
        elementKind="div"
        className="flex min-h-8 items-center gap-2 rounded-lg"
      >
        <Checkbox
          id={checkboxId}
          checked={inputs.settings.isPlatformPriceEnabled}
          disabled={isSending}
          onCheckedChange={(isChecked) => requestSwitch(isChecked === true)}
        />
        <label htmlFor={checkboxId} className="text-sm font-medium">
          フリマ別価格を使う
        </label>
        <InfoHint label="フリマ別価格">
          フリマごとに基準価格と違う価格を付けられます。使わないにすると、入っているフリマ別価格と初期値はすべて消え、基準価格に戻ります。
        </InfoHint>
      </SectionArrivalFrame>
      {trouble?.notice && <ScreenNoticeLine notice={trouble.notice} />}
      {trouble?.text && (
        <p role="alert" className="text-xs text-danger">
          {trouble.text}
        </p>
      )}
      {trouble?.problems.map((problem) => (
        <p key={problem.listingSwitchId} className="text-xs text-danger tabular-nums">
          {priceRangeProblemText(problem)}
        </p>
      ))}
    </div>
  );
}

/** Giving up the marketplaces' own prices deletes them, so the seller is asked first. */
function usePlatformPriceSwitch({
  ports,
  settings: { selectedPlatforms },
  shownCommonSettings,
  onChanged,
}: PriceSettingsSectionInputs) {
  const isShown = useIsShown();
  const [isSending, setIsSending] = useState(false);
  const [trouble, setTrouble] = useState<PlatformPriceSwitchTrouble | null>(null);

  const fail = (failure: PlatformPriceSwitchTrouble) => {
    if (failure.notice && !isShown.current) shownCommonSettings.tellUnsavedChange(failure.notice);
    setTrouble(failure);
  };

  const send = async (isToBeUsed: boolean) => {
    setIsSending(true);
    const answer = await ports.serverPort.switchPlatformPrice(
      isToBeUsed,
      platformPriceSwitchScreenOperationOf(isToBeUsed),
    );
    if (answer.kind === ServerAnswerKind.DONE) {
      setTrouble(null);
    } else {
      const pricesOutsidePlatformRange =
        answer.kind === ServerAnswerKind.REFUSED ? (answer.pricesOutsidePlatformRange ?? []) : [];
      fail({
        notice: noticeOfSettingsAnswer(answer),
        text: null,
        problems: priceRangeProblemsInSellerOrder(pricesOutsidePlatformRange, selectedPlatforms),
      });
    }
    // Also after a failure: perhaps only the answer got lost.
    await onChanged();
    setIsSending(false);
  };

  /** The seller agrees to lose the prices of so many products: more may have come while the question stood open. */
  const disable = async (agreedProductCount: number | null): Promise<void> => {
    setIsSending(true);
    const { notice, record: settings } = await onChanged();
    setIsSending(false);
    if (notice || !settings) return fail({ notice, text: null, problems: [] });
    const { productCount = 0 } = settings.platformPriceDisablingConfirmation ?? {};
    const disabling = describePlatformPriceDisabling(
      settings.platformPriceDisablingConfirmation,
      settings.selectedPlatforms,
    );
    if (disabling.kind === PlatformPriceDisablingKind.CANNOT_DISABLE) {
      fail({ notice: null, text: disabling.text, problems: disabling.problems });
    } else if (agreedProductCount !== null && productCount <= agreedProductCount) {
      await send(false);
    } else if (await askConfirmation(disabling.confirmation)) {
      await disable(productCount);
    }
  };

  const requestSwitch = (isToBeUsed: boolean) => (isToBeUsed ? send(true) : disable(null));
  return { isSending, trouble, requestSwitch };
}

function PriceRounding({ ports, shownCommonSettings }: PriceSettingsSectionInputs) {
  const { notice, requestEdit } = useSellerCommonSettingsEdit(
    ports.serverPort,
    shownCommonSettings,
  );
  const { priceRounding } = describeSellerCommonSettingsEditing(shownCommonSettings.settings);
  return (
    <div className="flex flex-col gap-2">
      <SummaryLineList listLabel="価格の丸め" frame={SummaryListFrame.PANEL}>
        <ChoiceSelectField
          label="% で計算した価格の丸め"
          field={priceRounding}
          isDisabled={shownCommonSettings.isSending}
          onChoose={(priceRoundingUnitYen) => requestEdit(() => ({ priceRoundingUnitYen }))}
        />
      </SummaryLineList>
      <p className="text-xs text-ink-faint">
        % で計算した価格を丸める単位です。変えても、今ある商品の価格は変わりません。
      </p>
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
