import { photoPostingMemoryNeverFailing } from '#screens/product/photoPosting/neverFailingPostingMemory.ts';
import {
  createPhotoPostingMemory,
  photoPostingMemoryFailureReportingTo,
} from '#screens/product/photoPosting/photoPostingMemory.ts';
import {
  photoPostingProgressReadingOf,
  runningPhotoPostingsReadingOf,
} from '#screens/product/photoPosting/photoPostingProgress.ts';
import { photoPostingSessionOf } from '#screens/product/photoPosting/photoPostingSessions.ts';
import { withPostingChanged } from '#screens/product/photoPosting/rememberedProducts.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';

/** A logout ends the posting of photos, and nobody is reminded of it afterwards. */
export function photoPostingAtLogoutOf(host: ScreenHost): {
  readonly hasPhotoPostingInProgress: () => boolean;
  readonly forgetStartedPhotoPostings: () => void;
} {
  const memory = photoPostingMemoryNeverFailing(
    createPhotoPostingMemory(),
    photoPostingMemoryFailureReportingTo(host.failureReportingPort),
  );
  return {
    ...photoPostingProgressReadingOf(runningPhotoPostingsReadingOf(photoPostingSessionOf(host))),
    forgetStartedPhotoPostings: () =>
      memory.writeProducts(withPostingChanged(memory.readProducts(), () => true, null)),
  };
}
