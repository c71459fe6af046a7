import { useEffect, useState, useSyncExternalStore } from 'react';
import {
  PriceCommitKind,
  type PriceRangeProblem,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { SaveEnd, SaveRequest } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { ClearableMoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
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

type PlatformLinePriceWindowInputs = PriceSavingInputs &
  Pick<ProductSectionProps, 'readingNumber' | 'account'> & {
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
  /** What was typed and not saved goes with the window. */
  const close = () => {
    const { platformPrice } = productSavingPlacesOf(inputs.account);
    for (const { listingSwitchId } of inputs.fields) {
      inputs.account.fieldOf(platformPrice(listingSwitchId).fieldId).dropText();
    }
    onClose();
  };
  return (
    <>
      <OperationWindow isOpen={isOpen} onClose={close} title={`${inputs.platformName}の価格`}>
        <LinePriceForm saving={saving} onClose={close} {...inputs} />
      </OperationWindow>
      {lastAnswer && <PriceSectionNotices answer={{ ...lastAnswer, notice: null }} />}
    </>
  );
}

function LinePriceForm({
  saving: { lastAnswer, savePlatformPrices },
  onClose,
  fields,
  platformName,
  readingNumber,
  account,
}: Omit<PlatformLinePriceWindowInputs, 'isOpen' | 'product' | 'serverPort'> & {
  readonly saving: ReturnType<typeof useProductPriceSaving>;
}) {
  const [inputNotices, setInputNotices] = useState<ReadonlyMap<number, CustomerNotice>>(new Map());
  const [isSending, setIsSending] = useState(false);
  /** True from a press on the save button until the seller types on. */
  const [isDecided, setIsDecided] = useState(false);
  useSyncExternalStore(account.listenForChange, account.changeCount);
  const placeOf = productSavingPlacesOf(account).platformPrice;
  const savedFieldOf = ({ listingSwitchId }: { readonly listingSwitchId: number }) =>
    account.fieldOf<number | null>(placeOf(listingSwitchId).fieldId);
  const unsavedFields = fields.filter((field) => savedFieldOf(field).hasUnsavedText());

  // Done also when a later reading finds prices whose answer got lost.
  const isDone = isDecided && !isSending && unsavedFields.length === 0;
  const latestClosing = useLatestValue(onClose);
  useEffect(() => {
    if (isDone) latestClosing.current();
  }, [isDone, latestClosing]);

  const decide = async () => {
    if (isSending) return;
    const decision = decideLinePrices(
      unsavedFields.map((field) => ({
        listingSwitchId: field.listingSwitchId,
        readPrice: UNKNOWN_PRICE,
        enteredText: savedFieldOf(field).typedText() ?? '',
      })),
    );
    if (decision.kind === PriceCommitKind.REFUSED_INPUT) {
      const notices = decision.refusedFields.map(
        ({ listingSwitchId, errorDescription }) =>
          [listingSwitchId, noticeOfError(errorDescription)] as const,
      );
      setInputNotices(new Map(notices));
      return;
    }
    setInputNotices(new Map());
    setIsDecided(true);
    setIsSending(true);
    const { enteredPlatformPrices } = decision;
    const request = new SaveRequest(() => savePlatformPrices(enteredPlatformPrices));
    const sent = enteredPlatformPrices.map(({ listingSwitchId, price }) => {
      const { lane } = placeOf(listingSwitchId);
      const { platformPrice: value = null } =
        fields.find((one) => one.listingSwitchId === listingSwitchId) ?? {};
      const read = { value, readingNumber };
      savedFieldOf({ listingSwitchId }).save({ value: price, read, lane, textOf, request });
      return account.enqueue(lane, () => {});
    });
    await Promise.all(sent);
    setIsSending(false);
  };

  const failureNotice = unsavedFields
    .map((field) => savedFieldOf(field).unsavedNotice())
    .find((notice) => notice !== null);
  return (
    <OperationWindowForm
      onConfirm={decide}
      confirmLabel={PLATFORM_LINE_PRICE_DECIDING_LABEL}
      isConfirmable
      isSending={isSending}
      onCancel={onClose}
    >
      <div className="flex flex-col gap-4">
        {fields.map((field) => (
          <LinePriceField
            key={field.listingSwitchId}
            field={field}
            platformName={platformName}
            readingNumber={readingNumber}
            place={placeOf(field.listingSwitchId)}
            inputNotice={inputNotices.get(field.listingSwitchId) ?? null}
            rangeProblems={unsavedFields.includes(field) ? lastAnswer?.rangeProblems : []}
            onType={() => setIsDecided(false)}
          />
        ))}
        {failureNotice && <ScreenNoticeLine notice={failureNotice} />}
      </div>
    </OperationWindowForm>
  );
}

function LinePriceField({
  field,
  platformName,
  readingNumber,
  place,
  inputNotice,
  rangeProblems = [],
  onType,
}: {
  readonly field: PlatformLinePriceField;
  readonly platformName: string;
  readonly readingNumber: number;
  readonly place: SavingPlace;
  readonly inputNotice: CustomerNotice | null;
  readonly rangeProblems: readonly PriceRangeProblem[] | undefined;
  readonly onType: () => void;
}) {
  const { listingSwitchId, variationName, platformPrice } = field;
  const { text, enterText } = useSavedField<number | null>({
    read: { value: platformPrice, readingNumber },
    textOf,
    readText: () => null, // the button reads and saves all of them
    save: () => SaveEnd.DECLINED,
    isSavedByButton: true,
    place,
  });
  return (
    <div className="flex min-w-0 flex-col gap-1">
      {variationName !== null && <span className={fieldLabelClass}>{variationName}</span>}
      <ClearableMoneyField
        entering={{
          enteredText: text,
          setEnteredText: (newText) => {
            if (newText !== text) onType();
            enterText(newText);
          },
          inputNotice,
          commitEnteredPrice: () => {},
        }}
        aria-label={platformLinePriceFieldNameOf(field, platformName)}
        placeholder={originPricePlaceholderOf(field)}
        commitsOnLeaving={false}
        rangeProblems={rangeProblems.filter((one) => one.listingSwitchId === listingSwitchId)}
      />
    </div>
  );
}

/** The fields know which prices changed: here every text counts as new, also an empty one. */
const UNKNOWN_PRICE = -1;

function textOf(price: number | null): string {
  return String(price ?? '');
}
