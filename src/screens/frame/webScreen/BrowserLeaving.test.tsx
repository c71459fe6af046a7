import { expect, test } from 'vitest';
import { draw } from '#renderer/testing/draw.tsx';
import { UnsavedWorkProvider } from '#screens/navigation/leaving/unsavedWork.tsx';
import { photoPostingSessionOf } from '#screens/product/photoPosting/photoPostingSessions.ts';
import { lineupOfProducts } from '#screens/product/photoUpload/photoLineup.ts';
import { photoUploadScreenStoreOf } from '#screens/product/photoUpload/photoUploadScreenStore.ts';
import { beginBackgroundWork } from '#screens/session/busyWorkStores.ts';
import { UNCONNECTED_SELVIO_APP_SCREEN_HOST } from '#screens/session/screenHost/screenHost.ts';
import { BrowserLeaving } from './BrowserLeaving.tsx';

function doesBrowserAsk(): boolean {
  const event = new Event('beforeunload', { cancelable: true });
  dispatchEvent(event);
  return event.defaultPrevented;
}

test('the browser asks before it closes on photos, whatever screen is shown', () => {
  draw(
    <UnsavedWorkProvider ask={async () => true}>
      <BrowserLeaving
        savingAccounts={{
          flush: async () => true,
          hasLoginEnded: () => false,
          isSaving: () => false,
        }}
      />
    </UnsavedWorkProvider>,
  );
  expect(doesBrowserAsk()).toBe(false);
  const endPosting = beginBackgroundWork('写真の投稿');
  expect(doesBrowserAsk()).toBe(true);
  endPosting();
  expect(doesBrowserAsk()).toBe(false);

  const session = photoPostingSessionOf(UNCONNECTED_SELVIO_APP_SCREEN_HOST);
  const store = photoUploadScreenStoreOf(session);
  store.setterOf('photoLineup')(lineupOfProducts([['a']]));
  expect(doesBrowserAsk()).toBe(true);
});
