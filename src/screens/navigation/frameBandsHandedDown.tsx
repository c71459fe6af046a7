import { createContext, type ReactNode, useContext } from 'react';

const LoginPlace = createContext(false);

/** Tells the screens whether the seller can log in to marketplaces in this window. */
export function PlatformLoginPlaceProvider({
  canLogInToPlatformsHere,
  children,
}: {
  readonly canLogInToPlatformsHere: boolean;
  readonly children: ReactNode;
}) {
  return <LoginPlace value={canLogInToPlatformsHere}>{children}</LoginPlace>;
}

export function useCanLogInToPlatformsHere(): boolean {
  return useContext(LoginPlace);
}

const ReadingRequest = createContext<() => void>(() => {});

/** Its value makes the frame's bands read again. */
export const FrameBandsReadingRequestProvider = ReadingRequest.Provider;

/** For whoever starts work that the bands show. Outside the frame it does nothing. */
export function useFrameBandsReadingRequest(): () => void {
  return useContext(ReadingRequest);
}
