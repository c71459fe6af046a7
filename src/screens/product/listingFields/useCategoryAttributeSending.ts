import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
import type { CategoryAttributeListingFieldForm } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { type SaveAnswer, SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useSavedMark } from '#screens/kit/operations/SavedMark.tsx';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import { readProductNow } from '#screens/productFields/productReading.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { savingStatusTextOf } from './categoryAttributeSection.ts';
import {
  CATEGORY_ATTRIBUTES_FIELD_NAMES,
  type CategoryAttributeChoosing,
  listingFieldValuesOfChoosing,
} from './categoryAttributeValues.ts';
import { useListingFieldsSending } from './useListingFieldsSending.ts';

/** What the field of the account holds, as JSON. */
type ChosenAttributes = {
  readonly fieldValue: unknown;
  /** Since it was read. */
  readonly choosings: readonly CategoryAttributeChoosing[];
};

/**
 * Saves what is chosen for the details of a category. One listing field holds them all, so each choice is
 * built on the ones before it, also on those that are still on their way or come from another window.
 */
export function useCategoryAttributeSending({
  ports,
  product: { productId },
  account,
  listingSetting: { listingSettingId, listingFields },
  readingNumber,
  platformName,
  listingFieldForm,
}: {
  readonly ports: Pick<ListingScreenPorts, 'serverPort'>;
  readonly product: Pick<ProductDetail, 'productId'>;
  readonly account: SavingAccount;
  readonly listingSetting: Pick<ListingSetting, 'listingSettingId' | 'listingFields'>;
  readonly readingNumber: number;
  readonly platformName: string;
  readonly listingFieldForm: CategoryAttributeListingFieldForm;
}): {
  /** With what was chosen since they were read. */
  readonly listingFields: ListingFieldValues;
  readonly notice: CustomerNotice | null;
  readonly savingStatusText: string | null;
  readonly sendChoosing: (choosing: CategoryAttributeChoosing) => void;
} {
  const { isSavedMarkShown, showSavedMark } = useSavedMark();
  const sending = useListingFieldsSending({ ports, listingSettingId, platformName });
  const fieldName = CATEGORY_ATTRIBUTES_FIELD_NAMES[listingFieldForm];
  const places = productSavingPlacesOf(account).listingSettingOf(listingSettingId);
  const jsonOf = (chosen: ChosenAttributes) => JSON.stringify(chosen);
  const chosenOf = (json: string): ChosenAttributes => JSON.parse(json);
  const { text, choose } = useSavedField<string>({
    read: {
      value: jsonOf({ fieldValue: listingFields[fieldName] ?? null, choosings: [] }),
      readingNumber,
    },
    textOf: (json) => json,
    readText: (json) => ({ value: json }),
    save: async (json): Promise<SaveAnswer> => {
      const answer = await sending.send(await valuesToSendOf(chosenOf(json)), true);
      if (answer === SaveEnd.SAVED) showSavedMark();
      return answer;
    },
    place: places.listingField(fieldName),
  });
  const valuesToSendOf = async ({ fieldValue, choosings }: ChosenAttributes) => {
    const answer = await readProductNow(ports.serverPort, productId);
    const settingNow =
      answer.kind === ServerAnswerKind.DONE &&
      answer.doneBody.listingSettings.find((one) => one.listingSettingId === listingSettingId);
    return settingNow
      ? choosings.reduce<ListingFieldValues>(
          (fields, choosing) => listingFieldValuesOfChoosing(listingFieldForm, fields, choosing),
          { [fieldName]: settingNow.listingFields[fieldName] ?? null },
        )
      : { [fieldName]: fieldValue };
  };
  const chosen = chosenOf(text);
  const shownListingFields = { ...listingFields, [fieldName]: chosen.fieldValue };
  return {
    listingFields: shownListingFields,
    notice: sending.notice,
    savingStatusText: savingStatusTextOf(sending.isSending, isSavedMarkShown),
    sendChoosing: (choosing) => {
      const values = listingFieldValuesOfChoosing(listingFieldForm, shownListingFields, choosing);
      const choosings = [...chosen.choosings, choosing];
      choose(jsonOf({ fieldValue: values[fieldName], choosings }));
    },
  };
}
