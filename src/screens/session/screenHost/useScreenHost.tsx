import { createContext, type ReactNode, useContext } from 'react';
import { PublicPageOpenerProvider } from '#screens/navigation/usePublicPageOpener.tsx';
import { type ScreenHost, UNCONNECTED_SELVIO_APP_SCREEN_HOST } from './screenHost.ts';

const HandedDownHost = createContext(UNCONNECTED_SELVIO_APP_SCREEN_HOST);

export function ScreenHostProvider({
  screenHost,
  children,
}: {
  readonly screenHost: ScreenHost;
  readonly children: ReactNode;
}) {
  return (
    <HandedDownHost value={screenHost}>
      <PublicPageOpenerProvider value={screenHost.publicPageOpener}>
        {children}
      </PublicPageOpenerProvider>
    </HandedDownHost>
  );
}

export function useScreenHost(): ScreenHost {
  return useContext(HandedDownHost);
}
