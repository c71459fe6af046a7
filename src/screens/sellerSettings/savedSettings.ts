import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import type { ReadValue } from '#screens/catalogue/saving/savedField.ts';
import { overlaidSettings } from '#screens/catalogue/settingValues/settingRecords.ts';

type SavedEdit = {
  readonly edit: object;
  /** Readings before this one may still hold the settings from before. */
  readonly firstReadingNumber: number;
};

/**
 * What was saved into the seller's settings, by record, until a later reading tells it too. It outlives
 * the pages, so that no page shows, and builds on, what another one has just replaced.
 */
export class SavedSettings {
  readonly #edits = new Map<string, readonly SavedEdit[]>();
  /** By record: the first reading that tells whether an edit arrived whose answer got lost. */
  readonly #firstTellingReadingNumbers = new Map<string, number>();

  remember(recordId: string, edit: object): void {
    const savedEdit = { edit, firstReadingNumber: nextReadingNumber() };
    this.#edits.set(recordId, [...(this.#edits.get(recordId) ?? []), savedEdit]);
  }

  /** The answer to an edit got lost. */
  doubt(recordId: string): void {
    this.#firstTellingReadingNumbers.set(recordId, nextReadingNumber());
  }

  isInDoubt(recordId: string, { readingNumber }: ReadValue<unknown>): boolean {
    return readingNumber < (this.#firstTellingReadingNumbers.get(recordId) ?? 0);
  }

  over<Settings extends object>(recordId: string, read: ReadValue<Settings>): Settings {
    return (this.#edits.get(recordId) ?? [])
      .filter(({ firstReadingNumber }) => read.readingNumber < firstReadingNumber)
      .reduce((settings, { edit }) => overlaidSettings(settings, edit), read.value);
  }
}
