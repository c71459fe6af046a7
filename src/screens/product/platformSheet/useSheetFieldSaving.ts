import { useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { type ListingFieldEntry, shownEntryTextOf } from '../listingFields/enteredListingFields.ts';
import { ListingFieldsSaveTiming } from '../listingFields/listingFieldsSaveTiming.ts';
import {
  type ListingFieldReflection,
  useListingFieldReflection,
} from '../listingFields/useListingFieldReflection.ts';
import { useListingFieldsSaving } from '../listingFields/useListingFieldsSaving.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

type OpenedField = {
  readonly fieldName: string;
  readonly isOpen: boolean;
  readonly hasChosen: boolean;
};

export type SheetFieldSaving = {
  readonly reflection: ListingFieldReflection;
  readonly isBusy: boolean;
  /** Stays while the window closes, which still shows the field. */
  readonly openedFieldName: string | null;
  readonly isFieldOpen: boolean;
  /** Why the choice in the open window wasn't saved. */
  readonly notice: CustomerNotice | null;
  readonly openField: (fieldName: string) => void;
  readonly closeField: () => void;
  /** Closes the window when the value is saved. */
  readonly chooseValue: (entry: ListingFieldEntry, value: string) => void;
};

/** The fields of the sheet open in a window each, and a choice in it is saved at once. */
export function useSheetFieldSaving({
  ports,
  account,
  platformCode,
  displayName: platformName,
  listingSettingId,
  entries,
  hiddenFieldNames,
}: Pick<ProductSectionProps<'serverPort' | 'listingFieldReflectionPort'>, 'ports' | 'account'> & {
  readonly platformCode: string;
  /** The marketplace's name. */
  readonly displayName: string;
  readonly listingSettingId: number;
  readonly entries: readonly ListingFieldEntry[];
  readonly hiddenFieldNames: readonly string[];
}): SheetFieldSaving {
  const [opened, setOpened] = useState<OpenedField | null>(null);
  const place = { ports, platformCode, platformName, listingSettingId };
  const reflection = useListingFieldReflection({ ...place, account });
  const saving = useListingFieldsSaving({
    ...place,
    entries,
    hiddenFieldNames,
    saveTiming: ListingFieldsSaveTiming.ON_CHOOSING,
    onEdited: reflection.clearLines,
    onSaved: async (fieldValues) => {
      await reflection.reflectAfterSaving(fieldValues);
      setOpened((latest) =>
        latest && Object.hasOwn(fieldValues, latest.fieldName)
          ? { ...latest, isOpen: false }
          : latest,
      );
    },
  });
  const [problem] = saving.problems;
  const latestNotice = problem ? noticeOfError(problem.errorDescription) : saving.notice;
  const closeField = () => setOpened((latest) => latest && { ...latest, isOpen: false });

  return {
    reflection,
    isBusy: saving.isSending || reflection.isReflecting,
    openedFieldName: opened?.fieldName ?? null,
    isFieldOpen: opened?.isOpen ?? false,
    notice: opened?.hasChosen ? latestNotice : null,
    openField: (fieldName) => {
      reflection.clearLines();
      setOpened({ fieldName, isOpen: true, hasChosen: false });
    },
    closeField,
    chooseValue: (entry, value) => {
      const isSaved = !entry.field.hasUnsavedText() && value === shownEntryTextOf(entry);
      if (isSaved) {
        closeField();
        return;
      }
      setOpened((latest) => latest && { ...latest, hasChosen: true });
      saving.choose(entry, value);
    },
  };
}
