import {
  OPENER_ABSENT_REFUSAL_CODE,
  OPENER_THREW_REFUSAL_CODE,
  type PublicPageNotOpened,
  type PublicPageOpener,
  type PublicPageOpening,
  publicPageNotOpenedWith,
  publicPageOpeningOf,
} from '#screens/navigation/publicPageOpening.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

export function createPublicPageOpener(
  { openExternal }: Pick<WindowBridge, 'openExternal'>,
  reportFailure: (report: PublicPageNotOpened['failureReport']) => void,
): PublicPageOpener {
  const open = async (address: string): Promise<PublicPageOpening> => {
    if (!openExternal) return publicPageNotOpenedWith(address, OPENER_ABSENT_REFUSAL_CODE);
    try {
      return publicPageOpeningOf(address, await openExternal(address));
    } catch {
      return publicPageNotOpenedWith(address, OPENER_THREW_REFUSAL_CODE);
    }
  };
  return {
    openPublicPage: async (address, onNotOpened) => {
      const opening = await open(address);
      if (opening.isOpened) return;
      reportFailure(opening.failureReport);
      onNotOpened?.(opening.notice);
    },
  };
}
