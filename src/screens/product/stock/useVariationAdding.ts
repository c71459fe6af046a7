import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { ownPricedOnlyVariationOf } from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { VariationToAdd } from '#screens/catalogue/product/productEdits.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { isEndOpen, ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { priceRangeProblemText } from '#screens/kit/fields/priceRangeProblemText.ts';
import { useFailedChange } from '#screens/kit/saving/useFailedChange.ts';
import { ORGANIZATION_LANE } from '#screens/productFields/productSavingPlaces.ts';
import { listProduct } from '#screens/productFields/savingBeforeListing.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import { isDraftProduct } from '../facts/draftProduct.ts';
import { useSellerSettingsReading } from '../fields/SellerSettingsReadingProvider.tsx';
import { platformPriceEnablingOf } from '../fields/sellerSettingsReading.ts';
import type { VariationAdditionDraft } from './useVariationAdditionDraft.ts';
import {
  addedVariationPriceProblemsOf,
  addedVariationSwitchChoicesOf,
  decideVariationToAdd,
  toggleAddedVariationSwitch,
} from './variationAddition.ts';

export type VariationAdditionInputs = {
  readonly section: Pick<
    VariationSection<'readAddedVariationSwitchInitialValues' | 'addVariation'>,
    | 'product'
    | 'variationStocks'
    | 'variationPrices'
    | 'addableListingSettings'
    | 'selectedPlatforms'
    | 'serverPort'
    | 'account'
  >;
  readonly additionDraft: VariationAdditionDraft;
};

/** Adds what the form holds as a variation, once it is known where that will be for sale. */
export function useVariationAdding({
  section: {
    product,
    variationStocks,
    variationPrices,
    addableListingSettings,
    selectedPlatforms,
    serverPort,
    account,
  },
  additionDraft: { form, toggledListingSettingIds, clear },
}: VariationAdditionInputs) {
  const { productId } = product;
  const [initialValuesReading] = useState(() =>
    newServerReading(() => serverPort.readAddedVariationSwitchInitialValues(productId)),
  );
  const initialValues = useSyncExternalStore(
    initialValuesReading.listenForChange,
    initialValuesReading.latest,
  );
  const listingSettingIds = addableListingSettings.map((one) => one.listingSettingId).join();
  const isDraft = isDraftProduct(product);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a marketplace may be chosen, and the product listed, while the form is open
  useEffect(() => {
    void initialValuesReading.reread();
  }, [initialValuesReading, listingSettingIds, isDraft]);
  const isGivenUp = useRef(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [priceProblemTexts, setPriceProblemTexts] = useState<readonly string[]>([]);
  const failedChange = useFailedChange({
    record: product,
    account,
    showNotice: setNotice,
    isListed: true,
  });
  const latestForm = useLatestValue(form);
  const isPlatformPriceEnabled = platformPriceEnablingOf(useSellerSettingsReading()) === true;
  const choicesOf = ({ record }: typeof initialValues) =>
    toggledListingSettingIds.reduce(
      toggleAddedVariationSwitch,
      addedVariationSwitchChoicesOf(
        record ?? [],
        addableListingSettings,
        selectedPlatforms,
        isPlatformPriceEnabled,
      ),
    );
  const latestChoicesOf = useLatestValue(choicesOf);

  const endAdding = () => {
    // The seller may be typing the next one already.
    if (latestForm.current === form) clear();
  };
  const send = async (variationToAdd: VariationToAdd) => {
    // The photos of a product may take minutes to save.
    if (isGivenUp.current) return;
    const answer = await account.enqueue(ORGANIZATION_LANE, () =>
      serverPort.addVariation(productId, variationToAdd),
    );
    if (answer.kind === ServerAnswerKind.DONE) {
      endAdding();
      return;
    }
    const isDoneOn = ({ variations }: ProductDetail) =>
      variations.some(({ name }) => name === variationToAdd.name);
    failedChange.tell({
      notice: noticeOfFailedAnswer(answer),
      isDoneOn: isEndOpen(answer) ? isDoneOn : undefined,
      onFoundDone: endAdding,
    });
    if (answer.kind === ServerAnswerKind.REFUSED) {
      setPriceProblemTexts(
        addedVariationPriceProblemsOf(
          answer.addedVariationFinalPricesOutsideRange ?? [],
          selectedPlatforms,
        ).map(priceRangeProblemText),
      );
    }
  };

  return {
    choices: choicesOf(initialValues),
    notice: initialValues.notice ?? notice,
    priceProblemTexts,
    add: async () => {
      const isKnown = () => {
        const { record, notice: failure } = initialValuesReading.latest();
        return record !== null && failure === null;
      };
      // Without the initial values, the variation would be for sale nowhere.
      if (!isKnown()) await initialValuesReading.reread();
      if (!isKnown()) return;
      const choices = latestChoicesOf.current(initialValuesReading.latest());
      const activeNames = variationStocks.map(({ name }) => name);
      // The only variation's own price stands in the field of the base price.
      const usualPrice = ownPricedOnlyVariationOf({ variationPrices })?.price ?? null;
      const decision = decideVariationToAdd(form, choices, activeNames, usualPrice);
      failedChange.clear();
      setPriceProblemTexts([]);
      if (!decision.isSendable) {
        const { customerGuide, number } = decision.errorDescription;
        setNotice({ text: customerGuide, errorNumber: number });
        return;
      }
      const { variationToAdd } = decision;
      const isListing = variationToAdd.chosenListingSwitches.some(({ isOn }) => isOn);
      const end = await listProduct(isListing ? account : null, () => send(variationToAdd));
      if (!end.isSent && !isGivenUp.current) failedChange.tell({ notice: end.notice });
    },
    giveUp: () => {
      isGivenUp.current = true;
      clear();
    },
  };
}
