import type { ReactNode } from 'react';
import type { SampleScreen } from '#screens/kit/samples/screenSamples.ts';

export type ScreenSamples = SampleScreen<ReactNode>;

const SCREEN_SAMPLE_CATALOG = import.meta.glob<ScreenSamples>('../../screens/**/*.samples.tsx', {
  import: 'samples',
});

/**
 * The samples of every `*.samples.tsx` file. A file that can't be read is told to `onFailure` and left
 * out, so that the others can still be looked at.
 */
export async function readScreenSampleCatalog(
  onFailure: (file: string, reason: unknown) => void,
  isWanted: (file: string) => boolean = () => true,
): Promise<readonly ScreenSamples[]> {
  const screens = await Promise.all(
    Object.entries(SCREEN_SAMPLE_CATALOG).map(async ([file, read]) => {
      try {
        return isWanted(file) ? [await read()] : [];
      } catch (reason) {
        onFailure(file, reason);
        return [];
      }
    }),
  );
  return screens.flat();
}
