import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { toast } from 'sonner';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import {
  isPhotoLineupLostOnLeaving,
  UnsavedWorkKind,
} from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import { useReadingUntilRead } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { SellerSettingsServerPort } from '#screens/server/settings/settingsScreenServer.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { decideAiGenerationChoice } from '../content/aiGeneration.ts';
import { useContentTemplateChoice } from '../content/useContentTemplateChoice.ts';
import {
  heldPhotoPostingMemory,
  type PhotoPostingMemory,
  photoPostingMemoryNeverFailingOf,
} from '../photoPosting/neverFailingPostingMemory.ts';
import { photoPostingMemoryFailureReportingTo } from '../photoPosting/photoPostingMemory.ts';
import { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import type { UnfinishedProduct } from '../photoPosting/rememberedProducts.ts';
import { noticeOfNonPhotoFiles, sortOutPhotoFiles } from '../photos/photoFiles.ts';
import { photoIdentityOf } from '../photos/photoIdentity.ts';
import { PhotoMemoryReader } from '../photos/photoMemoryReading.ts';
import { noticeOfUnreadablePhotos } from '../photos/productImages.ts';
import { PhotoPreviewState, usePhotoPreviews } from '../photos/usePhotoPreviews.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import type { CreatedProduct } from './createdProductReadings.ts';
import { noticeOfUnchosenDestinations } from './creationDestinations.ts';
import { noticesAfterResumption } from './interruptedPostings.ts';
import {
  checkPhotoBatch,
  decidePostButton,
  noticeOfPhotoBatchProblem,
  skuTextsAfterPhotoMove,
} from './photoBatch.ts';
import {
  divideIntoProducts,
  keepPhotos,
  linePhotosUp,
  movePhoto,
  type PhotoLineup,
  photoIdentitiesOf,
  removePhoto,
  toggleProductDivider,
} from './photoLineup.ts';
import { photoLineupKeepingOf } from './photoLineupKeeping.ts';
import { type FinishedAwayNotice, FinishedAwayNoticeKind } from './photoPostingFollowUp.ts';
import { startPhotoPosting } from './photoPostingRun.ts';
import type { PhotoUploadActions, PhotoUploadFacts } from './photoUploadFacts.ts';
import { type PhotoUploadScreenStore, photoUploadScreenStoreOf } from './photoUploadScreenStore.ts';
import {
  forgetShownInterruption,
  type PostingResumptionPorts,
  readInterruptedProducts,
  resumeInterruptedPhotoPostings,
} from './postingResumption.ts';
import { useCreatedProductReadings } from './useCreatedProductReadings.ts';

/** One showing of the photo upload screen, over what the window keeps between the showings. */
export function usePhotoUploadScreen(
  ports: ListingScreenPorts,
  openCreatedProducts: (productIds: readonly number[]) => void,
) {
  const { session, memory, store } = usePostingKeeping(ports);
  const state = useSyncExternalStore(store.subscribe, store.readState);
  const isPostingRunning =
    useSyncExternalStore(session.subscribe, session.readRunningPostingIds).length > 0;
  const isShown = useIsShown();
  const latestOpening = useLatestValue(openCreatedProducts);
  const [reader] = useState(() => photoReaderInto(store));
  useShowing({ session, store, reader });
  const resumptionPorts = { ...ports, photoPostingMemory: memory, photoPostingSession: session };
  useResumption(resumptionPorts, store, ports.photoPostingMemory !== undefined);

  const templates = useContentTemplateChoice(ports.contentTemplateServerPort);
  const aiPort = ports.aiGenerationServerPort;
  const [ownAiChoice, setOwnAiChoice] = useState<boolean | null>(null);
  const aiDefault = useAiGenerationDefault(ports.sellerSettingsPort);
  const isAiChosenWith = (sellerDefault: boolean | null) =>
    aiPort !== undefined && decideAiGenerationChoice(ownAiChoice, sellerDefault).isChosen;

  const previewByIdentity = usePhotoPreviews(state.photoFileByIdentity);
  const products = useMemo(() => divideIntoProducts(state.photoLineup), [state.photoLineup]);
  const createdProducts = useCreatedProductReadings(ports.serverPort, useCreatedProducts(state));
  const check = checkPhotoBatch(state.photoLineup, state.skuTextByFirstPhoto);
  const problems = check.isReady ? [] : check.problems;
  const unreadableNotice = noticeOfUnreadablePhotos(state.unreadablePhotoNames);
  const destinationNotice = noticeOfUnchosenDestinations(state.productIdsWithoutDestinations.size);
  const isPosting = state.postingProgress !== null;

  useReportUnsavedWork(
    UnsavedWorkKind.PHOTO_LINEUP,
    isPhotoLineupLostOnLeaving({
      lineupProductCount: products.length,
      isPosting: isPostingRunning,
    }),
  );

  const showLineup = (lineup: PhotoLineup) => {
    const linedUp = new Set(photoIdentitiesOf(lineup));
    reader.keepOnly(linedUp);
    store.setterOf('photoLineup')(lineup);
    store.setterOf('photoFileByIdentity')(
      (files) => new Map([...files].filter(([identity]) => linedUp.has(identity))),
    );
    store.setterOf('lineupNotices')([]);
  };

  const facts: PhotoUploadFacts = {
    products,
    previewByIdentity,
    skuTextByFirstPhoto: state.skuTextByFirstPhoto,
    problems,
    lineupNotices: [
      ...state.interruptionNotices,
      ...state.lineupNotices,
      ...(unreadableNotice ? [unreadableNotice] : []),
      ...(destinationNotice ? [destinationNotice] : []),
      ...state.aiGenerationNotices,
    ],
    failureNoticeByFirstPhoto: state.failureNoticeByFirstPhoto,
    postButton: decidePostButton({
      isPreparingPhotos: products
        .flat()
        .some((photo) =>
          [undefined, PhotoPreviewState.PREPARING].includes(
            previewByIdentity.get(photo)?.previewState,
          ),
        ),
      postingProgress: state.postingProgress,
      productCount: products.length,
      problemCount: problems.length,
    }),
    isPosting,
    postingProgress: state.postingProgress,
    createdProducts: createdProducts.createdProducts,
    createdProductReadingNotices: createdProducts.readingNotices,
    firstPhotosOfProductsCreatedWhilePosting: isPosting
      ? state.firstPhotosOfProductsCreatedWhilePosting
      : new Set(),
  };

  const actions: Omit<
    PhotoUploadActions,
    'startPreparation' | 'openCreatedProduct' | 'openProductList'
  > = {
    selectPhotos: (files) => selectPhotos(files, store, reader),
    toggleProductDivider: (photo) =>
      showLineup(toggleProductDivider(store.readState().photoLineup, photo)),
    removePhoto: (photo) =>
      showLineup(lineupAfterPhotoMove(store, photo, (lineup) => removePhoto(lineup, photo))),
    movePhoto: (photo, target) =>
      showLineup(lineupAfterPhotoMove(store, photo, (lineup) => movePhoto(lineup, photo, target))),
    changeSkuText: (firstPhoto, skuText) =>
      store.setterOf('skuTextByFirstPhoto')((texts) => ({ ...texts, [firstPhoto]: skuText })),
    postProducts: async () => {
      // As it stands now: a second press may come before the screen shows the first.
      const { photoLineup, skuTextByFirstPhoto, postingProgress } = store.readState();
      const latestCheck = checkPhotoBatch(photoLineup, skuTextByFirstPhoto);
      if (!latestCheck.isReady || postingProgress) return;
      const { productsToPost } = latestCheck;
      const setProgress = store.setterOf('postingProgress');
      const beginning = { postedCount: 0, productCount: productsToPost.length };
      setProgress(beginning);
      const [{ contentTemplateId, notice }, sellerDefault] = await Promise.all([
        templates.readChoiceToSend(),
        aiDefault.readToSend(),
      ]);
      // Whoever has left the screen meanwhile has given up the photos.
      if (store.readState().postingProgress !== beginning) return;
      if (notice) {
        setProgress(null);
        store.setterOf('failureNoticeByFirstPhoto')(
          Object.fromEntries(
            productsToPost.map(({ photoIdentities }) => [photoIdentities[0] ?? '', notice]),
          ),
        );
        return;
      }
      void startPhotoPosting(
        {
          serverPort: ports.serverPort,
          aiGenerationServerPort: aiPort,
          memory,
          store,
          choices: {
            contentTemplateId,
            shouldGenerateWithAi: isAiChosenWith(sellerDefault),
          },
          productsToPost,
          now: ports.clock?.now ?? (() => new Date()),
          whenContentTemplateAbsent: () => void templates.readContentTemplates(),
        },
        {
          session,
          isShown: () => isShown.current,
          openCreatedProducts: (productIds) => latestOpening.current(productIds),
          tellFinishedAway,
        },
      );
    },
  };

  return {
    facts,
    actions,
    createdProductIds: state.createdProductIds,
    photoFileByIdentity: state.photoFileByIdentity,
    creationMethod: {
      contentTemplate: {
        isAvailable: templates.isAvailable,
        isDisabled: isPosting,
        contentTemplates: templates.contentTemplates,
        chosenContentTemplateId: templates.chosenContentTemplateId,
        onChoose: templates.setChosenContentTemplateId,
      },
      aiGeneration: {
        isAvailable: aiPort !== undefined,
        isDisabled: isPosting || state.aiGenerationProgress !== null,
        isChosen: isAiChosenWith(aiDefault.isChosenByDefault),
        onChoose: setOwnAiChoice,
      },
      isBeingRead:
        templates.isBeingRead ||
        (aiPort !== undefined && ownAiChoice === null && aiDefault.isChosenByDefault === null),
      isFollowedByBand: products.length === 0,
    },
    aiGenerationProgress: products.length > 0 ? state.aiGenerationProgress : null,
  };
}

/** All showings of the screen in a window share the session and the memory. */
function usePostingKeeping(ports: ListingScreenPorts) {
  const { failureReportingPort } = useScreenHost();
  const [keeping] = useState(() => {
    const session = ports.photoPostingSession ?? new PhotoPostingSession();
    const memory: PhotoPostingMemory = photoPostingMemoryNeverFailingOf(
      session,
      ports.photoPostingMemory ?? heldPhotoPostingMemory(),
      photoPostingMemoryFailureReportingTo(failureReportingPort),
    );
    return { session, memory, store: photoUploadScreenStoreOf(session) };
  });
  return keeping;
}

function photoReaderInto(store: PhotoUploadScreenStore): PhotoMemoryReader {
  return new PhotoMemoryReader({
    whenRead: (photoIdentity, photoInMemory) =>
      store.setterOf('photoFileByIdentity')((files) =>
        new Map(files).set(photoIdentity, photoInMemory),
      ),
    whenUnreadable: (photoIdentity, photoName) => {
      store.setterOf('photoLineup')(
        lineupAfterPhotoMove(store, photoIdentity, (lineup) => removePhoto(lineup, photoIdentity)),
      );
      store.setterOf('unreadablePhotoNames')((names) => [...names, photoName]);
    },
  });
}

/** The typed SKUs follow the photos at once. */
function lineupAfterPhotoMove(
  store: PhotoUploadScreenStore,
  movedPhotoIdentity: string,
  move: (lineup: PhotoLineup) => PhotoLineup,
): PhotoLineup {
  const { photoLineup: lineupBefore } = store.readState();
  const lineup = move(lineupBefore);
  store.setterOf('skuTextByFirstPhoto')((skuTexts) =>
    skuTextsAfterPhotoMove(skuTexts, lineupBefore, lineup, movedPhotoIdentity),
  );
  return lineup;
}

/** Without a posting that goes on, leaving the screen clears it. */
function useShowing({
  session,
  store,
  reader,
}: {
  readonly session: PhotoPostingSession;
  readonly store: PhotoUploadScreenStore;
  readonly reader: PhotoMemoryReader;
}): void {
  useEffect(() => {
    const closeScreen = session.openScreen();
    return () => {
      closeScreen();
      reader.keepOnly(new Set());
      if (session.readRunningPostingIds().length === 0) {
        store.reset();
        return;
      }
      const { photoFileByIdentity } = store.readState();
      store.setterOf('photoLineup')((lineup) =>
        keepPhotos(lineup, (photoIdentity) => photoFileByIdentity.has(photoIdentity)),
      );
    };
  }, [session, store, reader]);
}

/**
 * Finishes what an earlier posting left undone, and tells it on one showing of the screen. With
 * `arePhotosKept`, photos that were lined up when the page went are lined up again first.
 */
function useResumption(
  ports: PostingResumptionPorts,
  store: PhotoUploadScreenStore,
  arePhotosKept: boolean,
): void {
  const [openedPorts] = useState(ports);
  useEffect(() => {
    const { photoPostingMemory: memory, photoPostingSession: session } = openedPorts;
    let isShown = true;
    let shownProducts: readonly UnfinishedProduct[] = [];
    const resume = async () => {
      try {
        if (arePhotosKept) await photoLineupKeepingOf(store).restore();
        const resumption = (await resumeInterruptedPhotoPostings(openedPorts)) ?? {
          interruptedProducts: await readInterruptedProducts(memory, session),
          aiGenerationAnswers: [],
        };
        if (!isShown) return;
        shownProducts = resumption.interruptedProducts;
        const linedUpPhotos = photoIdentitiesOf(store.readState().photoLineup);
        store.setterOf('interruptionNotices')(noticesAfterResumption(resumption, linedUpPhotos));
      } catch (failure) {
        console.error('[photoUploadScreen] 途中で終わった投稿の続きが投げた', failure);
      }
    };
    void resume();
    return () => {
      isShown = false;
      if (shownProducts.length > 0) forgetShownInterruption(memory, shownProducts);
    };
  }, [openedPorts, store, arePhotosKept]);
}

function useAiGenerationDefault(port: SellerSettingsServerPort | undefined) {
  /** Null until it is read. */
  const [isChosenByDefault, setIsChosenByDefault] = useState<boolean | null>(null);
  const read = useCallback(async () => {
    const answer = await port?.readSellerSettings(ScreenOperation.OPEN_PHOTO_UPLOAD_SCREEN);
    if (answer?.kind === ServerAnswerKind.DONE) setIsChosenByDefault(aiDefaultIn(answer.doneBody));
    return answer;
  }, [port]);
  useReadingUntilRead(read);
  return {
    isChosenByDefault,
    /** Waits for the settings where they haven't been read yet. */
    readToSend: async () => {
      if (isChosenByDefault !== null) return isChosenByDefault;
      const answer = await read();
      return answer?.kind === ServerAnswerKind.DONE ? aiDefaultIn(answer.doneBody) : null;
    },
  };
}

function aiDefaultIn({ sellerCommonSettings }: SellerSettings): boolean {
  return sellerCommonSettings.shouldGenerateWithAiOnPhotoUpload;
}

function useCreatedProducts({
  createdProductIds,
  createdPhotoCountByProductId,
  aiAwaitedProductIds,
  previouslyCreatedProductIds,
}: ReturnType<PhotoUploadScreenStore['readState']>): readonly CreatedProduct[] {
  return useMemo(
    () =>
      createdProductIds.map((productId) => ({
        productId,
        photoCount: createdPhotoCountByProductId.get(productId) ?? 0,
        isAiGenerationAwaited: aiAwaitedProductIds.has(productId),
        wasCreatedBefore: previouslyCreatedProductIds.has(productId),
      })),
    [
      createdProductIds,
      createdPhotoCountByProductId,
      aiAwaitedProductIds,
      previouslyCreatedProductIds,
    ],
  );
}

function selectPhotos(
  files: readonly File[],
  store: PhotoUploadScreenStore,
  reader: PhotoMemoryReader,
): void {
  const { photoLineup: lineupBefore, postingProgress } = store.readState();
  // The file dialog may have been open since before the posting.
  if (postingProgress) return;
  const { photoFiles, nonPhotoFileCount } = sortOutPhotoFiles(files);
  // Identified once: a file whose time isn't known gives another time whenever it is asked.
  const photos = photoFiles.map((photo) => ({ photoIdentity: photoIdentityOf(photo), photo }));
  const { photoLineup, problems } = linePhotosUp(
    lineupBefore,
    photos.map(({ photoIdentity }) => photoIdentity),
  );
  const nonPhotoNotice = noticeOfNonPhotoFiles(nonPhotoFileCount);
  store.setterOf('photoLineup')(photoLineup);
  store.setterOf('lineupNotices')([
    ...(nonPhotoNotice ? [nonPhotoNotice] : []),
    ...problems.map(noticeOfPhotoBatchProblem),
  ]);
  store.setterOf('unreadablePhotoNames')([]);

  const linedUpBefore = new Set(photoIdentitiesOf(lineupBefore));
  const linedUp = new Set(photoIdentitiesOf(photoLineup));
  const photoByIdentity = new Map(photos.map(({ photoIdentity, photo }) => [photoIdentity, photo]));
  reader.readOneByOne(
    [...photoByIdentity]
      .filter(([photoIdentity]) => linedUp.has(photoIdentity) && !linedUpBefore.has(photoIdentity))
      .map(([photoIdentity, photo]) => ({ photoIdentity, photo })),
  );
}

function tellFinishedAway({ kind, text }: FinishedAwayNotice): void {
  const untilClosed = { duration: Number.POSITIVE_INFINITY };
  switch (kind) {
    case FinishedAwayNoticeKind.FAILURE:
      toast.error(text, untilClosed);
      break;
    case FinishedAwayNoticeKind.NOTICE:
      toast.info(text, untilClosed);
      break;
    case FinishedAwayNoticeKind.DONE:
      toast.success(text);
      break;
  }
}
