// Keeps the floors of the tree apart: a file imports from its own floor or from one below, no screen
// from another one, and no imports run in a circle. A test may use all floors, and what stands around
// Selvio in `local`.
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, posix, relative, resolve } from 'node:path';

/** The longest path that a file begins with decides. What the screens share lies in layers, too. */
const FLOOR_BY_PATH: Readonly<Record<string, number>> = {
  'src/shared': 1,
  'src/executor': 2,
  'src/executor/jobs': 2.1,
  'src/executor/requests': 2.2,
  'src/executor/server': 2.2,
  'src/executor/platforms': 2.2,
  'src/screens/catalogue': 3.1,
  'src/screens/navigation': 3.2,
  'src/screens/kit': 3.3,
  'src/screens/session': 3.4,
  'src/screens/server': 3.5,
  'src/screens/sellerSettings': 3.6,
  'src/screens/productFields': 3.7,
  'src/screens/listingLinks': 3.8,
  'src/screens/attentions': 3.9,
  'src/screens': 4,
  'src/screens/frame': 5,
  'src/renderer': 6,
  'src/main': 6,
  local: 7,
  tests: 7,
};

/** The rooms of these folders import only from rooms in earlier rows. A room without a row comes last. */
const ROWS_BY_FOLDER: Readonly<Record<string, readonly string[]>> = {
  'src/executor/jobs': [
    'errors',
    'marketplaceLists queue',
    'shared',
    'adapterPorts productImages',
    'intervalJobs ports',
    'appMetrics bulkOperationSending claimedTasks inboxReading itemIdMatching listingReports settlementImport tradeMessageSendings',
    'bundleAccept categoryInference commentTask failureStreaks importDetails login ownListingSearch purchaseGreeting saleIntake',
    'listingTasks reconcile salesLists screenServices snapshotRefresh',
    'pageSync',
    'executor',
  ],
  'src/screens/product': [
    'facts photoPosting',
    'ports',
    'fields',
    'photos marketResearch content heading shipping prices comments listingFields attentions',
    'variations linkedListings photoUpload',
    'stock platforms',
    'platformSheet',
    'destinations',
  ],
  'src/screens/productList': [
    'state',
    'duplicatePairs',
    'reading',
    'search table',
    'bulkOperations',
    'extensions',
  ],
};

const root = resolve(import.meta.dirname, '..');
const importPattern =
  /(?:^|[\n;])\s*(?:import|export)\s(?:[^'";]*?\sfrom\s*)?['"]([^'"]+)['"]|import\(\s*['"]([^'"]+)['"]\s*\)/g;

const isTest = (file: string): boolean => file.includes('.test.');
const isSample = (file: string): boolean => /\.samples\.tsx$|\/sample\w+\.tsx?$/.test(file);

const importedFilesByFile = new Map(
  ['src', 'local', 'tests'].flatMap(sourceFilesIn).map((file) => [file, importedFilesOf(file)]),
);
const problems = [
  ...importsGoingUp(),
  ...importsBetweenScreens(),
  ...importsBetweenRooms(),
  ...circles(),
];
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
  return FLOOR_BY_PATH[path ?? ''] ?? 0;
}

function importsGoingUp(): string[] {
  return [...importedFilesByFile].flatMap(([file, imported]) =>
    imported
      .filter((one) => floorOf(one) > floorOf(file) && !isTest(file))
      .map((one) => `${file} (floor ${floorOf(file)}) imports ${one} (floor ${floorOf(one)})`),
  );
}

function importsBetweenScreens(): string[] {
  const screenOf = (file: string) =>
    floorOf(file) === FLOOR_BY_PATH['src/screens'] ? file.split('/').slice(0, 3).join('/') : null;
  return [...importedFilesByFile].flatMap(([file, imported]) =>
    imported
      .filter((one) => screenOf(file) && screenOf(one) && !isTest(file) && !isSample(file))
      .filter((one) => screenOf(one) !== screenOf(file))
      .map((one) => `${file} imports ${one} of another screen`),
  );
}

function importsBetweenRooms(): string[] {
  return Object.entries(ROWS_BY_FOLDER).flatMap(([folder, rows]) => {
    const roomOf = (file: string) =>
      dirname(file)
        .slice(folder.length + 1)
        .split('/')[0] ?? '';
    const rowOf = (file: string) => {
      const row = rows.findIndex((rooms) => rooms.split(' ').includes(roomOf(file)));
      return row < 0 ? rows.length : row;
    };
    const isInside = (file: string) => file.startsWith(`${folder}/`);
    return [...importedFilesByFile].flatMap(([file, imported]) =>
      imported
        .filter((one) => isInside(file) && isInside(one) && !isTest(file))
        .filter((one) => roomOf(one) !== roomOf(file) && rowOf(one) >= rowOf(file))
        .map((one) => `${file} imports ${one}, whose room doesn't lie below its own`),
    );
  });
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
