import { beforeEach, expect, test, vi } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { newAccessToken } from '#local/selvioServer/sellerTokens.ts';
import { endSelvioLoginInWindow } from '#screens/session/selvioLoginEnding.ts';
import { storeTokens } from '#screens/session/selvioSession/storedTokens.ts';
import { createSellerDeviceStorage, sellerStorage } from './sellerStorage.ts';

beforeEach(() => {
  vi.stubGlobal('localStorage', newMemoryStorage());
  vi.stubGlobal('dispatchEvent', () => undefined);
  return () => vi.unstubAllGlobals();
});

test('each seller finds the own things, and the PC keeps its own', async () => {
  const deviceStorage = createSellerDeviceStorage();
  expect(await deviceStorage.writeStoredValue('outbox.v1', [])).toBe('NOT_WRITTEN');
  logIn(7);
  await deviceStorage.writeStoredValue('outbox.v1', ['report']);
  expect(localStorage.getItem('selvio.endstate.7.outbox.v1')).toBe('["report"]');
  sellerStorage.setItem('selvio.importReviewDraft', 'draft');
  sellerStorage.setItem('selvio.firstUseGuidance.closed', '1');

  endSelvioLoginInWindow();
  expect(await deviceStorage.readStoredValue('outbox.v1')).toBeUndefined();
  logIn(8);
  expect(await deviceStorage.readStoredValue('outbox.v1')).toBeUndefined();
  expect(sellerStorage.getItem('selvio.importReviewDraft')).toBeNull();
  expect(sellerStorage.getItem('selvio.firstUseGuidance.closed')).toBe('1');

  // What is kept is written down at once, and survives a power cut a moment later.
  const writeStorageDown = vi.fn();
  vi.stubGlobal('selvioBridge', { writeStorageDown });
  sellerStorage.setItem('selvio.firstUseGuidance.closed', '1');
  expect(writeStorageDown).toHaveBeenCalledOnce();

  logIn(7);
  const refreshTokensWrittenDown: (string | null)[] = [];
  writeStorageDown.mockImplementation(() =>
    refreshTokensWrittenDown.push(localStorage.getItem('refresh_token')),
  );
  // An expired login leaves the seller's stored things in reach.
  endSelvioLoginInWindow(localStorage.getItem('access_token') ?? '');
  expect(refreshTokensWrittenDown).toEqual([null]);
  expect(await deviceStorage.readStoredValue('outbox.v1')).toEqual(['report']);
  expect(sellerStorage.getItem('selvio.importReviewDraft')).toBe('draft');
});

function logIn(userId: number): void {
  storeTokens({ accessToken: newAccessToken(userId, 60), refreshToken: 'refresh' });
}
