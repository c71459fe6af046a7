import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { CategoryCandidates } from '#executor/jobs/adapterPorts/researchPorts.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  CategoryInferenceKind,
  type CategoryInferenceTarget,
  CategoryInferenceTargetsAnswerKind,
  type CategoryInferenceToRegister,
  CategoryInferenceRegistrationAnswerKind as Registration,
} from '../shared/categoryInferenceKinds.ts';
import { CategoryInferenceRun } from './categoryInferenceRun.ts';

type Inferred = PlatformCallOutcome<CategoryCandidates>;

const inferred = (
  inferredCategoryIds: readonly string[],
  candidateBrandIds: readonly string[] = [],
): Inferred => ({ isSucceeded: true, succeededValue: { inferredCategoryIds, candidateBrandIds } });

const refused = (meaning: PlatformResponseMeaning): Inferred => ({
  isSucceeded: false,
  triage: { meaning, errorNumber: 'E-PLATFORM-1', platformErrorCode: null, platformMessage: null },
});

const target = (listingSettingId: string, photoCount = 1): CategoryInferenceTarget => ({
  listingSettingId,
  productId: '9',
  categoryInferenceInputHash: 'hash',
  imagePaths: Array.from({ length: photoCount }, (_, index) => `photos/${index}.jpg`),
  title: null,
});

/** Photos whose path is missing can't be fetched. Delays pass at once and are noted. */
function openRun({
  adapterKind = CategoryInferenceKind.IMAGE,
  answers = [],
  inferenceKind = CategoryInferenceKind.IMAGE,
  isAnsweringOtherwise = false,
  isLoggedIn = true,
  missingPhotos = [],
  registrations = [],
  requiresLogin = true,
  targets = [target('1')],
}: {
  adapterKind?: CategoryInferenceKind;
  /** One for each call. Later calls suggest category 5. */
  answers?: Inferred[];
  inferenceKind?: CategoryInferenceKind | null;
  /** The marketplace has long answered other requests: a breakdown must be about what was asked. */
  isAnsweringOtherwise?: boolean;
  isLoggedIn?: boolean;
  missingPhotos?: readonly string[];
  /** One for each result. Later results are registered. */
  registrations?: Registration.NOT_DELIVERED[];
  requiresLogin?: boolean | null;
  targets?: readonly CategoryInferenceTarget[];
} = {}) {
  let now = new Date('2026-04-01T00:00:00Z');
  const calls: string[] = [];
  const delays: number[] = [];
  const limits: number[] = [];
  const measured: unknown[] = [];
  const registered: CategoryInferenceToRegister[] = [];
  const evidence: unknown[] = [];
  const answerTo = async (input: string) => {
    calls.push(input);
    return answers.shift() ?? inferred(['5']);
  };
  const adapter = {
    categoryInference:
      adapterKind === CategoryInferenceKind.TITLE
        ? { inferenceKind: adapterKind, inferCategoriesFromTitle: answerTo }
        : {
            inferenceKind: adapterKind,
            maxImagesToTry: 3,
            inferCategoriesFromImage: ({ fileName }) => answerTo(fileName),
          },
  } as Partial<PlatformAdapter> as PlatformAdapter;
  const run = new CategoryInferenceRun({
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => (isLoggedIn ? ['3'] : []),
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['MERCARI', adapter]]),
    breakdownsOverContent: {
      isJudgement: async () => isAnsweringOtherwise,
      forget: async () => {},
    },
    clock: { now: () => now },
    loginEvidence: { reportLoginEvidence: (...told) => evidence.push(told) },
    delayTimer: {
      runAfter: (milliseconds, go) => {
        delays.push(milliseconds);
        go();
        return () => {};
      },
    },
    categoryInferenceServer: {
      readCategoryInferenceTargets: async (_platformAccountId, limit) => {
        limits.push(limit);
        return {
          kind: CategoryInferenceTargetsAnswerKind.READ,
          categoryInferenceKind: inferenceKind,
          categoryInferenceTargets: targets,
        };
      },
      registerCategoryInference: async (result) => {
        registered.push(result);
        return { kind: registrations.shift() ?? Registration.REGISTERED };
      },
    },
    categoryInferenceLoginRequirements: { requiresLoginForCategoryInference: () => requiresLogin },
    productImageUrls: {
      readProductImageUrls: async () => ({
        isRead: true,
        imageUrls: targets.flatMap(({ imagePaths }) =>
          imagePaths.map((path) => ({ imagePath: path, signedUrl: path })),
        ),
      }),
    },
    imageBytes: {
      readImageBytes: async (url) =>
        missingPhotos.includes(url)
          ? { isRead: false }
          : { isRead: true, fileBytes: new Uint8Array(), contentType: 'image/jpeg' },
    },
    categoryInferenceMeasurements: {
      measureCategoryInferenceOutcome: (measurement) => measured.push(measurement),
      measureCategoryInferenceRegistrationRefused: (refusal) => measured.push(refusal),
    },
  });
  /** A minute after the run before. */
  const infer = () => {
    now = new Date(now.getTime() + 60_000);
    return run.inferCategoriesOf({ platformAccountId: '3' });
  };
  return { calls, delays, evidence, infer, limits, measured, registered };
}

const endedWith = (hasContinuation: boolean) => ({
  intervalJobRunOutcome: 'SUCCEEDED',
  hasContinuation,
});

