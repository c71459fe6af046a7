import { expect, test } from 'vitest';
import {
  declareScreenSamples,
  findScreenSample,
  findScreenSampleCatalogMistakes,
  sampleScene,
} from './screenSamples.ts';

const screen = (name: string, ...scenes: string[]) =>
  declareScreenSamples(
    name,
    name,
    scenes.map((scene) => sampleScene(scene, scene, () => scene)),
  );
const sound = screen('confirm-dialog', 'empty', 'typical', 'edge');

test.each([
  ['a sound one', [sound], []],
  ['a missing scene', [screen('a', 'empty', 'typical')], ['E-SCREEN-204 a/edge']],
  [
    'malformed names',
    [screen('My_Screen', 'empty', 'typical', 'edge', 'edge-')],
    ['E-SCREEN-206 My_Screen/null', 'E-SCREEN-206 My_Screen/edge-'],
  ],
  [
    'a screen declared twice',
    [sound, sound],
    ['empty', 'typical', 'edge'].map((scene) => `E-SCREEN-205 confirm-dialog/${scene}`),
  ],
])('tells the mistakes of %s', (_name, catalog, mistakes) => {
  expect(
    findScreenSampleCatalogMistakes(catalog).map(
      ({ errorNumber, screenName, sceneName }) => `${errorNumber} ${screenName}/${sceneName}`,
    ),
  ).toEqual(mistakes);
});

test('offers the links that help when a sample is not found', () => {
  const catalog = [sound, screen('other', 'empty')];
  expect(findScreenSample(catalog, 'other', 'empty')).toMatchObject({ hasSampleScene: true });
  expect(findScreenSample(catalog, 'none', 'empty')).toMatchObject({
    notice: { errorNumber: 'E-SCREEN-201' },
    links: { length: 4 },
  });
  expect(findScreenSample(catalog, 'other', 'edge')).toMatchObject({
    notice: { errorNumber: 'E-SCREEN-202' },
    links: [{ samplePath: '/screen-samples/other/empty' }],
  });
});
