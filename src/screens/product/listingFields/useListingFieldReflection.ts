import { useState } from 'react';
import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  FIELD_REFLECTION_LANE,
  listingSettingLaneOf,
  productSavingPlacesOf,
} from '#screens/productFields/productSavingPlaces.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  type ReflectionLine,
  type ReflectionSource,
  ReflectionTrigger,
  reflectedFieldNamesOfSaving,
  reflectFieldToOtherPlatforms,
} from './listingFieldReflection.ts';

export type ListingFieldReflection = {
  readonly isOffered: boolean;
  readonly isReflecting: boolean;
  /** What became of the last reflection. */
  readonly lines: readonly ReflectionLine[];
  readonly clearLines: () => void;
  readonly reflectAfterSaving: (fieldValues: ListingFieldValues) => Promise<void>;
  readonly reflectByButton: (fieldName: string) => Promise<void>;
};

/** Carries a saved brand or size over to the product's other marketplaces. */
export function useListingFieldReflection({
  ports,
  account,
  ...source
}: ReflectionSource & {
  readonly ports: Pick<ListingScreenPorts, 'serverPort' | 'listingFieldReflectionPort'>;
  readonly account: SavingAccount;
}): ListingFieldReflection {
  const { serverPort, listingFieldReflectionPort } = ports;
  const [lines, setLines] = useState<readonly ReflectionLine[]>([]);
  const [runningCount, setRunningCount] = useState(0);

  const reflect = async (fieldNames: readonly string[], trigger: ReflectionTrigger) => {
    if (!listingFieldReflectionPort || fieldNames.length === 0) return;
    const lastReadingNumber = account.nextReadingNumber() - 1;
    const context = {
      reflectionPort: {
        readFieldReflection: (listingSettingId: number, fieldName: string) =>
          listingFieldReflectionPort.readFieldReflection(listingSettingId, fieldName),
      },
      editListingFields: (listingSettingId: number, fieldValues: ListingFieldValues) =>
        account.enqueue(listingSettingLaneOf(listingSettingId), () =>
          serverPort.editListingFields(listingSettingId, fieldValues),
        ),
      isChosenSince: (listingSettingId: number, fieldName: string) => {
        const place = productSavingPlacesOf(account).listingSettingOf(listingSettingId);
        const field = account.fieldOf<string>(place.listingField(fieldName).fieldId);
        return field.valueOver({ value: '', readingNumber: lastReadingNumber }) !== '';
      },
    };
    setRunningCount((count) => count + 1);
    const newLines = await account.enqueue(FIELD_REFLECTION_LANE, async () => {
      const linesOfFields: ReflectionLine[] = [];
      for (const fieldName of fieldNames) {
        linesOfFields.push(
          ...(await reflectFieldToOtherPlatforms(context, source, fieldName, trigger)),
        );
      }
      return linesOfFields;
    });
    setRunningCount((count) => count - 1);
    setLines(newLines);
  };

  return {
    isOffered: listingFieldReflectionPort !== undefined,
    isReflecting: runningCount > 0,
    lines,
    clearLines: () => setLines([]),
    reflectAfterSaving: (fieldValues) =>
      reflect(reflectedFieldNamesOfSaving(fieldValues), ReflectionTrigger.AFTER_SAVING),
    reflectByButton: (fieldName) => reflect([fieldName], ReflectionTrigger.BY_BUTTON),
  };
}