test('five listing settings a run, then the rest, without crowding out by the done ones', async () => {
  const { delays, infer, limits, registered } = openRun({
    targets: ['1', '2', '3', '4', '5', '6'].map((id) => target(id)),
  });
  expect(await infer()).toEqual(endedWith(true));
  expect(delays).toEqual([800, 800, 800, 800]);
  expect(await infer()).toEqual(endedWith(false));
  expect(limits).toEqual([5, 10]);
  expect(registered.map(({ listingSettingId }) => listingSettingId).join('')).toBe('123456');
});

const none = inferred([]);
const { AUTHENTICATION, NETWORK, PLATFORM_ERROR, RATE_LIMITED, UNKNOWN } = PlatformResponseMeaning;

test.each([
  { name: 'suggestions', answers: [none, inferred(['5', '3', '5'], ['12', '12'])], tried: 2 },
  { name: 'nothing', answers: [none, none, none], tried: 3, categories: [], brand: null },
  { name: 'a photo missing', answers: [none, none], missing: ['photos/1.jpg'], error: 'E-JOB-311' },
  { name: 'a failure', answers: [refused(NETWORK), none, none], error: 'E-PLATFORM-1' },
  { name: 'a stop', answers: [none, refused(RATE_LIMITED)], tried: 2, error: 'E-PLATFORM-1' },
])('photos that come to $name', async (row) => {
  const { answers, brand = '12', categories = ['5', '3'], error, missing = [], tried = 3 } = row;
  const { delays, infer, measured, registered } = openRun({
    answers,
    missingPhotos: missing,
    targets: [target('1', 8)],
  });
  await infer();
  expect(measured).toMatchObject([
    { errorNumber: error ?? null, triedPhotoCount: tried, photoCountOfInput: 8 },
  ]);
  expect(delays).toEqual(Array.from({ length: tried - 1 }, () => 250));
  expect(registered).toMatchObject(
    error ? [] : [{ inferredCategoryIds: categories, inferredBrandId: brand }],
  );
});

test('a title is asked about once', async () => {
  const TITLE = CategoryInferenceKind.TITLE;
  const { calls, infer, measured, registered } = openRun({
    adapterKind: TITLE,
    answers: [inferred(['7'], ['12', '13'])],
    inferenceKind: TITLE,
    targets: [{ ...target('1', 0), title: '青い帽子' }],
  });
  await infer();
  expect(calls).toEqual(['青い帽子']);
  expect(measured).toMatchObject([{ outcomeKind: 'HAS_CANDIDATES', triedPhotoCount: 0 }]);
  expect(registered).toMatchObject([{ inferredCategoryIds: ['7'], inferredBrandId: null }]);
});

test('a marketplace that refuses for now ends the run, and what it can’t work with is tried twice', async () => {
  const { calls, evidence, infer } = openRun({
    answers: [refused(AUTHENTICATION), refused(UNKNOWN), refused(UNKNOWN), refused(UNKNOWN)],
    targets: [target('1'), target('2')],
  });
  await infer();
  expect(calls).toHaveLength(1);
  expect(evidence).toHaveLength(1);
  for (let run = 0; run < 5; run += 1) await infer();
  expect(calls).toHaveLength(5);
});

test.each([
  [true, 2],
  [false, 5],
])(
  'a photo over which the marketplace breaks down, alone: %s',
  async (isAnsweringOtherwise, callCount) => {
    const answers = Array.from({ length: 100 }, () => refused(PLATFORM_ERROR));
    const { calls, infer } = openRun({ answers, isAnsweringOtherwise });
    for (let minute = 0; minute < 20; minute += 1) await infer();
    expect(calls).toHaveLength(callCount);
  },
);

test.each([NETWORK, RATE_LIMITED])(
  'after ten minutes of %s every category is found',
  async (meaning) => {
    const answers = Array.from({ length: 100 }, () => refused(meaning));
    const { infer, registered } = openRun({
      answers,
      // The first target's photo is gone for good, and keeps no other target waiting.
      missingPhotos: ['gone'],
      targets: [
        { ...target('gone'), imagePaths: ['gone'] },
        ...Array.from({ length: 30 }, (_, index) => target(`${index}`)),
      ],
    });
    for (let minute = 0; minute < 10; minute += 1) await infer();
    answers.length = 0;
    for (let minute = 0; minute < 20; minute += 1) await infer();
    expect(registered).toHaveLength(30);
  },
);

test('a result that did not reach the server is sent again without asking the marketplace', async () => {
  const { calls, infer, registered } = openRun({ registrations: [Registration.NOT_DELIVERED] });
  await infer();
  await infer();
  await infer();
  expect(calls).toHaveLength(1);
  expect(registered).toHaveLength(2);
  expect(registered[1]).toEqual(registered[0]);
});

test.each([
  { requiresLogin: true, isRun: false },
  { requiresLogin: null, isRun: false },
  { requiresLogin: false, isRun: true },
])('logged out, a login needed: $requiresLogin', async ({ isRun, requiresLogin }) => {
  const { infer, limits, measured } = openRun({ isLoggedIn: false, requiresLogin });
  expect(await infer()).toEqual(endedWith(false));
  expect(limits).toHaveLength(isRun ? 1 : 0);
  expect(measured).toMatchObject([{ errorNumber: isRun ? null : 'E-JOB-312' }]);
});

test('a server and an adapter that disagree are told apart', async () => {
  expect(await openRun({ inferenceKind: null }).infer()).toEqual(endedWith(false));
  await expect(openRun({ inferenceKind: CategoryInferenceKind.TITLE }).infer()).rejects.toThrow(
    'E-JOB-314',
  );
  await expect(openRun({ targets: [target('1', 0)] }).infer()).rejects.toThrow('E-JOB-313');
});
