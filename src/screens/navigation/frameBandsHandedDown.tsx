import { createContext, type ReactNode, useContext, useEffect, useRef } from 'react';
import type { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';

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

/** An operation that was just started. If it has ended already, the bands would never see it. */
export type BulkOperationInFrame = {
  readonly bulkOperationId: string;
  /** Null for a kind that this version does not know. */
  readonly operationKind: BulkOperationKind | null;
  readonly itemCount: number;
};

type FrameBandsReadingRequest = (started?: BulkOperationInFrame) => void;

const ReadingRequest = createContext<FrameBandsReadingRequest>(() => {});

/** Its value makes the frame's bands read again. */
export const FrameBandsReadingRequestProvider = ReadingRequest.Provider;

/** For whoever starts work that the bands show. Outside the frame it does nothing. */
export function useFrameBandsReadingRequest(): FrameBandsReadingRequest {
  return useContext(ReadingRequest);
}

const ServerOutage = createContext(false);

/** Its value is whether the frame tells that the server is not reached. */
export const ServerOutageProvider = ServerOutage.Provider;

/** For whoever would tell of the outage again. */
export function useIsServerOutageTold(): boolean {
  return useContext(ServerOutage);
}

const LastEndedId = createContext<string | null>(null);

/** Its value is the id of the bulk operation that the bands saw end last. */
export const EndedBulkOperationProvider = LastEndedId.Provider;

/**
 * For whoever shows what bulk operations change: in a browser, and on a PC that isn't the main one, nothing
 * else tells of it. Takes a reread that stays the same between drawings.
 */
export function useRereadOnBulkOperationEnd(reread: () => void): void {
  const endedId = useContext(LastEndedId);
  const knownId = useRef(endedId);
  useEffect(() => {
    if (endedId === knownId.current) return;
    knownId.current = endedId;
    if (endedId !== null) reread();
  }, [endedId, reread]);
}
