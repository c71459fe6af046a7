import { photoPostingMemoryNeverFailing } from '#screens/product/photoPosting/neverFailingPostingMemory.ts';
import {
  createPhotoPostingMemory,
  photoPostingMemoryFailureReportingTo,
} from '#screens/product/photoPosting/photoPostingMemory.ts';
import { photoPostingSessionOf } from '#screens/product/photoPosting/photoPostingSessions.ts';
import { withPostingChanged } from '#screens/product/photoPosting/rememberedProducts.ts';
import { forgetKeptPhotoLineups } from '#screens/product/photoUpload/photoLineupKeeping.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';

/** A logout ends the posting of photos, in other tabs too, and nobody is reminded of it afterwards. */
export function photoPostingAtLogoutOf(
  host: Pick<ScreenHost, 'failureReportingPort' | 'photoPostingProgressSending'>,
): {
  readonly hasPhotoPostingInProgress: () => Promise<boolean>;
  readonly forgetStartedPhotoPostings: () => Promise<void>;
} {
  const memory = photoPostingMemoryNeverFailing(
    createPhotoPostingMemory(),
    photoPostingMemoryFailureReportingTo(host.failureReportingPort),
  );
  return {
    hasPhotoPostingInProgress: async () =>
      (await photoPostingSessionOf(host).readRunningPostingIdsOfAllTabs()).length > 0,
    forgetStartedPhotoPostings: () => {
      memory.writeProducts(withPostingChanged(memory.readProducts(), () => true, null));
      return forgetKeptPhotoLineups();
    },
  };
}
