import type { MouseEvent } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { ScreenHistoryStacking } from '#screens/catalogue/lists/listBesidePagePolicy.ts';
import {
  leavingConfirmationForLinkOf,
  leavingScreenConfirmationOf,
} from './leavingConfirmation.ts';
import { type AskBeforeLeaving, useAskBeforeLeaving, useUnsavedWorkKinds } from './unsavedWork.tsx';

export type LinkFollowingOptions = {
  /** Asked at the moment the link is followed. */
  readonly historyStackingAtFollowing?: () => ScreenHistoryStacking;
  /** Where going back from the destination leads. */
  readonly returnPath?: string;
};

/** The click handler of a link that asks first while there is unsaved work. */
export function useConfirmedLinkFollowing(
  destinationPath: string,
  givenAsk?: AskBeforeLeaving,
  { historyStackingAtFollowing, returnPath }: LinkFollowingOptions = {},
): (event: MouseEvent) => void {
  const { pathname, state } = useLocation();
  const navigate = useNavigate();
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  const ask = useAskBeforeLeaving(givenAsk);

  return (event) => {
    const confirmation = leavingConfirmationForLinkOf({
      openedPath: pathname,
      destinationPath,
      unsavedWorkKinds: readUnsavedWorkKinds(),
    });
    const stacking = historyStackingAtFollowing?.() ?? ScreenHistoryStacking.STACKED;
    const isOrdinary =
      !confirmation && stacking === ScreenHistoryStacking.STACKED && returnPath === undefined;
    if (isOrdinary) return;

    event.preventDefault();
    const follow = async () => {
      if (returnPath !== undefined) await navigate(returnPath, { replace: true, state });
      await navigate(destinationPath, { replace: stacking === ScreenHistoryStacking.REPLACED });
    };
    if (!confirmation) void follow();
    else void ask(confirmation).then((isConfirmed) => (isConfirmed ? follow() : undefined));
  };
}

/** For every way of leaving that is not a link. */
export function useConfirmedLeaving(
  givenAsk?: AskBeforeLeaving,
): (leave: () => void, onStay?: () => void) => void {
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  const ask = useAskBeforeLeaving(givenAsk);
  return (leave, onStay) => {
    const confirmation = leavingScreenConfirmationOf(readUnsavedWorkKinds());
    if (!confirmation) leave();
    else void ask(confirmation).then((isConfirmed) => (isConfirmed ? leave() : onStay?.()));
  };
}

/** Gives whether the screen may be left, after asking where work would be lost. */
export function useLeavingConfirmation(givenAsk?: AskBeforeLeaving): () => Promise<boolean> {
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  const ask = useAskBeforeLeaving(givenAsk);
  return async () => {
    const confirmation = leavingScreenConfirmationOf(readUnsavedWorkKinds());
    return !confirmation || (await ask(confirmation));
  };
}

/** For what opens a screen without a link, as the application's menu does. */
export function useConfirmedScreenOpening(
  givenAsk?: AskBeforeLeaving,
): (screenPath: string, routeState?: unknown) => Promise<void> {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  const ask = useAskBeforeLeaving(givenAsk);
  return async (screenPath, routeState) => {
    const confirmation = leavingConfirmationForLinkOf({
      openedPath: pathname,
      destinationPath: screenPath,
      unsavedWorkKinds: readUnsavedWorkKinds(),
    });
    if (!confirmation || (await ask(confirmation))) {
      await navigate(screenPath, { state: routeState });
    }
  };
}
