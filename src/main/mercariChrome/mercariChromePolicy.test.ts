import { expect, test } from 'vitest';
import { MARKETPLACE_ORIGINS } from '#shared/marketplaceOrigins.ts';
import {
  chromeProgramCandidatesOf,
  decideAfterLaunchFailure,
  decideMercariPageUse,
  isProfileProcess,
} from './mercariChromePolicy.ts';

test('only failures on a held profile in a row give it up', () => {
  const rotations: boolean[] = [];
  let earlierHeldFailures = 0;
  for (const isProfileHeld of [true, true, false, true, true, true, true]) {
    const step = decideAfterLaunchFailure({ isProfileHeld, earlierHeldFailures });
    earlierHeldFailures = step.heldFailures;
    rotations.push(step.shouldRotateProfile);
  }
  expect(rotations).toEqual([false, false, false, false, false, true, true]);
});

test.each([
  [false, true, null, 'LAUNCH_HIDDEN'],
  [true, true, 'https://jp.mercari.com/mypage', 'USE'],
  [true, true, 'chrome-error://chromewebdata/', 'GO_TO_TOP_PAGE'],
  [true, true, null, 'GO_TO_TOP_PAGE'],
  [true, false, 'https://jp.mercari.com/', 'USE'],
  [true, false, 'https://login.jp.mercari.com/signin', 'LEAVE_TO_SELLER'],
])('running %s, hidden %s, at %s: %s', (isRunning, isHeadless, pageAddress, step) => {
  expect(decideMercariPageUse({ isRunning, isHeadless, pageAddress }, MARKETPLACE_ORIGINS)).toBe(
    step,
  );
});

const WINDOWS_FOLDER = 'C:\\Users\\山田 花子\\AppData\\Roaming\\Selvio\\mercari-chrome-1';

test.each([
  [`/opt/chrome\0--user-data-dir=/home/a/mercari-chrome-1\0--headless`, true],
  [`/opt/chrome\0--user-data-dir=/home/a/mercari-chrome-1`, true],
  [`/opt/chrome\0--user-data-dir=/home/a/mercari-chrome-12\0--headless`, false],
  [`/opt/chrome --user-data-dir=/home/a/other --title=/home/a/mercari-chrome-1`, false],
  [`/usr/bin/vim /home/a/mercari-chrome-1/Preferences`, false],
])('%j runs on the profile: %s', (commandLine, isOnProfile) => {
  expect(isProfileProcess(commandLine, '/home/a/mercari-chrome-1')).toBe(isOnProfile);
});

test('a quoted Windows argument is read as well', () => {
  for (const text of [
    `"--user-data-dir=${WINDOWS_FOLDER}"`,
    `--user-data-dir="${WINDOWS_FOLDER}"`,
  ]) {
    expect(isProfileProcess(`"C:\\chrome.exe" ${text} --headless`, WINDOWS_FOLDER)).toBe(true);
  }
});

test('the programs named by the environment come before the install places', () => {
  const environment = {
    CHROME_EXECUTABLE: 'D:\\chrome.exe',
    PUPPETEER_EXECUTABLE_PATH: 'E:\\chrome.exe',
    PROGRAMFILES: 'C:\\Program Files',
  };
  expect(chromeProgramCandidatesOf('win32', environment)).toEqual([
    'E:\\chrome.exe',
    'D:\\chrome.exe',
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  ]);
});
