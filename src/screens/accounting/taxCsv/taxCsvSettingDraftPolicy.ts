import type {
  JournalLineSetting,
  ReceivableLineSetting,
  TaxCsvDraft,
  TaxCsvName,
  TaxCsvSettings,
  TaxCsvSettingsToSave,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  type JournalLineRole,
  TaxCsvNameKind,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { changedSettingFieldsOf } from '#screens/catalogue/settingValues/settingRecords.ts';

export function draftOf({ lines, receivableLine, payoutFeeLine }: TaxCsvSettings): TaxCsvDraft {
  return { lines, receivableLine, payoutFeeLine: payoutFeeLine?.line ?? null };
}

/** All lines but the receivable one, which has neither a description nor names. */
export function draftLinesOf({ lines, payoutFeeLine }: TaxCsvDraft): readonly JournalLineSetting[] {
  return payoutFeeLine ? [...lines, payoutFeeLine] : lines;
}

export function draftWithLineChanged(
  draft: TaxCsvDraft,
  role: JournalLineRole,
  changes: Partial<Omit<JournalLineSetting, 'journalLineRole'>>,
): TaxCsvDraft {
  return withEachLine(draft, (line) =>
    line.journalLineRole === role ? { ...line, ...changes } : line,
  );
}

export function draftWithReceivableLineChanged(
  draft: TaxCsvDraft,
  changes: Partial<ReceivableLineSetting>,
): TaxCsvDraft {
  return { ...draft, receivableLine: { ...draft.receivableLine, ...changes } };
}

export function chosenNameOf(line: JournalLineSetting, kind: TaxCsvNameKind): string | null {
  return line.nameChoices.find((choice) => choice.nameKind === kind)?.name ?? null;
}

/** Null for no name of the kind. */
export function draftWithNameChoice(
  draft: TaxCsvDraft,
  role: JournalLineRole,
  kind: TaxCsvNameKind,
  name: string | null,
): TaxCsvDraft {
  const line = draftLinesOf(draft).find((one) => one.journalLineRole === role);
  if (!line) return draft;
  const others = line.nameChoices.filter((choice) => choice.nameKind !== kind);
  return draftWithLineChanged(draft, role, {
    nameChoices: name === null ? others : [...others, { nameKind: kind, name }],
  });
}

/** Takes a deleted name out of every line, or the next save would bring it back. */
export function draftWithoutName(draft: TaxCsvDraft, { nameKind, name }: TaxCsvName): TaxCsvDraft {
  if (nameKind !== TaxCsvNameKind.SUB_ACCOUNT) {
    return withEachLine(draft, (line) => ({
      ...line,
      nameChoices: line.nameChoices.filter(
        (choice) => choice.nameKind !== nameKind || choice.name !== name,
      ),
    }));
  }
  const withoutSubAccount = <Line extends ReceivableLineSetting>(line: Line): Line =>
    line.subAccountTemplate === name ? { ...line, subAccountTemplate: '' } : line;
  return {
    ...withEachLine(draft, withoutSubAccount),
    receivableLine: withoutSubAccount(draft.receivableLine),
  };
}

export function hasDraftChanged(settings: TaxCsvSettings, draft: TaxCsvDraft): boolean {
  return contentOf(draftOf(settings)) !== contentOf(draft);
}

/** What the seller has changed in a draft, over settings that another device may have saved since. */
export function draftOverSettings(
  draft: TaxCsvDraft,
  madeFrom: TaxCsvSettings,
  latest: TaxCsvSettings,
): TaxCsvDraft {
  const former = draftOf(madeFrom);
  const present = draftOf(latest);
  const latestLineOf = (line: JournalLineSetting): JournalLineSetting => {
    const isSameRole = (one: JournalLineSetting) => one.journalLineRole === line.journalLineRole;
    return changedOver(
      line,
      draftLinesOf(former).find(isSameRole),
      draftLinesOf(present).find(isSameRole),
    );
  };
  return {
    ...withEachLine(draft, latestLineOf),
    receivableLine: changedOver(
      draft.receivableLine,
      former.receivableLine,
      present.receivableLine,
    ),
  };
}

function changedOver<Line extends ReceivableLineSetting>(
  line: Line,
  former: Line | undefined,
  latest: Line | undefined,
): Line {
  return former && latest ? { ...latest, ...changedSettingFieldsOf(former, line) } : line;
}

export function settingsToSaveOf(
  settings: TaxCsvSettings,
  draft: TaxCsvDraft,
): TaxCsvSettingsToSave {
  const savedAccountOf = (role: JournalLineRole) =>
    settings.lines.find((line) => line.journalLineRole === role)?.ledgerAccountName ?? '';
  // To the tax software, a name with a blank at its end is another one.
  const trimmed = <Line extends ReceivableLineSetting>(line: Line): Line => ({
    ...line,
    ledgerAccountName: line.ledgerAccountName.trim(),
    subAccountTemplate: line.subAccountTemplate.trim(),
  });
  const { lines, payoutFeeLine } = withEachLine(draft, trimmed);
  return {
    taxSoftware: settings.taxSoftware,
    // Emptied and then left out, a line keeps the account that it had.
    lines: lines.map((line) =>
      !line.isOutput && line.ledgerAccountName === ''
        ? { ...line, ledgerAccountName: savedAccountOf(line.journalLineRole) }
        : line,
    ),
    receivableLine: trimmed(draft.receivableLine),
    payoutFeeLine: settings.hasPayoutFeeLine ? payoutFeeLine : null,
  };
}

export function isBlank(text: string): boolean {
  return text.trim() === '';
}

function withEachLine(
  draft: TaxCsvDraft,
  change: (line: JournalLineSetting) => JournalLineSetting,
): TaxCsvDraft {
  return {
    ...draft,
    lines: draft.lines.map(change),
    payoutFeeLine: draft.payoutFeeLine && change(draft.payoutFeeLine),
  };
}

/** Gives equal texts for drafts that set the same, in whichever order their names were chosen. */
function contentOf(draft: TaxCsvDraft): string {
  const { ledgerAccountName, subAccountTemplate } = draft.receivableLine;
  return JSON.stringify([
    ledgerAccountName,
    subAccountTemplate,
    ...draftLinesOf(draft).map((line) => [
      line.journalLineRole,
      line.isOutput,
      line.ledgerAccountName,
      line.subAccountTemplate,
      line.descriptionTemplate,
      line.nameChoices.map(({ nameKind, name }) => `${nameKind} ${name}`).toSorted(),
    ]),
  ]);
}
