import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  DeclaredPlatformNamesProvider,
  useDeclaredPlatformNames,
  usePlatformsForNaming,
} from './declaredPlatformNames.tsx';

const readPlatformDeclarations = vi.fn(async () => ({
  isRead: true as const,
  declarations: { platforms: [{ platform_code: 'rakuma', platform_name: 'ラクマ' }] },
}));
const PORT = { readPlatformDeclarations };
const SELECTED = [{ platformCode: 'mercari', platformName: 'メルカリ', displayOrder: 1 }];

function Frame() {
  return (
    <DeclaredPlatformNamesProvider declaredPlatforms={useDeclaredPlatformNames(PORT)}>
      <Screen />
    </DeclaredPlatformNamesProvider>
  );
}

function Screen() {
  const { selectedPlatforms } = usePlatformsForNaming(SELECTED);
  return <p role="status">{selectedPlatforms.map((one) => one.platformName).join('、')}</p>;
}

test('the names are read again until the server is reached, and come after the seller’s own', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  vi.spyOn(console, 'error').mockReturnValue();
  readPlatformDeclarations.mockRejectedValueOnce(new Error('A fault of ours.'));
  draw(<Frame />);
  await vi.waitUntil(() => vi.getTimerCount() === 1);
  await expect.element(page.getByRole('status')).toHaveTextContent('メルカリ');
  vi.advanceTimersByTime(30_000);
  await expect.element(page.getByRole('status')).toHaveTextContent('メルカリ、ラクマ');
});
