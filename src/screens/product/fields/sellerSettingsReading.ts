import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';

export enum SellerSettingsReadingKind {
  BEING_READ = 'BEING_READ',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
}

export type SellerSettingsReading =
  | { readonly kind: SellerSettingsReadingKind.BEING_READ }
  | {
      readonly kind: SellerSettingsReadingKind.READ;
      readonly sellerSettings: SellerSettings;
    }
  | {
      readonly kind: SellerSettingsReadingKind.NOT_READ;
      /** Why the settings could not be read. Null where the screen has no way to read them. */
      readonly notice: CustomerNotice | null;
    };

export const SELLER_SETTINGS_WITHOUT_READING: SellerSettingsReading = {
  kind: SellerSettingsReadingKind.NOT_READ,
  notice: null,
};

export function sellerSettingsReadingOf({
  record,
  notice,
}: Pick<ReadRecord<SellerSettings>, 'record' | 'notice'>): SellerSettingsReading {
  if (record) return { kind: SellerSettingsReadingKind.READ, sellerSettings: record };
  return notice
    ? { kind: SellerSettingsReadingKind.NOT_READ, notice }
    : { kind: SellerSettingsReadingKind.BEING_READ };
}

/** Whether each marketplace may have a price of its own; null while that isn't known. */
export function platformPriceEnablingOf(reading: SellerSettingsReading): boolean | null {
  return reading.kind === SellerSettingsReadingKind.READ
    ? reading.sellerSettings.isPlatformPriceEnabled
    : null;
}
