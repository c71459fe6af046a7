import { type ReactNode, useCallback } from 'react';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import {
  type BulkOperationInFrame,
  EndedBulkOperationProvider,
  FrameBandsReadingRequestProvider,
  PlatformLoginPlaceProvider,
  ServerOutageProvider,
} from '#screens/navigation/frameBandsHandedDown.tsx';
import {
  useMercariProfileRecreationNotice,
  usePersistentJobFailureNotice,
} from '../notices/jobNotices.ts';
import { FrameBandsLine } from './FrameBandsLine.tsx';
import { FrameWorkLine } from './FrameWorkLine.tsx';
import { canLogInToPlatformsHereOf } from './frameBandsPolicy.ts';
import { useFinishedBulkOperations } from './useFinishedBulkOperations.ts';
import { type FrameBandsPorts, useFrameBands } from './useFrameBands.ts';

type FrameBandsInputs = {
  readonly ports: FrameBandsPorts;
  readonly historyPath?: string;
  /** While a keyboard covers half of the window. */
  readonly isWorkLineHidden?: boolean;
  /** The screen. */
  readonly children: ReactNode;
};

/** Shows around the screen which work has stopped, and how the bulk operations are going. */
export function FrameBands({
  ports,
  historyPath,
  isWorkLineHidden = false,
  children,
}: FrameBandsInputs) {
  const isNarrowFrameWidth = useIsNarrowFrameWidth();
  const { bandsReading, view, readBands, ...requests } = useFrameBands(ports);
  const { watchStarted, ...finishing } = useFinishedBulkOperations(ports, bandsReading);
  const readBandsOnRequest = useCallback(
    async (started?: BulkOperationInFrame) => {
      await readBands();
      if (!started) return;
      // Watched only now: a reading that was under way may not know the operation yet.
      watchStarted(started);
      await readBands();
    },
    [readBands, watchStarted],
  );
  const persistentJobFailureNotice = usePersistentJobFailureNotice(ports.persistentJobFailures);
  const profileRecreation = useMercariProfileRecreationNotice(ports.mercariProfileRecreations);
  const workLine = view && !isWorkLineHidden && (
    <FrameWorkLine
      isBelowScreen={isNarrowFrameWidth}
      bands={view.bulkOperationBands}
      historyPath={historyPath}
      {...finishing}
      {...requests}
    />
  );
  return (
    <FrameBandsReadingRequestProvider value={readBandsOnRequest}>
      <PlatformLoginPlaceProvider canLogInToPlatformsHere={canLogInToPlatformsHereOf(bandsReading)}>
        {view && (
          <FrameBandsLine
            view={view}
            persistentJobFailureNotice={persistentJobFailureNotice}
            profileRecreation={profileRecreation}
            makeThisMainPc={ports.makeThisMainPc}
            onMainPcChanged={readBands}
          />
        )}
        {!isNarrowFrameWidth && workLine}
        <EndedBulkOperationProvider value={finishing.finished[0]?.bulkOperationId ?? null}>
          <ServerOutageProvider value={Boolean(view?.serverNotReachedBand)}>
            {children}
          </ServerOutageProvider>
        </EndedBulkOperationProvider>
        {isNarrowFrameWidth && workLine}
      </PlatformLoginPlaceProvider>
    </FrameBandsReadingRequestProvider>
  );
}
