import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
import type { CategoryAttributeListingFieldForm } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { type SaveAnswer, SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useSavedMark } from '#screens/kit/operations/SavedMark.tsx';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import { readListingFieldsNow } from '#screens/productFields/productReading.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { savingStatusTextOf } from './categoryAttributeSection.ts';
import {
  areChoosingsApplied,
  CATEGORY_ATTRIBUTES_FIELD_NAMES,
  type CategoryAttributeChoosing,
  listingFieldsWithChoosings,
} from './categoryAttributeValues.ts';
import { useListingFieldsSending } from './useListingFieldsSending.ts';

/**
 * Saves what is chosen for the details of a category. One listing field holds them all, so each choice is
 * built on the ones before it, also on those that are still on their way or come from another window.
 */
export function useCategoryAttributeSending({
  ports: { serverPort },
  product: { productId },
  account,
  listingSetting,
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
  const { listingSettingId, listingFields } = listingSetting;
  const { isSavedMarkShown, showSavedMark } = useSavedMark();
  const sending = useListingFieldsSending(platformName);
  const fieldName = CATEGORY_ATTRIBUTES_FIELD_NAMES[listingFieldForm];
  const places = productSavingPlacesOf(account).listingSettingOf(listingSettingId);
  const choosingsIn = (json: string): readonly CategoryAttributeChoosing[] => JSON.parse(json);
  // A saved field keeps one text; here it is what was chosen since the details were read.
  const { text, choose } = useSavedField<string>({
    read: { value: JSON.stringify([]), readingNumber },
    textOf: (json) => json,
    isTextOf: (json) => areChoosingsApplied(listingFieldForm, listingFields, choosingsIn(json)),
    readText: (json) => ({ value: json }),
    save: async (json): Promise<SaveAnswer> => {
      const answer = await sending.send(async () => {
        const read = await readListingFieldsNow(serverPort, productId, listingSettingId);
        if (read.kind !== ServerAnswerKind.DONE) return read;
        const { [fieldName]: fieldValue = null } = listingFieldsWithChoosings(
          listingFieldForm,
          read.doneBody,
          choosingsIn(json),
        );
        return serverPort.editListingFields(listingSettingId, { [fieldName]: fieldValue });
      }, true);
      if (answer === SaveEnd.SAVED) showSavedMark();
      return answer;
    },
    place: places.listingField(fieldName),
  });
  const choosings = choosingsIn(text);
  return {
    listingFields: listingFieldsWithChoosings(listingFieldForm, listingFields, choosings),
    notice: sending.notice,
    savingStatusText: savingStatusTextOf(sending.isSending, isSavedMarkShown),
    sendChoosing: (choosing) => choose(JSON.stringify([...choosings, choosing])),
  };
}
