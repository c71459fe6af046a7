import { createContext, useContext } from 'react';

/** Reads the counts on the frame's lines and tabs again. Outside the frame there are none. */
export const FrameCountRereadContext = createContext<() => void>(() => {});

/** For a screen that has just settled something that the frame counts. */
export function useFrameCountReread(): () => void {
  return useContext(FrameCountRereadContext);
}
