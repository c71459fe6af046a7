import axe from 'axe-core';
import { afterAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SampleArea } from './ScreenSamplePages.tsx';
import { readScreenSampleCatalog } from './screenSampleCatalog.ts';

/** Tests the samples of one part of the screens. They take long, so each part has a test file. */
export async function testSamples(isOfPart: (file: string) => boolean): Promise<void> {
  // By itself axe writes out every element. The report below needs only those that have a fault.
  axe.configure({ noHtml: true });
  afterAll(() => axe.reset());

  // `screenSampleCatalog.test.tsx` reports samples that can't be read.
  const catalog = await readScreenSampleCatalog(() => {}, isOfPart);
  const scenes = catalog.flatMap(({ screenName, scenes }) =>
    scenes.map((scene) => ({ name: `${screenName}/${scene.sceneName}`, scene })),
  );

  test.each(scenes)('$name has no accessibility fault', async ({ scene }) => {
    for (const width of [375, 1280]) {
      await page.viewport(width, 800);
      const drawAnew = draw(<SampleArea>{scene.renderScene()}</SampleArea>);
      const { violations } = await axe.run(document, {
        elementRef: true,
        selectors: false,
        resultTypes: ['violations'],
        rules: {
          // A sample is a part of a page.
          region: { enabled: false },
          'page-has-heading-one': { enabled: false },
          // Looks for whole words between spaces, which Japanese doesn't have.
          'label-content-name-mismatch': { enabled: false },
        },
      });
      const faults = violations.flatMap(({ id, help, nodes }) =>
        nodes.map(
          ({ element, failureSummary }) =>
            `${width} px, ${id}: ${help}\n${element?.outerHTML.slice(0, 300)}\n${failureSummary}`,
        ),
      );
      expect(faults).toEqual([]);
      drawAnew(null);
    }
  });
}
