import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';

export const ROTATE_MIN_CONSECUTIVE_FAILURES = 3;

/** A profile that processes hold on to again and again is given up, and with it Mercari's login. */
export function decideAfterLaunchFailure(failure: {
  readonly isProfileHeld: boolean;
  /** Failures on a held profile in a row before this one. */
  readonly earlierHeldFailures: number;
}): { readonly heldFailures: number; readonly shouldRotateProfile: boolean } {
  const heldFailures = failure.isProfileHeld ? failure.earlierHeldFailures + 1 : 0;
  return { heldFailures, shouldRotateProfile: heldFailures >= ROTATE_MIN_CONSECUTIVE_FAILURES };
}

export enum MercariPageStep {
  USE = 'USE',
  LAUNCH_HIDDEN = 'LAUNCH_HIDDEN',
  GO_TO_TOP_PAGE = 'GO_TO_TOP_PAGE',
  /** The seller is using the window for something else. */
  LEAVE_TO_SELLER = 'LEAVE_TO_SELLER',
}

/** How Chrome becomes usable for Mercari's requests. */
export function decideMercariPageUse(
  chrome: {
    readonly isRunning: boolean;
    readonly isHeadless: boolean;
    /** Null without a page. */
    readonly pageAddress: string | null;
  },
  origins: MarketplaceOrigins,
): MercariPageStep {
  if (!chrome.isRunning) return MercariPageStep.LAUNCH_HIDDEN;
  const page = chrome.pageAddress === null ? null : URL.parse(chrome.pageAddress);
  if (page?.origin === new URL(origins.mercariWeb).origin) return MercariPageStep.USE;
  return chrome.isHeadless ? MercariPageStep.GO_TO_TOP_PAGE : MercariPageStep.LEAVE_TO_SELLER;
}

/** Where Chrome may be, the likeliest place first. */
export function chromeProgramCandidatesOf(
  platform: string,
  environment: Readonly<Record<string, string | undefined>>,
): readonly string[] {
  const chosen = [environment.PUPPETEER_EXECUTABLE_PATH, environment.CHROME_EXECUTABLE];
  return [...chosen, ...installPlacesOf(platform, environment)].filter(
    (path): path is string => !!path,
  );
}

function installPlacesOf(
  platform: string,
  environment: Readonly<Record<string, string | undefined>>,
): readonly string[] {
  switch (platform) {
    case 'win32':
      return [
        environment.PROGRAMFILES,
        environment['PROGRAMFILES(X86)'],
        environment.LOCALAPPDATA,
      ].flatMap((folder) => (folder ? [`${folder}\\Google\\Chrome\\Application\\chrome.exe`] : []));
    case 'darwin':
      return ['', environment.HOME ?? ''].map(
        (folder) => `${folder}/Applications/Google Chrome.app/Contents/MacOS/Google Chrome`,
      );
    default:
      return ['google-chrome-stable', 'google-chrome', 'chromium', 'chromium-browser'].map(
        (name) => `/usr/bin/${name}`,
      );
  }
}

/** What Chrome needs on some Linux machines, and nowhere else. */
export function linuxChromeArgumentsOf(machine: {
  readonly platform: string;
  readonly isSuperuser: boolean;
  readonly hasDisplay: boolean;
}): readonly string[] {
  if (machine.platform !== 'linux') return [];
  return [
    // Chrome's sandbox refuses to run as root.
    ...(machine.isSuperuser ? ['--no-sandbox'] : []),
    ...(machine.hasDisplay ? [] : ['--ozone-platform=headless']),
  ];
}

const PROFILE_ARGUMENT = '--user-data-dir=';

/** Whether a program was started on this profile; its arguments may be apart by blanks or zeros. */
export function isProfileProcess(commandLine: string, profileFolder: string): boolean {
  return commandLine
    .split(PROFILE_ARGUMENT)
    .slice(1)
    .map((text) => text.replace(/^"/, ''))
    .some((text) => {
      const next = text.charAt(profileFolder.length);
      return text.startsWith(profileFolder) && (next === '' || /["\s\0]/.test(next));
    });
}
