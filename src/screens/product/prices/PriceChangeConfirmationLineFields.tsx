import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import type { PriceRangeProblem } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { SegmentedChoice } from '#screens/kit/choiceFields/SegmentedChoice.tsx';
import { MoneyInput } from '#screens/kit/fields/MoneyField.tsx';
import { priceRangeProblemText } from '#screens/kit/fields/priceRangeProblemText.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import type { PriceChangeLine } from './priceChangeConfirmation.ts';
import {
  type LineInput,
  lineInputAfterAdjustmentEntered,
  lineInputAfterAdjustmentLeft,
  lineInputAfterLeaving,
  lineInputAfterPriceEntered,
  readLinePrice,
  shownAdjustmentValueTextOf,
} from './priceChangeLineInput.ts';
import { currentPriceTextOf, originPriceNoteOf } from './priceChangeTexts.ts';

type PriceChangeConfirmationLineFieldsInputs = {
  readonly line: PriceChangeLine;
  readonly lineInput: LineInput;
  readonly lineNotice: CustomerNotice | null;
  readonly rangeProblem: PriceRangeProblem | null;
  readonly priceRoundingUnitYen: number;
  /** The marketplace's page differs from Selvio, and waits for the seller's choice. */
  readonly isHeld: boolean;
  readonly isDisabled: boolean;
  readonly onLineInput: (input: LineInput) => void;
};

export const ADJUSTMENT_FIELD_LABEL = '基準価格からの増減';
export const PRICE_FIELD_LABEL = '保存するとこの価格';

const ADJUSTMENT_UNITS = [
  { value: PriceAdjustmentKind.PERCENT, label: '%' },
  { value: PriceAdjustmentKind.YEN, label: '円' },
];

/** What one marketplace charges: as a difference and as a price, of which each follows the other. */
export function PriceChangeConfirmationLineFields({
  line,
  lineInput,
  lineNotice,
  rangeProblem,
  priceRoundingUnitYen,
  isHeld,
  isDisabled,
  onLineInput,
}: PriceChangeConfirmationLineFieldsInputs) {
  const { variationName, platformName } = line;
  const lineName = variationName === null ? platformName : `${variationName}・${platformName}`;
  const { adjustmentForm, priceText } = lineInput;
  const enterAdjustment = (change: Partial<LineInput['adjustmentForm']>) => {
    const entered = { ...adjustmentForm, ...change };
    onLineInput(lineInputAfterAdjustmentEntered(line, lineInput, entered, priceRoundingUnitYen));
  };
  /** Passing through a field enters nothing. */
  const leave = (left: LineInput) => {
    if (left !== lineInput) onLineInput(left);
  };
  const priceReading = readLinePrice(lineInput);
  const originPriceNote = originPriceNoteOf(line, lineInput);
  return (
    <li className="flex flex-col gap-3 py-4">
      <div className="flex items-center gap-2">
        <PlatformLogo platform={line} isDecorative />
        <span className="min-w-0 text-sm font-medium">{lineName}</span>
        <span className="ml-auto shrink-0 text-xs text-ink-faint tabular-nums">
          {currentPriceTextOf(line)}
        </span>
      </div>
      <div className="grid gap-x-4 gap-y-3 @min-[26rem]:grid-cols-2">
        <div className="flex min-w-0 flex-col gap-1">
          <span className={fieldLabelClass}>{ADJUSTMENT_FIELD_LABEL}</span>
          <div className="flex gap-2">
            <div className="shrink-0">
              <SegmentedChoice
                label={`${lineName}の増減の単位`}
                options={ADJUSTMENT_UNITS}
                chosenValue={adjustmentForm.kind}
                onChoose={(kind) => enterAdjustment({ kind })}
                isDisabled={isDisabled}
              />
            </div>
            <MoneyInput
              isPrice={false}
              aria-label={`${lineName}の${ADJUSTMENT_FIELD_LABEL}`}
              enteredText={adjustmentForm.valueText}
              shownText={shownAdjustmentValueTextOf(adjustmentForm)}
              disabled={isDisabled}
              onEnter={(valueText) => enterAdjustment({ valueText })}
              onLeave={() => leave(lineInputAfterAdjustmentLeft(line, lineInput))}
            />
          </div>
        </div>
        <div className="flex min-w-0 flex-col gap-1">
          <span className={fieldLabelClass}>{PRICE_FIELD_LABEL}</span>
          <MoneyInput
            aria-label={`${lineName}の${PRICE_FIELD_LABEL}`}
            enteredText={priceText}
            shownText={priceReading.isReadable ? formatNumberJa(priceReading.price) : priceText}
            aria-invalid={lineNotice !== null || rangeProblem !== null}
            disabled={isDisabled}
            onEnter={(text) => onLineInput(lineInputAfterPriceEntered(line, lineInput, text))}
            onLeave={() => leave(lineInputAfterLeaving(line, lineInput))}
          />
          {originPriceNote && (
            <span className="text-right text-xs text-ink-faint">{originPriceNote}</span>
          )}
        </div>
      </div>
      {line.listingSwitchIdsOfPrice.length > 1 && (
        <p className="text-xs text-warning">
          {platformName}では、すべての種類が同じ価格になります。種類ごとの価格は付けられません。
        </p>
      )}
      {isHeld && (
        <p className="text-xs text-warning">
          {platformName}の出品が Selvio と違うため、食い違いの欄で選ぶまで、この価格を送りません。
        </p>
      )}
      {lineNotice && <ScreenNoticeLine notice={lineNotice} />}
      {rangeProblem && <p className="text-xs text-danger">{priceRangeProblemText(rangeProblem)}</p>}
    </li>
  );
}
