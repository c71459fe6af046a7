import { useMemo } from 'react';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { type FramedScreen, framedScreensShownOf } from '../navigation/framedScreen.ts';

export function useFramedScreensShownHere(
  framedScreens: readonly FramedScreen[],
): readonly FramedScreen[] {
  const isSelvioAppHost = useScreenHost().hostKind === ScreenHostKind.SELVIO_APP;
  return useMemo(
    () => framedScreensShownOf(framedScreens, isSelvioAppHost),
    [framedScreens, isSelvioAppHost],
  );
}
