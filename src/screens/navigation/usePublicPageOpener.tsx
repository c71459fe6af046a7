import { createContext, useContext } from 'react';
import type { PublicPageOpener } from './publicPageOpening.ts';

const HandedDownOpener = createContext<PublicPageOpener>({ openPublicPage: () => {} });

export const PublicPageOpenerProvider = HandedDownOpener.Provider;

export function usePublicPageOpener(): PublicPageOpener {
  return useContext(HandedDownOpener);
}
