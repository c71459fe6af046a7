// Keeps the floors of the tree apart: a file imports from its own floor or from one below, and no
// imports run in a circle. A test may use all floors, and what stands around Selvio in `local`.
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, posix, relative, resolve } from 'node:path';

/** The longest path that a file begins with decides. */
const FLOOR_BY_PATH: Readonly<Record<string, number>> = {
  'src/errors': 1,
  'src/device': 1,
  'src/windowBridge': 1,
  'src/deviceStorage': 1,
  'src/serverContract': 1,
  'src/serverPorts/client': 1,

  'src/screenParts': 2,
  'src/platformSessions': 2,
  'src/executorRequests': 2,

  src: 3,

  'src/platforms': 4,
  'src/serverPorts': 4,

  'src/renderer': 5,
  'src/executorAssembly': 5,
  'src/main': 5,

  local: 6,
  tests: 6,

  // What the screens' server answers mean is told by the shared rules.
  'src/listingScreen/serverAnswers': 2,
  // The vocabulary in which the windows ask and answer each other.
  'src/jobs/executor/jobExecutorOutcomes.ts': 2,
  'src/jobs/login/loginStatePolicy.ts': 2,
  'src/jobs/screenServices/platformMessagePolicy.ts': 2,
  'src/jobs/screenServices/publicCommentDeletionPolicy.ts': 2,
  'src/jobs/settlementImport/relayedSettlementImportStatuses.ts': 2,
  'src/jobs/settlementImport/settlementImportPlan.ts': 2,
  'src/jobs/settlementImport/settlementImportStatus.ts': 2,
  'src/jobs/snapshotRefresh/snapshotRefreshPolicy.ts': 2,
  // Vocabulary and error tables of the screens and jobs that the shared rules speak with too.
  'src/accountingScreen/accountingEnums.ts': 2,
  'src/accountingScreen/periods/japanCalendar.ts': 2,
  'src/jobs/errors/loginErrorNumber.ts': 2,
  'src/jobs/pageSync/pageSyncRecords.ts': 2,
  'src/listingScreen/errors.ts': 2,
  'src/listingScreen/sellerSettings/sellerOrder.ts': 2,
  // These shared rules judge what the screens and the executor have read.
  'src/screenParts/confirmations/resumeAnswerScreenOperations.ts': 3,
  'src/screenParts/platformLogins': 3,
  // Plain values and texts that marketplace access reads as the adapters do.
  'src/platforms/answerValues': 2,
  'src/platforms/errors': 2,
  'src/platforms/mercari/requests/mercariResponseBody.ts': 2,
  'src/platforms/mercari/requests/mercariSessionAccount.ts': 2,
  // The shared rules show the guides that the adapters' error and triage tables hold.
  'src/platforms/platformErrorGuides.ts': 2,
  'src/jobs/errors/jobErrorNumber.ts': 2,
  'src/platforms/mercari/errors': 2,
  'src/platforms/yahooAuction/errors': 2,
  'src/platforms/yahooFurima/errors': 2,
  // The host checks with these rules what it relays between the windows.
  'src/device/reportRelayPolicy.ts': 3,
  'src/device/desktopNoticeShowingPolicy.ts': 3,
  // Read answers for the ports above, and need the records that those ports fill.
  'src/serverPorts/client/executorServerAnswers.ts': 4,
  'src/serverPorts/client/screenServerAnswers.ts': 4,
};

const root = resolve(import.meta.dirname, '..');
const importPattern =
  /(?:^|[\n;])\s*(?:import|export)\s(?:[^'";]*?\sfrom\s*)?['"]([^'"]+)['"]|import\(\s*['"]([^'"]+)['"]\s*\)/g;

const isTest = (file: string): boolean => file.includes('.test.');

const importedFilesByFile = new Map(
  ['src', 'local', 'tests'].flatMap(sourceFilesIn).map((file) => [file, importedFilesOf(file)]),
);
const problems = [...importsGoingUp(), ...circles()];
for (const problem of problems) console.error(problem);
console.log(`floors: ${importedFilesByFile.size} files, ${problems.length} problems`);
process.exitCode = problems.length > 0 ? 1 : 0;

function sourceFilesIn(folder: string): string[] {
  return readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && /\.tsx?$/.test(entry.name))
    .map((entry) => relative(root, join(entry.parentPath, entry.name)).replaceAll('\\', '/'));
}

function importedFilesOf(file: string): string[] {
  const text = readFileSync(join(root, file), 'utf8');
  return [...text.matchAll(importPattern)].flatMap(([, from, loaded]) => {
    const name = from ?? loaded ?? '';
    if (name.startsWith('#local/')) return [name.replace('#local/', 'local/')];
    if (name.startsWith('#')) return [name.replace('#', 'src/')];
    return name.startsWith('.') ? [posix.join(dirname(file), name)] : [];
  });
}

function floorOf(file: string): number {
  const path = Object.keys(FLOOR_BY_PATH)
    .filter((start) => file === start || file.startsWith(`${start}/`))
    .sort((one, other) => other.length - one.length)[0];
  return FLOOR_BY_PATH[path ?? 'src'] ?? 3;
}

function importsGoingUp(): string[] {
  return [...importedFilesByFile].flatMap(([file, imported]) =>
    imported
      .filter((one) => floorOf(one) > floorOf(file) && !isTest(file))
      .map((one) => `${file} (floor ${floorOf(file)}) imports ${one} (floor ${floorOf(one)})`),
  );
}

function circles(): string[] {
  const found: string[] = [];
  const finished = new Set<string>();
  const visit = (file: string, road: readonly string[]): void => {
    if (finished.has(file)) return;
    const start = road.indexOf(file);
    if (start >= 0) {
      found.push(`circle: ${[...road.slice(start), file].join(' → ')}`);
      return;
    }
    for (const imported of importedFilesByFile.get(file) ?? []) visit(imported, [...road, file]);
    finished.add(file);
  };
  for (const file of importedFilesByFile.keys()) visit(file, []);
  return found;
}
