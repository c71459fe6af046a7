import { expect, onTestFinished, test, vi } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { newAccessToken, newRefreshToken } from '#local/selvioServer/sellerTokens.ts';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { serverBridgeOf } from '#local/selvioServer/serverBridge.ts';
import { fetchMaster } from './serverMasters.ts';
import { storeTokens } from './storedTokens.ts';

test('the copy of a master serves while the server does not', async () => {
  const server = await startSelvioServer();
  onTestFinished(async () => {
    vi.unstubAllGlobals();
    await server.close();
  });
  const changeSizes = (sizes: readonly string[]) =>
    server.change((state) => {
      state.masters.sizes = sizes;
    });
  vi.stubGlobal('selvioBridge', serverBridgeOf(server.address));
  vi.stubGlobal('localStorage', newMemoryStorage());
  storeTokens({
    accessToken: newAccessToken(DEMO_SELLER.userId, 60),
    refreshToken: newRefreshToken(DEMO_SELLER.userId),
  });
  changeSizes(['S']);
  expect(await fetchMaster('sizes')).toEqual(['S']);
  changeSizes(['S', 'M']);
  expect(await fetchMaster('sizes')).toEqual(['S', 'M']);

  server.switches.answersNonsense = true;
  expect(await fetchMaster('sizes')).toEqual(['S', 'M']);
  await server.close();
  expect(await fetchMaster('sizes')).toEqual(['S', 'M']);
  await expect(fetchMaster('colours')).rejects.toThrow('master fetch failed');
});
