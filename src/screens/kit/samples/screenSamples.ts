import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';
import { fillErrorText } from '#shared/errors/numberedError.ts';

/** The sample pages stand below this path, in a development build only. */
export const SCREEN_SAMPLE_ROOT_PATH = '/screen-samples';

/** The scenes that every sample screen has. */
export enum StandardSampleScene {
  EMPTY = 'empty',
  TYPICAL = 'typical',
  EDGE = 'edge',
}

type SampleScene<Drawing = unknown> = {
  readonly sceneName: string;
  readonly sceneTitle: string;
  readonly renderScene: () => Drawing;
};

export type SampleScreen<Drawing = unknown> = {
  readonly screenName: string;
  readonly screenTitle: string;
  readonly scenes: readonly SampleScene<Drawing>[];
};

export type SampleLink = {
  readonly samplePath: string;
  readonly screenTitle: string;
  readonly sceneTitle: string;
};

type FoundSample<Drawing> =
  | {
      readonly hasSampleScene: true;
      readonly screen: SampleScreen<Drawing>;
      readonly scene: SampleScene<Drawing>;
    }
  | {
      readonly hasSampleScene: false;
      readonly notice: { readonly text: string; readonly errorNumber: string };
      readonly links: readonly SampleLink[];
    };

type SampleCatalogMistake = {
  readonly errorNumber: string;
  readonly screenName: string;
  /** Null when the screen's own name is meant. */
  readonly sceneName: string | null;
};

export function sampleScene<Drawing>(
  sceneName: string,
  sceneTitle: string,
  renderScene: () => Drawing,
): SampleScene<Drawing> {
  return { sceneName, sceneTitle, renderScene };
}

export function declareScreenSamples<Drawing>(
  screenName: string,
  screenTitle: string,
  scenes: readonly SampleScene<Drawing>[],
): SampleScreen<Drawing> {
  return { screenName, screenTitle, scenes };
}

export function screenSamplePathOf(screenName: string, sceneName: string): string {
  return `${SCREEN_SAMPLE_ROOT_PATH}/${screenName}/${sceneName}`;
}

export function listScreenSampleLinks(catalog: readonly SampleScreen[]): readonly SampleLink[] {
  return catalog.flatMap(({ screenName, screenTitle, scenes }) =>
    scenes.map(({ sceneName, sceneTitle }) => ({
      samplePath: screenSamplePathOf(screenName, sceneName),
      screenTitle,
      sceneTitle,
    })),
  );
}

export function findScreenSample<Drawing>(
  catalog: readonly SampleScreen<Drawing>[],
  screenName: string,
  sceneName: string,
): FoundSample<Drawing> {
  const screen = catalog.find((one) => one.screenName === screenName);
  const scene = screen?.scenes.find((one) => one.sceneName === sceneName);
  if (screen && scene) return { hasSampleScene: true, screen, scene };
  const { whatHappened, number } = screen
    ? ScreenFrameErrorNumber.SAMPLE_SCENE_ABSENT
    : ScreenFrameErrorNumber.SAMPLE_SCREEN_ABSENT;
  return {
    hasSampleScene: false,
    notice: { text: fillErrorText(whatHappened, { screenName, sceneName }), errorNumber: number },
    links: listScreenSampleLinks(screen ? [screen] : catalog),
  };
}

export function findScreenSampleCatalogMistakes(
  catalog: readonly SampleScreen[],
): readonly SampleCatalogMistake[] {
  const names = catalog.map(({ screenName }) => screenName);
  const screens = catalog.filter(({ screenName }, place) => names.indexOf(screenName) === place);
  return [
    ...screens.flatMap(malformedNamesOf),
    ...screens.flatMap(missingStandardScenesOf),
    ...scenesDeclaredTwice(catalog),
  ];
}

function malformedNamesOf({ screenName, scenes }: SampleScreen): SampleCatalogMistake[] {
  const { number: errorNumber } = ScreenFrameErrorNumber.SAMPLE_NAME_MALFORMED;
  const sceneNames = scenes.map((scene) => scene.sceneName);
  return [
    ...(isWellFormed(screenName) ? [] : [{ errorNumber, screenName, sceneName: null }]),
    ...sceneNames
      .filter((sceneName) => !isWellFormed(sceneName))
      .map((sceneName) => ({ errorNumber, screenName, sceneName })),
  ];
}

function missingStandardScenesOf({ screenName, scenes }: SampleScreen): SampleCatalogMistake[] {
  const { number: errorNumber } = ScreenFrameErrorNumber.STANDARD_SAMPLE_SCENE_MISSING;
  return Object.values(StandardSampleScene)
    .filter((standard) => !scenes.some(({ sceneName }) => sceneName === standard))
    .map((sceneName) => ({ errorNumber, screenName, sceneName }));
}

function scenesDeclaredTwice(catalog: readonly SampleScreen[]): SampleCatalogMistake[] {
  const { number: errorNumber } = ScreenFrameErrorNumber.SAMPLE_DECLARED_TWICE;
  const seenPaths = new Set<string>();
  return catalog.flatMap(({ screenName, scenes }) =>
    scenes.flatMap(({ sceneName }) => {
      const path = screenSamplePathOf(screenName, sceneName);
      if (seenPaths.has(path)) return [{ errorNumber, screenName, sceneName }];
      seenPaths.add(path);
      return [];
    }),
  );
}

function isWellFormed(name: string): boolean {
  return /^[a-z0-9]+(-[a-z0-9]+)*$/.test(name);
}
