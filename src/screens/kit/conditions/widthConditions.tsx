import { createContext, type ReactNode, useContext, useState, useSyncExternalStore } from 'react';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import { useMediaCondition } from './useMediaCondition.ts';

export const PHONE_WIDTH_MEDIA_QUERY = '(max-width: 767px)';
export const NARROW_FRAME_WIDTH_MEDIA_QUERY = '(max-width: 1023px)';

const ForcedPhoneWidth = createContext(false);

/** Whether the window is as narrow as a phone. */
export function useIsPhoneWidth(): boolean {
  const isForced = useContext(ForcedPhoneWidth);
  return useWidthCondition(PHONE_WIDTH_MEDIA_QUERY) || isForced;
}

/** Whether the main window's frame is narrow. Phone width always is. */
export function useIsNarrowFrameWidth(): boolean {
  const isForced = useContext(ForcedPhoneWidth);
  return useWidthCondition(NARROW_FRAME_WIDTH_MEDIA_QUERY) || isForced;
}

/** Draws its children as at phone width, however wide the window is. */
export function ForcedPhoneWidthProvider({ children }: { readonly children: ReactNode }) {
  return <ForcedPhoneWidth value={true}>{children}</ForcedPhoneWidth>;
}

export function useIsTouchScreen(): boolean {
  return useMediaCondition('(pointer: coarse)');
}

/**
 * At another width a field may go, and would save what is half typed: the seller also makes the window narrow to
 * look something up beside it. So a new width counts once the field is left.
 */
function useWidthCondition(condition: string): boolean {
  const savingAccounts = useSavingAccounts();
  const isMet = useMediaCondition(condition);
  const [wasMet, setWasMet] = useState(isMet);
  const isHeld = useSyncExternalStore(
    listenForLeavingField,
    () => isMet !== wasMet && document.activeElement !== document.body && savingAccounts.isTyping(),
    () => false,
  );
  if (isMet === wasMet || isHeld) return wasMet;
  setWasMet(isMet);
  return isMet;
}

function listenForLeavingField(onLeft: () => void) {
  document.addEventListener('focusout', onLeft);
  return () => document.removeEventListener('focusout', onLeft);
}
