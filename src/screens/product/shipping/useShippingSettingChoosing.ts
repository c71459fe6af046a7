import { useState } from 'react';
import {
  isRefusedForShippingMethodMisfit,
  shippingMethodClearingEditOf,
} from '#screens/catalogue/listingFieldChoices/shippingMethods.ts';
import { listingSettingEditScreenOperationOf } from '#screens/catalogue/operations/productScreenOperations.ts';
import type { PayerChange } from '#screens/catalogue/product/payerChangeNotices.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import type { ShippingSettingName } from '#screens/catalogue/product/shippingValues.ts';
import { saveEndOfAnswer } from '#screens/catalogue/saving/saveEndOfAnswer.ts';
import {
  type CustomerNotice,
  withoutNotice,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { readListingFieldsNow } from '#screens/productFields/productReading.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { listingSettingEditFailureNoticeOf } from '../facts/listingSettingEdit.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  type ListingShippingSettings,
  platformShippingEditOf,
  selectedShippingValueOf,
} from './platformShippingSettings.ts';
import { useSavedChoice } from './useSavedChoice.ts';

export type ShippingSettingChoosing = {
  readonly selectedValues: Readonly<Record<ShippingSettingName, string>>;
  readonly choose: (name: ShippingSettingName, value: string) => void;
  readonly isSaving: boolean;
  readonly notice: CustomerNotice | null;
  /** Of the last choice. */
  readonly payerChange: PayerChange | null;
};

/** Chooses how one marketplace's listing is shipped. Each choice is saved at once. */
export function useShippingSettingChoosing({
  serverPort,
  detailServerPort,
  product: { productId },
  platformName,
  listingSetting,
  shippingSettings,
  readingNumber,
  account,
}: {
  readonly serverPort: Pick<ListingScreenServerPort, 'editListingFields' | 'readProduct'>;
  readonly detailServerPort: Pick<ProductDetailServerPort, 'editListingSetting'>;
  readonly platformName: string;
  readonly listingSetting: Pick<ListingSetting, 'listingSettingId'>;
  readonly shippingSettings: ListingShippingSettings;
} & Pick<ProductSectionProps, 'product' | 'readingNumber' | 'account'>): ShippingSettingChoosing {
  const [savingCount, setSavingCount] = useState(0);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [payerChange, setPayerChange] = useState<PayerChange | null>(null);
  const { listingSettingId } = listingSetting;

  const sendEdit = (name: ShippingSettingName, value: string): Promise<ServerAnswer> => {
    const edit = platformShippingEditOf(name, value);
    return detailServerPort.editListingSetting(
      listingSettingId,
      edit,
      listingSettingEditScreenOperationOf(edit),
    );
  };
  /** Null where none is chosen. */
  const clearShippingMethod = async (): Promise<ServerAnswer | null> => {
    // A method may have been chosen a moment ago.
    const read = await readListingFieldsNow(serverPort, productId, listingSettingId);
    if (read.kind !== ServerAnswerKind.DONE) return read;
    const clearingEdit = shippingMethodClearingEditOf(read.doneBody);
    return clearingEdit && serverPort.editListingFields(listingSettingId, clearingEdit);
  };
  /** Clears the chosen shipping method where it doesn't go with the payer. */
  const sendPayer = async (payer: string): Promise<ServerAnswer> => {
    const answer = await sendEdit('payer', payer);
    const clearingAnswer = isRefusedForShippingMethodMisfit(answer)
      ? await clearShippingMethod()
      : null;
    const isShippingMethodCleared = clearingAnswer?.kind === ServerAnswerKind.DONE;
    const lastAnswer = isShippingMethodCleared
      ? await sendEdit('payer', payer)
      : (clearingAnswer ?? answer);
    const isPayerSaved = lastAnswer.kind === ServerAnswerKind.DONE;
    if (isPayerSaved || isShippingMethodCleared) {
      setPayerChange({ changedPayer: payer, isShippingMethodCleared, isPayerSaved });
    }
    return lastAnswer;
  };
  const choiceInputsOf = (name: ShippingSettingName, place: SavingPlace) => ({
    read: { value: selectedShippingValueOf(shippingSettings[name]), readingNumber },
    place,
    save: async (value: string) => {
      setSavingCount((count) => count + 1);
      const answer = await (name === 'payer' ? sendPayer(value) : sendEdit(name, value));
      setSavingCount((count) => count - 1);
      const failureNotice =
        answer.kind === ServerAnswerKind.DONE
          ? null
          : listingSettingEditFailureNoticeOf(answer, platformName);
      if (failureNotice) setNotice(failureNotice);
      return {
        end: saveEndOfAnswer(answer),
        notice: failureNotice,
        onFoundSaved: () => setNotice(withoutNotice(failureNotice)),
      };
    },
  });

  const places = productSavingPlacesOf(account).listingSettingOf(listingSettingId);
  const choices = {
    payer: useSavedChoice(choiceInputsOf('payer', places.shippingPayer)),
    duration: useSavedChoice(choiceInputsOf('duration', places.shippingDuration)),
    originPrefecture: useSavedChoice(choiceInputsOf('originPrefecture', places.shippingOrigin)),
  };
  return {
    selectedValues: {
      payer: choices.payer.shownValue,
      duration: choices.duration.shownValue,
      originPrefecture: choices.originPrefecture.shownValue,
    },
    choose: (name, value) => {
      setNotice(null);
      setPayerChange(null);
      choices[name].choose(value);
    },
    isSaving: savingCount > 0,
    notice,
    payerChange,
  };
}
