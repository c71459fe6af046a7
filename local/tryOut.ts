import { join } from 'node:path';
import {
  keepMarketplaces,
  putMarketplacesAside,
  restoreMarketplaces,
} from './marketplaces/marketplaceMemory.ts';
import { type Marketplaces, startMarketplaces } from './marketplaces/marketplaces.ts';
import { PhotoFiles } from './selvioServer/photoFiles.ts';
import { type SelvioServer, startSelvioServer } from './selvioServer/selvioServer.ts';
import { putServerStateAside } from './selvioServer/serverMemory.ts';
import { listTryOutByHand } from './selvioServer/startContent/listByHand.ts';
import { listOnMarketplaces } from './selvioServer/startContent/listOnMarketplaces.ts';
import { newTryOutState } from './selvioServer/startContent/tryOutState.ts';

export type TryOut = {
  readonly marketplaces: Marketplaces;
  readonly server: SelvioServer;
  /** Nobody has done anything in it yet. */
  readonly isNew: boolean;
};

/**
 * A seller's try-out goes on with the next start. Without the folder it begins anew, and so it does where
 * one side can't be read: the other one would speak of listings that nobody has.
 */
export async function startTryOut(folder: string, now = () => new Date()): Promise<TryOut> {
  const serverFolder = join(folder, 'selvioServer');
  const marketplaceFolder = join(folder, 'marketplaces');
  const marketplaces = await startMarketplaces();
  const { state } = marketplaces;
  state.now = now;
  if (!restoreMarketplaces(state, marketplaceFolder)) putServerStateAside(serverFolder);
  let isNew = false;
  const server = await startSelvioServer({
    folder: serverFolder,
    now,
    newState: (photoFiles) => {
      isNew = true;
      // Should this start be cut short, the next one finds half a try-out and begins anew.
      putMarketplacesAside(marketplaceFolder);
      return newTryOutState(photoFiles, now());
    },
  });
  if (isNew) {
    listOnMarketplaces(state, server.state, new PhotoFiles(serverFolder));
    listTryOutByHand(state);
  }
  await keepMarketplaces(state, marketplaceFolder);
  if (isNew) state.onChange();
  return { marketplaces, server, isNew };
}
