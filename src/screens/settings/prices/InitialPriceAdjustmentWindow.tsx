import { useState } from 'react';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { saveEndOfAnswer } from '#screens/catalogue/saving/saveEndOfAnswer.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type {
  InitialPriceAdjustment,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { SegmentedChoice } from '#screens/kit/choiceFields/SegmentedChoice.tsx';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindow, OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import { noticeOfSettingsAnswer } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import {
  InitialPriceDirection,
  InitialPriceWay,
  initialPriceAdjustmentFormOf,
  initialPriceExampleTextOf,
  isInitialPriceAdjustmentChanged,
  readInitialPriceAdjustmentForm,
} from './initialPriceAdjustment.ts';
import type { SavedInitialPriceAdjustment } from './initialPriceApplication.ts';
import type { InitialPriceLine } from './priceSection.ts';

export type InitialPriceAdjustmentPort = Pick<
  SelvioSettingsScreenServer,
  'editInitialPriceAdjustment'
>;

type InitialPriceAdjustmentWindowInputs = {
  readonly serverPort: InitialPriceAdjustmentPort;
  readonly line: InitialPriceLine;
  readonly currentAdjustment: InitialPriceAdjustment | null;
  readonly priceRoundingUnitYen: number;
  readonly onSaved: (saved: SavedInitialPriceAdjustment) => void;
  /** Gives the settings once they have been read again. */
  readonly reread: () => Promise<ReadRecord<SellerSettings>>;
  readonly onClose: () => void;
};

export function InitialPriceAdjustmentWindow(inputs: InitialPriceAdjustmentWindowInputs) {
  const { line, onClose } = inputs;
  return (
    <OperationWindow isOpen onClose={onClose} title={`${line.platformName}の価格の初期値`}>
      <AdjustmentForm {...inputs} />
    </OperationWindow>
  );
}

function AdjustmentForm({
  serverPort,
  line,
  currentAdjustment,
  priceRoundingUnitYen,
  onSaved,
  reread,
  onClose,
}: InitialPriceAdjustmentWindowInputs) {
  const [form, setForm] = useState(() => initialPriceAdjustmentFormOf(currentAdjustment));
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [isSaving, setIsSaving] = useState(false);
  /** After a lost answer, the adjustment from before: chosen again, it has to be sent as well. */
  const [doubted, setDoubted] = useState<Pick<
    SavedInitialPriceAdjustment,
    'previousAdjustment'
  > | null>(null);
  const reading = readInitialPriceAdjustmentForm(form);
  const exampleText = initialPriceExampleTextOf(reading, priceRoundingUnitYen);

  const save = async () => {
    if (isSaving) return;
    if (!reading.isReadable) {
      setNotice(reading.notice);
      return;
    }
    const { adjustment } = reading;
    setIsSaving(true);
    // The phone may have set another one since the window opened, or given up such prices.
    const { notice: readingNotice, record } = await reread();
    if (readingNotice || !record) {
      setIsSaving(false);
      setNotice(readingNotice);
      return;
    }
    const platform = record.selectedPlatforms.find((one) => one.platformCode === line.platformCode);
    const previousAdjustment = doubted
      ? doubted.previousAdjustment
      : (platform?.sellerPlatformPreference.initialPriceAdjustment ?? null);
    if (
      !platform ||
      !record.isPlatformPriceEnabled ||
      (!doubted && !isInitialPriceAdjustmentChanged(previousAdjustment, adjustment))
    ) {
      onClose();
      return;
    }
    const answer = await serverPort.editInitialPriceAdjustment(
      line.platformCode,
      adjustment,
      ScreenOperation.SAVE_PLATFORM_DEFAULTS,
    );
    setIsSaving(false);
    if (answer.kind === ServerAnswerKind.DONE) {
      onSaved({ line, adjustment, previousAdjustment });
      return;
    }
    if (saveEndOfAnswer(answer) === SaveEnd.NOT_REACHED) setDoubted({ previousAdjustment });
    setNotice(noticeOfSettingsAnswer(answer, { platformName: line.platformName }));
    // Perhaps only the answer got lost.
    void reread();
  };

  return (
    <OperationWindowForm
      onConfirm={save}
      confirmLabel="保存"
      isConfirmable
      isSending={isSaving}
      onCancel={onClose}
    >
      <div className="flex flex-col gap-4">
        <ChoiceLineList
          groupLabel="初期値の決め方"
          offers={WAY_OFFERS}
          choosing={{
            form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING,
            chosenChoiceName: form.way,
            onChosenChange: (way) => setForm({ ...form, way: way as InitialPriceWay }), // one of the offers
          }}
        />
        {form.way !== InitialPriceWay.SAME_AS_BASE && (
          <>
            <SegmentedChoice
              label="高くするか安くするか"
              options={DIRECTION_OPTIONS}
              chosenValue={form.direction}
              onChoose={(direction) => setForm({ ...form, direction })}
            />
            <TextField
              label={form.way === InitialPriceWay.PERCENT ? '割合（%）' : '金額（円）'}
              value={form.amountText}
              onChange={(amountText) => setForm({ ...form, amountText })}
              inputMode="decimal"
              widthClass="w-40"
            />
          </>
        )}
        {exampleText && <p className="text-sm tabular-nums">{exampleText}</p>}
        {notice && <ScreenNoticeLine notice={notice} />}
      </div>
    </OperationWindowForm>
  );
}

const WAY_OFFERS = [
  { choiceName: InitialPriceWay.SAME_AS_BASE, label: '基準価格と同じ' },
  { choiceName: InitialPriceWay.PERCENT, label: '割合で変える' },
  { choiceName: InitialPriceWay.YEN, label: '金額で変える' },
];

const DIRECTION_OPTIONS = [
  { value: InitialPriceDirection.RAISE, label: '高くする' },
  { value: InitialPriceDirection.LOWER, label: '安くする' },
];
