import { createContext, type ReactNode, useContext } from 'react';
import { useMediaCondition } from './useMediaCondition.ts';

export const PHONE_WIDTH_MEDIA_QUERY = '(max-width: 767px)';
export const NARROW_FRAME_WIDTH_MEDIA_QUERY = '(max-width: 1023px)';

const ForcedPhoneWidth = createContext(false);

/** Whether the window is as narrow as a phone. */
export function useIsPhoneWidth(): boolean {
  const isForced = useContext(ForcedPhoneWidth);
  return useMediaCondition(PHONE_WIDTH_MEDIA_QUERY) || isForced;
}

/** Whether the main window's frame is narrow. Phone width always is. */
export function useIsNarrowFrameWidth(): boolean {
  const isForced = useContext(ForcedPhoneWidth);
  return useMediaCondition(NARROW_FRAME_WIDTH_MEDIA_QUERY) || isForced;
}

/** Draws its children as at phone width, however wide the window is. */
export function ForcedPhoneWidthProvider({ children }: { readonly children: ReactNode }) {
  return <ForcedPhoneWidth value={true}>{children}</ForcedPhoneWidth>;
}

export function useIsTouchScreen(): boolean {
  return useMediaCondition('(pointer: coarse)');
}
