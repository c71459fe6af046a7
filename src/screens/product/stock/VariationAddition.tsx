import { PlusIcon } from 'lucide-react';
import { useEffect, useId, useRef, useState, useSyncExternalStore } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
  withoutNotice,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { isEndOpen, ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { priceRangeProblemText } from '#screens/kit/fields/priceRangeProblemText.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
import { VARIATION_ADDITION_OPENING_CLASS } from '#screens/kit/tradesAndListings/variationLineClasses.ts';
import { ORGANIZATION_LANE } from '#screens/productFields/productSavingPlaces.ts';
import { saveInputBeforeListing } from '#screens/productFields/savingBeforeListing.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import type { VariationAdditionDraft } from './useVariationAdditionDraft.ts';
import {
  type AddedVariationSwitchChoice,
  addedVariationPriceProblemsOf,
  addedVariationSwitchChoicesOf,
  addedVariationSwitchNoteOf,
  decideVariationToAdd,
  toggleAddedVariationSwitch,
  type VariationAdditionFormTexts,
} from './variationAddition.ts';

type VariationAdditionInputs = {
  readonly section: Pick<
    VariationSection<'readAddedVariationSwitchInitialValues' | 'addVariation'>,
    | 'product'
    | 'variationStocks'
    | 'addableListingSettings'
    | 'selectedPlatforms'
    | 'serverPort'
    | 'account'
  >;
  readonly additionDraft: VariationAdditionDraft;
};

const LABEL = '種類を追加';

const FIELDS: readonly {
  readonly textName: keyof VariationAdditionFormTexts;
  readonly label: string;
  readonly placeholder?: string;
  readonly inputMode?: 'numeric';
}[] = [
  { textName: 'nameText', label: '種類名' },
  { textName: 'stockText', label: '在庫', inputMode: 'numeric' },
  { textName: 'skuText', label: 'SKU' },
  { textName: 'janText', label: 'JAN' },
  {
    textName: 'variationPriceText',
    label: '種類の価格',
    placeholder: '基準価格',
    inputMode: 'numeric',
  },
];

export function VariationAddition(inputs: VariationAdditionInputs) {
  const { isOpen, open } = inputs.additionDraft;
  const [isOpenedNow, setIsOpenedNow] = useState(false);
  if (isOpen) return <VariationAdditionForm {...inputs} isOpenedNow={isOpenedNow} />;
  return (
    <button
      type="button"
      onClick={() => {
        setIsOpenedNow(true);
        open();
      }}
      className={VARIATION_ADDITION_OPENING_CLASS}
    >
      <PlusIcon aria-hidden="true" />
      {LABEL}
    </button>
  );
}

export function VariationAdditionForm({
  section: {
    product,
    variationStocks,
    addableListingSettings,
    selectedPlatforms,
    serverPort,
    account,
  },
  additionDraft: { form, toggledListingSettingIds, changeForm, toggleListingSetting, clear },
  isOpenedNow = false,
}: VariationAdditionInputs & {
  /** By a press, and not with what was typed before: the first field takes the focus. */
  readonly isOpenedNow?: boolean;
}) {
  const [initialValuesReading] = useState(() =>
    newServerReading(() => serverPort.readAddedVariationSwitchInitialValues(productId)),
  );
  const initialValues = useSyncExternalStore(
    initialValuesReading.listenForChange,
    initialValuesReading.latest,
  );
  const listingSettingIds = addableListingSettings.map((one) => one.listingSettingId).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a marketplace may be chosen while the form is open
  useEffect(() => {
    void initialValuesReading.reread();
  }, [initialValuesReading, listingSettingIds]);
  const isShown = useIsShown();
  const isGivenUp = useRef(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [priceProblemTexts, setPriceProblemTexts] = useState<readonly string[]>([]);
  const { productId } = product;
  const lookForResult = useLostAnswer(product);
  const latestForm = useLatestValue(form);
  const choicesOf = ({ record }: typeof initialValues) =>
    toggledListingSettingIds.reduce(
      toggleAddedVariationSwitch,
      addedVariationSwitchChoicesOf(record ?? [], addableListingSettings, selectedPlatforms),
    );
  const latestChoicesOf = useLatestValue(choicesOf);

  const tell = (failureNotice: CustomerNotice, isDoneOn?: (latest: ProductDetail) => boolean) => {
    if (isShown.current) setNotice(failureNotice);
    else void account.tellUnsavedChange(failureNotice, isDoneOn);
  };
  const add = async () => {
    const isKnown = () => {
      const { record, notice: failure } = initialValuesReading.latest();
      return record !== null && failure === null;
    };
    // Without them, the variation would be for sale nowhere.
    if (!isKnown()) await initialValuesReading.reread();
    if (!isKnown()) return;
    const choices = latestChoicesOf.current(initialValuesReading.latest());
    const activeNames = variationStocks.map(({ name }) => name);
    const decision = decideVariationToAdd(form, choices, activeNames);
    setPriceProblemTexts([]);
    if (!decision.isSendable) {
      const { customerGuide, number } = decision.errorDescription;
      setNotice({ text: customerGuide, errorNumber: number });
      return;
    }
    const isListing = decision.variationToAdd.chosenListingSwitches.some(({ isOn }) => isOn);
    const inputNotice = isListing && (await saveInputBeforeListing(account));
    // The photos of a product may take minutes to save.
    if (isGivenUp.current) return;
    if (inputNotice) {
      tell(inputNotice);
      return;
    }
    const answer = await account.enqueue(ORGANIZATION_LANE, () =>
      serverPort.addVariation(productId, decision.variationToAdd),
    );
    const endAdding = () => {
      // The seller may be typing the next one already.
      if (latestForm.current === form) clear();
    };
    if (answer.kind === ServerAnswerKind.DONE) {
      endAdding();
      return;
    }
    account.tellDeclined();
    const failureNotice = noticeOfFailedAnswer(answer);
    const isDoneOn = ({ variations }: ProductDetail) =>
      variations.some(({ name }) => name === decision.variationToAdd.name);
    if (isEndOpen(answer)) {
      lookForResult({
        isDoneOn,
        onFoundDone: () => {
          setNotice(withoutNotice(failureNotice));
          endAdding();
        },
      });
    }
    tell(failureNotice, isEndOpen(answer) ? isDoneOn : undefined);
    if (answer.kind === ServerAnswerKind.REFUSED) {
      setPriceProblemTexts(
        addedVariationPriceProblemsOf(
          answer.addedVariationFinalPricesOutsideRange ?? [],
          selectedPlatforms,
        ).map(priceRangeProblemText),
      );
    }
  };

  const giveUp = () => {
    isGivenUp.current = true;
    clear();
  };

  const shownChoices = choicesOf(initialValues);
  const shownNotice = initialValues.notice ?? notice;
  return (
    <section
      aria-label={LABEL}
      className="mt-2 flex flex-col gap-4 rounded-lg border border-line-strong p-4"
    >
      <div className="grid grid-cols-[repeat(auto-fit,minmax(8.5rem,1fr))] gap-3">
        {FIELDS.map(({ textName, ...field }, position) => (
          <AdditionField
            key={textName}
            {...field}
            autoFocus={isOpenedNow && position === 0}
            text={form[textName]}
            onChange={(text) => changeForm({ [textName]: text })}
          />
        ))}
      </div>
      {shownChoices.length > 0 && (
        <div className="flex flex-col gap-2">
          {shownChoices.map((choice) => (
            <SwitchChoice
              key={choice.listingSettingId}
              choice={choice}
              onPress={() => toggleListingSetting(choice.listingSettingId)}
            />
          ))}
        </div>
      )}
      {shownNotice && <ScreenNoticeLine notice={shownNotice} />}
      {priceProblemTexts.map((text) => (
        <p key={text} className="text-xs text-danger">
          {text}
        </p>
      ))}
      <div className="flex justify-end gap-2">
        <button type="button" onClick={giveUp} className={buttonQuietClass}>
          やめる
        </button>
        <OperationButton onPress={add} className={cn(buttonSecondaryClass, buttonSizeClass.medium)}>
          {LABEL}
        </OperationButton>
      </div>
    </section>
  );
}

function AdditionField({
  label,
  text,
  onChange,
  ...attributes
}: {
  readonly label: string;
  readonly text: string;
  readonly onChange: (text: string) => void;
  readonly placeholder?: string;
  readonly inputMode?: 'numeric';
  readonly autoFocus: boolean;
}) {
  const inputId = useId();
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <label htmlFor={inputId} className={fieldLabelClass}>
        {label}
      </label>
      <Input
        id={inputId}
        autoComplete="off"
        value={text}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => keepEnterInsideField(event)}
        {...attributes}
      />
    </div>
  );
}

function SwitchChoice({
  choice,
  onPress,
}: {
  readonly choice: AddedVariationSwitchChoice;
  readonly onPress: () => void;
}) {
  const checkboxId = useId();
  const note = addedVariationSwitchNoteOf(choice);
  return (
    <div className="flex min-h-8 flex-wrap items-center gap-x-3 text-sm pointer-coarse:min-h-11">
      <label htmlFor={checkboxId} className="flex items-center gap-2">
        <Checkbox id={checkboxId} checked={choice.isOn} onCheckedChange={onPress} />
        {choice.platformName}に出品する
      </label>
      {note && <span className="text-xs text-ink-faint">{note}</span>}
    </div>
  );
}
