import { createScreenPortsContext } from '#screens/session/screenHost/useScreenHost.tsx';
import type { ListingScreenPorts } from './listingScreenPorts.ts';

export const {
  ScreenPortsProvider: ListingScreenPortsProvider,
  useScreenPorts: useListingScreenPorts,
} = createScreenPortsContext<ListingScreenPorts>();
