import { useCallback, useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { toast } from 'sonner';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { confirmDialog } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import {
  REREADING_AFTER_FAILURE_MILLISECONDS,
  useRepeatedReread,
} from '#screens/navigation/rereads/useRepeatedReread.ts';
import { PHOTO_UPLOAD_SCREEN_FRAME_PATH } from '#screens/navigation/screenPaths/screenPaths.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { photoUploadGenerationNoticesOf } from '../content/aiGeneration.ts';
import {
  heldPhotoPostingMemory,
  photoPostingMemoryNeverFailingOf,
} from '../photoPosting/neverFailingPostingMemory.ts';
import { photoPostingMemoryFailureReportingTo } from '../photoPosting/photoPostingMemory.ts';
import { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import { isAwaitingDestinations, isUnfinished } from '../photoPosting/rememberedProducts.ts';
import {
  createListingScreenPorts,
  isListingScreenDisconnection,
} from '../ports/createListingScreenPorts.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  interruptionReminderOf,
  interruptionReminderWindowOf,
  resumedAiGenerationNoticeOf,
} from './interruptedPostings.ts';
import { photoUploadScreenStoreOf } from './photoUploadScreenStore.ts';
import {
  type PostingResumptionPorts,
  readInterruptedProducts,
  resumeInterruptedPhotoPostings,
  writeInterruptionTold,
} from './postingResumption.ts';

/** Shows nothing itself. Finishes what a cut-off posting of photos left undone, once the line is there. */
export function InterruptedPhotoPostingReminder({
  ports: givenPorts,
}: {
  readonly ports?: ListingScreenPorts;
}) {
  const host = useScreenHost();
  const openScreen = useConfirmedScreenOpening();
  const { pathname } = useLocation();
  const latest = useLatestValue({ openScreen, pathname });
  const [ports] = useState(() =>
    resumptionPortsOf(givenPorts ?? createListingScreenPorts(host), host.failureReportingPort),
  );
  const resume = useCallback(async () => {
    if (ports) await resumeAndTell(ports);
  }, [ports]);
  useEffect(() => {
    // The photo upload screen tells of an interruption itself.
    if (ports && latest.current.pathname !== PHOTO_UPLOAD_SCREEN_FRAME_PATH) {
      void remind(ports, () => latest.current.openScreen(PHOTO_UPLOAD_SCREEN_FRAME_PATH));
    }
    void resume();
  }, [latest, ports, resume]);
  // Behind a router a browser hears of no dropped line, and elsewhere it tells too early that one is back.
  useRepeatedReread(resume, REREADING_AFTER_FAILURE_MILLISECONDS);
  return null;
}

function resumptionPortsOf(
  ports: ReturnType<typeof createListingScreenPorts>,
  failureReportingPort: ScreenHost['failureReportingPort'],
): PostingResumptionPorts | null {
  if (isListingScreenDisconnection(ports)) return null;
  const photoPostingSession = ports.photoPostingSession ?? new PhotoPostingSession();
  return {
    ...ports,
    photoPostingSession,
    photoPostingMemory: photoPostingMemoryNeverFailingOf(
      photoPostingSession,
      ports.photoPostingMemory ?? heldPhotoPostingMemory(),
      photoPostingMemoryFailureReportingTo(failureReportingPort),
    ),
  };
}

async function remind(
  { photoPostingMemory: memory, photoPostingSession: session }: PostingResumptionPorts,
  openPhotoUploadScreen: () => void,
): Promise<void> {
  const products = await readInterruptedProducts(memory, session);
  const reminder = interruptionReminderOf(products);
  if (!reminder) return;
  writeInterruptionTold(memory, products);
  try {
    if (await confirmDialog(interruptionReminderWindowOf(reminder))) openPhotoUploadScreen();
  } catch (failure) {
    console.error(
      '[photoUploadScreen] InterruptedPhotoPostingReminder: 起動のときの確かめの窓が投げた',
      failure,
    );
  }
}

async function resumeAndTell(ports: PostingResumptionPorts): Promise<void> {
  try {
    const resumption = await resumeInterruptedPhotoPostings(ports);
    if (!resumption) return;
    const { aiGenerationAnswers } = resumption;
    const idsWithoutDestinations = ports.photoPostingMemory
      .readProducts()
      .filter(isUnfinished)
      .filter(isAwaitingDestinations)
      .map(({ createdProductId }) => createdProductId);
    photoUploadScreenStoreOf(ports.photoPostingSession).setterOf('productIdsWithoutDestinations')(
      (ids) => new Set([...ids].filter((id) => idsWithoutDestinations.includes(id))),
    );
    const resumedNotice = resumedAiGenerationNoticeOf(aiGenerationAnswers);
    if (resumedNotice) toast.info(textOf(resumedNotice), UNTIL_CLOSED);
    for (const notice of photoUploadGenerationNoticesOf(aiGenerationAnswers)) {
      toast.error(textOf(notice), UNTIL_CLOSED);
    }
  } catch (failure) {
    console.error(
      '[photoUploadScreen] resumeAndTellAiGenerations: 起動のときの写真の投稿の続きが投げた（約束は投げない。次に開いたときにもう一度送る）',
      failure,
    );
  }
}

const UNTIL_CLOSED = { duration: Number.POSITIVE_INFINITY };

function textOf({ text, errorNumber }: CustomerNotice): string {
  return `${text}（${errorNumber}）`;
}
