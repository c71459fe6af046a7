import { useState } from 'react';
import { isPriceEditSaved } from '#screens/catalogue/fields/committedPrice.ts';
import { priceEditOfEnteredPlatformPrices } from '#screens/catalogue/fields/platformPriceFields.ts';
import { PriceCommitKind } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { ClearableMoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
import { OperationWindow, OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { PriceSectionNotices } from './PriceSection.tsx';
import {
  decideLinePrices,
  originPricePlaceholderOf,
  PLATFORM_LINE_PRICE_DECIDING_LABEL,
  type PlatformLinePriceField,
  platformLinePriceFieldNameOf,
} from './platformLinePrice.ts';
import { type PriceSavingInputs, useProductPriceSaving } from './useProductPriceSaving.ts';

/** Every text differs from it, also an empty one. */
const UNKNOWN_PRICE = -1;

type PlatformLinePriceWindowInputs = PriceSavingInputs &
  Pick<ProductSectionProps, 'account'> & {
    readonly isOpen: boolean;
    readonly onClose: () => void;
    readonly fields: readonly PlatformLinePriceField[];
    readonly platformName: string;
  };

/** A marketplace's own prices, all saved by one button. */
export function PlatformLinePriceWindow({
  isOpen,
  onClose,
  product,
  serverPort,
  ...inputs
}: PlatformLinePriceWindowInputs) {
  const saving = useProductPriceSaving({ product, serverPort });
  const { lastAnswer } = saving;
  return (
    <>
      <OperationWindow isOpen={isOpen} onClose={onClose} title={`${inputs.platformName}の価格`}>
        <LinePriceForm saving={saving} product={product} onClose={onClose} {...inputs} />
      </OperationWindow>
      {lastAnswer && (
        <PriceSectionNotices answer={{ notice: null, removedNotices: lastAnswer.removedNotices }} />
      )}
    </>
  );
}

/** Lives as long as the window is open. */
function LinePriceForm({
  saving: { lastAnswer, savePlatformPrices },
  product,
  onClose,
  fields,
  platformName,
  account,
}: Omit<PlatformLinePriceWindowInputs, 'isOpen' | 'serverPort'> & {
  readonly saving: ReturnType<typeof useProductPriceSaving>;
}) {
  // A price that is read meanwhile must not make the untouched ones look changed.
  const [openedFields] = useState(fields);
  const [texts, setTexts] = useState<ReadonlyMap<number, string>>(
    () => new Map(fields.map((one) => [one.listingSwitchId, String(one.platformPrice ?? '')])),
  );
  const [inputNotices, setInputNotices] = useState<ReadonlyMap<number, CustomerNotice>>(new Map());
  const [isSaving, setIsSaving] = useState(false);
  const [hasAnswer, setHasAnswer] = useState(false);
  /** After a lost answer nobody knows what applies there, so that the price from before is one to send. */
  const [uncertainIds, setUncertainIds] = useState<ReadonlySet<number>>(new Set());
  const lookForResult = useLostAnswer(product);
  const latestTexts = useLatestValue(texts);

  const decide = async () => {
    if (isSaving) return;
    const decision = decideLinePrices(
      openedFields.map(({ listingSwitchId, platformPrice }) => ({
        listingSwitchId,
        readPrice: uncertainIds.has(listingSwitchId) ? UNKNOWN_PRICE : platformPrice,
        enteredText: texts.get(listingSwitchId) ?? '',
      })),
    );
    if (decision.kind === PriceCommitKind.REFUSED_INPUT) {
      setInputNotices(
        new Map(
          decision.refusedFields.map(({ listingSwitchId, errorDescription }) => [
            listingSwitchId,
            noticeOfError(errorDescription),
          ]),
        ),
      );
      return;
    }
    setInputNotices(new Map());
    const { enteredPlatformPrices } = decision;
    const [firstEntered] = enteredPlatformPrices;
    if (!firstEntered) {
      onClose();
      return;
    }
    lookForResult(null);
    setIsSaving(true);
    const places = productSavingPlacesOf(account);
    const { lane } = places.platformPrice(firstEntered.listingSwitchId);
    const { end } = await account.enqueue(lane, () => savePlatformPrices(enteredPlatformPrices));
    setIsSaving(false);
    setHasAnswer(true);
    const endSaved = () => {
      for (const { listingSwitchId } of enteredPlatformPrices) {
        // What stood unsaved in the marketplace's line is overtaken.
        account.fieldOf(places.platformPrice(listingSwitchId).fieldId).dropText();
      }
      onClose();
    };
    if (end === SaveEnd.SAVED) endSaved();
    if (end !== SaveEnd.NOT_REACHED) return;
    setUncertainIds(new Set(enteredPlatformPrices.map(({ listingSwitchId }) => listingSwitchId)));
    lookForResult({
      isDoneOn: (latestProduct) =>
        latestTexts.current === texts &&
        isPriceEditSaved(priceEditOfEnteredPlatformPrices(enteredPlatformPrices), latestProduct),
      onFoundDone: endSaved,
    });
  };

  const shownAnswer = hasAnswer ? lastAnswer : null;
  return (
    <OperationWindowForm
      onConfirm={decide}
      confirmLabel={PLATFORM_LINE_PRICE_DECIDING_LABEL}
      isConfirmable
      isSending={isSaving}
      onCancel={onClose}
    >
      <div className="flex flex-col gap-4">
        {openedFields.map((field) => {
          const { listingSwitchId, variationName } = field;
          return (
            <div key={listingSwitchId} className="flex min-w-0 flex-col gap-1">
              {variationName !== null && <span className={fieldLabelClass}>{variationName}</span>}
              <ClearableMoneyField
                entering={{
                  enteredText: texts.get(listingSwitchId) ?? '',
                  setEnteredText: (text) =>
                    setTexts((latest) => new Map(latest).set(listingSwitchId, text)),
                  inputNotice: inputNotices.get(listingSwitchId) ?? null,
                  commitEnteredPrice: () => {},
                }}
                aria-label={platformLinePriceFieldNameOf(field, platformName)}
                placeholder={originPricePlaceholderOf(field)}
                commitsOnLeaving={false}
                rangeProblems={shownAnswer?.rangeProblems.filter(
                  (problem) => problem.listingSwitchId === listingSwitchId,
                )}
              />
            </div>
          );
        })}
        {shownAnswer?.notice && <ScreenNoticeLine notice={shownAnswer.notice} />}
      </div>
    </OperationWindowForm>
  );
}
