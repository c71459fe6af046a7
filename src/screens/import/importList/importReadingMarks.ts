import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import type { ImportScreenFacts } from '#screens/server/imports/listingSnapshots.ts';
import { previousListWarningOf } from '#screens/session/executorRequests/accountListReading.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import {
  describePlatformReadings,
  type PlatformReading,
} from '../snapshots/snapshotDescriptions.ts';

export enum ImportReadingMarkState {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
}

export type ImportReadingMark = {
  readonly platformAccountId: number;
  readonly platform: { readonly platformCode: string; readonly platformName: string };
  readonly accessibleName: string;
  readonly state: ImportReadingMarkState;
};

export type ImportReadingMarks = {
  readonly marks: readonly ImportReadingMark[];
  readonly summaryText: string | null;
  /** Where the seller adds the account that the summary asks for. */
  readonly accountSettingsPath: string | null;
  readonly warnings: readonly PlatformReading[];
};

export function describeImportReadingMarks(facts: ImportScreenFacts): ImportReadingMarks {
  if (facts.hostKind === ScreenHostKind.WEB_SCREEN) return marksOfWebScreen(facts);
  const { platformAccounts, platforms, platformsWithoutAccount = [] } = facts.setup;
  const readings = describePlatformReadings(facts);
  const marks = readings.map((reading): ImportReadingMark => {
    const { label, platformAccountId } = reading;
    const account = platformAccounts.find((one) => one.platformAccountId === platformAccountId);
    const platformCode = account?.platformCode ?? '';
    const state = stateOf(reading);
    return {
      platformAccountId,
      platform: { platformCode, platformName: platformNameOf(platformCode, platforms) },
      accessibleName: `${label}: ${STATE_TEXTS[state]}`,
      state,
    };
  });
  const isAllRead = marks.every(({ state }) => state === ImportReadingMarkState.READ);
  const platformsToAdd = marks.length > 0 && isAllRead ? platformsWithoutAccount : [];
  const [first, ...others] = platformsToAdd;
  return {
    marks,
    summaryText: summaryTextOf(
      marks.map(({ state }) => state),
      platformsToAdd.map(({ platformName }) => platformName),
    ),
    accountSettingsPath:
      first === undefined
        ? null
        : settingsScreenPathOf(others.length === 0 ? first.platformCode : null),
    warnings: readings.filter(({ warning }) => warning),
  };
}

/** On the web no selling list is read: one line, that the main PC reads them, stands for all accounts. */
function marksOfWebScreen(facts: ImportScreenFacts): ImportReadingMarks {
  const warnings = describePlatformReadings(facts)
    .slice(0, 1)
    .map((reading) => ({
      ...reading,
      warning: previousListWarningOf('フリマ', reading.platformAccountId, null, facts.hostKind),
    }));
  return { marks: [], summaryText: null, accountSettingsPath: null, warnings };
}

function stateOf({ isReading, warning }: PlatformReading): ImportReadingMarkState {
  if (warning) return ImportReadingMarkState.NOT_READ;
  return isReading ? ImportReadingMarkState.READING : ImportReadingMarkState.READ;
}

function summaryTextOf(
  states: readonly ImportReadingMarkState[],
  namesWithoutAccount: readonly string[],
): string | null {
  const total = states.length;
  const countOf = (state: ImportReadingMarkState) => states.filter((one) => one === state).length;
  const readingCount = countOf(ImportReadingMarkState.READING);
  const readCount = countOf(ImportReadingMarkState.READ);
  if (total === 0) return null;
  if (readingCount > 0) return `読み込み中…（${total - readingCount} / ${total}）`;
  if (namesWithoutAccount.length > 0) {
    return `${readCount} つ読みました。${namesWithoutAccount.join('・')}のアカウントを追加してください`;
  }
  if (readCount === total) return 'すべて読みました';
  return readCount === 0 ? 'どのフリマも読めていません' : `${readCount} つ読みました`;
}

const STATE_TEXTS: Readonly<Record<ImportReadingMarkState, string>> = {
  [ImportReadingMarkState.READING]: '読み込み中',
  [ImportReadingMarkState.READ]: '読みました',
  [ImportReadingMarkState.NOT_READ]: '読み込めませんでした',
};
