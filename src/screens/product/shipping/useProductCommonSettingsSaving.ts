import { useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductContentEdit } from '#screens/catalogue/product/productEdits.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import {
  type CustomerNotice,
  withoutNotice,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { contentSavingResultOf } from '../fields/contentSavingAnswers.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  type ProductCommonSettings,
  type ProductCommonSettingsForm,
  ProductCommonSettingsSaveTiming,
} from './productCommonSettings.ts';
import { useSavedChoice } from './useSavedChoice.ts';

/** The common settings with what the seller chose, and how saving them goes. */
export function useProductCommonSettingsSaving({
  serverPort,
  productId,
  settings,
  readingNumber,
  account,
  saveTiming,
}: {
  readonly serverPort: Pick<ProductDetailServerPort, 'editProductContent'>;
  readonly productId: number;
  readonly settings: ProductCommonSettings;
  readonly saveTiming: ProductCommonSettingsSaveTiming;
} & Pick<ProductSectionProps, 'readingNumber' | 'account'>) {
  const isSavedByButton = saveTiming === ProductCommonSettingsSaveTiming.ON_SAVE_PRESS;
  const [savingCount, setSavingCount] = useState(0);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  /** The payer that the seller's last save changed. */
  const [changedPayer, setChangedPayer] = useState<string | null>(null);

  const send = async (productFields: NonNullable<ProductContentEdit['productFields']>) => {
    setSavingCount((count) => count + 1);
    const answer = await serverPort.editProductContent(
      productId,
      { productFields },
      false,
      ScreenOperation.SAVE_PRODUCT_CONTENT,
    );
    setSavingCount((count) => count - 1);
    const result = contentSavingResultOf(answer);
    // Several settings may be saved one after the other: what fails stays told.
    if (result.notice) setNotice(result.notice);
    if (result.end === SaveEnd.SAVED && productFields.shippingPayer) {
      setChangedPayer(productFields.shippingPayer);
    }
    return { ...result, onFoundSaved: () => setNotice(withoutNotice(result.notice)) };
  };
  const choiceInputsOf = <Name extends keyof ProductCommonSettings>(
    name: Name,
    place: SavingPlace,
  ) => ({
    read: { value: settings[name], readingNumber },
    place,
    isSavedByButton,
    save: (value: ProductCommonSettings[Name]) => send({ [name]: value }),
  });

  const places = productSavingPlacesOf(account);
  const choices = {
    condition: useSavedChoice(choiceInputsOf('condition', places.condition)),
    shippingPayer: useSavedChoice(choiceInputsOf('shippingPayer', places.shippingPayer)),
    shippingDuration: useSavedChoice(choiceInputsOf('shippingDuration', places.shippingDuration)),
    shippingOriginPrefecture: useSavedChoice(
      choiceInputsOf('shippingOriginPrefecture', places.shippingOrigin),
    ),
  };
  const form: ProductCommonSettingsForm = {
    saved: {
      condition: choices.condition.appliedValue,
      shippingPayer: choices.shippingPayer.appliedValue,
      shippingDuration: choices.shippingDuration.appliedValue,
      shippingOriginPrefecture: choices.shippingOriginPrefecture.appliedValue,
    },
    entered: {
      condition: choices.condition.shownValue,
      shippingPayer: choices.shippingPayer.shownValue,
      shippingDuration: choices.shippingDuration.shownValue,
      shippingOriginPrefecture: choices.shippingOriginPrefecture.shownValue,
    },
  };

  const forgetLastSave = () => {
    setNotice(null);
    setChangedPayer(null);
  };
  return {
    form,
    /** Also a choice of a draft that didn't reach the server. */
    hasUnsavedChanges: Object.values(choices).some((choice) => choice.hasUnsavedValue),
    isSaving: savingCount > 0,
    notice,
    changedPayer,
    choose: (name: keyof ProductCommonSettings, value: string) => {
      if (!isSavedByButton) forgetLastSave();
      choices[name].choose(value as never); // each list offers the values of its own setting
    },
    save: () => {
      forgetLastSave();
      for (const choice of Object.values(choices)) choice.save();
    },
  };
}
