import { useEffect, useLayoutEffect, useRef } from 'react';
import { useLocation } from 'react-router';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import type { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { closeDrawer, uppermostDrawer } from '#screens/kit/overlays/uppermostDrawer.ts';
import { leavingScreenConfirmationOf } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useUnsavedWorkKinds } from '#screens/navigation/leaving/unsavedWork.tsx';
import { readBrowserHistoryIndex } from '#screens/navigation/screenBack.tsx';
import { photoPostingSessionOf } from '#screens/product/photoPosting/photoPostingSessions.ts';
import { photoUploadScreenStoreOf } from '#screens/product/photoUpload/photoUploadScreenStore.ts';
import { backgroundWorkStore } from '#screens/session/busyWorkStores.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { useStepHolding } from './BrowserSteps.tsx';

/** The seller has confirmed the next step in the page's history, so it isn't asked about again. */
let isLeavingConfirmed = false;
let isAsking = false;

const INDEX_BELOW_FIRST_PAGE = -1;
let isStepLaidBelowFirstPage = false;

export async function askBeforeLeaving(confirmation: Confirmation): Promise<boolean> {
  isAsking = true;
  isLeavingConfirmed = await askConfirmation(confirmation);
  isAsking = false;
  return isLeavingConfirmed;
}

/**
 * For the browser's own buttons, which leave a screen without any link of Selvio that could ask first. They
 * close what is open over the screen, and take no unsaved work with them.
 */
export function BrowserLeaving({
  savingAccounts,
}: {
  readonly savingAccounts: Pick<SavingAccounts, 'flush' | 'hasLoginEnded' | 'isSaving'>;
}) {
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  const host = useScreenHost();
  const location = useLocation();
  const shownIndex = useRef<number | null>(null);
  const isBeingTakenBack = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with every step
  useLayoutEffect(() => {
    shownIndex.current = readBrowserHistoryIndex();
    isLeavingConfirmed = false;
  }, [location]);

  useStepHolding((event) => {
    if (isBeingTakenBack.current) {
      isBeingTakenBack.current = false;
      event.stopImmediatePropagation();
      return;
    }
    const index = readBrowserHistoryIndex() ?? 0;
    const steps = index - (shownIndex.current ?? 0);
    if (steps === 0) return;
    const drawer = isLeavingConfirmed ? null : uppermostDrawer();
    const confirmation = isLeavingConfirmed
      ? null
      : leavingScreenConfirmationOf(readUnsavedWorkKinds());
    if (!drawer && !confirmation) {
      if (index !== INDEX_BELOW_FIRST_PAGE) return;
      event.stopImmediatePropagation();
      isLeavingConfirmed = false;
      // This step leads out of Selvio. Where nothing lies before it, the next one closes the tab.
      history.back();
      return;
    }
    event.stopImmediatePropagation();
    isBeingTakenBack.current = true;
    history.go(-steps);
    // Whoever presses again meanwhile has the question in front of them.
    if (isAsking) return;
    // On a phone, going back closes what lies on top.
    if (drawer) closeDrawer(drawer);
    else if (confirmation) {
      void askBeforeLeaving(confirmation).then((isWanted) => isWanted && history.go(steps));
    }
  });

  useEffect(() => {
    // The browser's back button skips steps that a page has laid without a press.
    const prepare = () => {
      if (layStepBelowFirstPage()) shownIndex.current = 0;
    };
    addEventListener('click', prepare, { capture: true });
    return () => removeEventListener('click', prepare, { capture: true });
  }, []);

  useEffect(() => {
    const holdPage = (event: BeforeUnloadEvent) => {
      if (savingAccounts.hasLoginEnded()) return;
      // What was typed last is sent while the browser asks.
      void savingAccounts.flush();
      // Photos stay lined up until they are posted, also while another screen is shown.
      const { photoLineup } = photoUploadScreenStoreOf(photoPostingSessionOf(host)).readState();
      const isWorkLost =
        readUnsavedWorkKinds().length > 0 ||
        savingAccounts.isSaving() ||
        backgroundWorkStore.getSnapshot().busy ||
        photoLineup.length > 0;
      if (isWorkLost) event.preventDefault();
    };
    addEventListener('beforeunload', holdPage);
    return () => removeEventListener('beforeunload', holdPage);
  }, [host, savingAccounts, readUnsavedWorkKinds]);
  return null;
}

/** Without a step below it, going back from the first page would leave all that is open there. */
function layStepBelowFirstPage(): boolean {
  const { state } = history;
  const index = readBrowserHistoryIndex();
  if (index === 0 && !isStepLaidBelowFirstPage) {
    history.replaceState({ ...state, idx: INDEX_BELOW_FIRST_PAGE }, '');
  } else if (index !== INDEX_BELOW_FIRST_PAGE) return false;
  isStepLaidBelowFirstPage = true;
  history.pushState({ ...state, idx: 0 }, '');
  return true;
}
