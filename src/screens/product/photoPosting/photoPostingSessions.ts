import {
  type PhotoPostingProgressSending,
  runningPhotoPostingsReadingOf,
  sendPhotoPostingProgressOnChange,
} from './photoPostingProgress.ts';
import { PhotoPostingSession } from './photoPostingSession.ts';

type PhotoPostingHost = {
  /** Missing on a web page. */
  readonly photoPostingProgressSending?: PhotoPostingProgressSending;
};

const sessionByHost = new WeakMap<PhotoPostingHost, PhotoPostingSession>();

/** One for everything that a host shows, so that the frame knows of a posting that any screen started. */
export function photoPostingSessionOf(host: PhotoPostingHost): PhotoPostingSession {
  const known = sessionByHost.get(host);
  if (known) return known;
  const session = new PhotoPostingSession();
  sessionByHost.set(host, session);
  if (host.photoPostingProgressSending) {
    sendPhotoPostingProgressOnChange(
      runningPhotoPostingsReadingOf(session),
      host.photoPostingProgressSending,
    );
  }
  return session;
}
