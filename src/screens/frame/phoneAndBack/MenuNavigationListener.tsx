import { useEffect } from 'react';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';

/** Opens the screens that the application's menu names. Draws nothing. */
export function MenuNavigationListener() {
  const { menuNavigation } = useScreenHost();
  const openScreen = useLatestValue(useConfirmedScreenOpening());
  useEffect(
    () =>
      menuNavigation?.onMenuNavigate(async (screenPath) => {
        try {
          await openScreen.current(screenPath);
        } catch (failure) {
          console.error(
            `[MenuNavigationListener] メニューの移り先 ${screenPath} の確かめの窓を出せなかった（移らない）`,
            failure,
          );
        }
      }),
    [menuNavigation, openScreen],
  );
  return null;
}
