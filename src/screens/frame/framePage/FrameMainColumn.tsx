import { useState } from 'react';
import { noticeOfListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { BULK_HISTORY_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { FrameAnnouncementBanner } from '../announcements/FrameAnnouncementBanner.tsx';
import { FrameBands } from '../bands/FrameBands.tsx';
import { FirstUseGuidanceWindow } from '../firstUse/FirstUseGuidanceWindow.tsx';
import type { ScreenFramePorts } from '../framePorts/screenFramePorts.ts';
import { FrameNoticeStackProvider, FrameStackedNoticeLine } from '../notices/frameNoticeStack.tsx';
import { PlatformChangeBand } from '../notices/PlatformChangeBand.tsx';
import {
  ServerMaintenanceNotice,
  useFrameMaintenanceShowing,
} from '../notices/ServerMaintenanceNotice.tsx';
import { UnaddedAccountNoticeWindow } from '../platformAccounts/UnaddedAccountNoticeWindow.tsx';
import { FramedScreenArea, type FramedScreenAreaInputs } from './FramedScreenArea.tsx';
import { useServerContractDisconnection } from './useServerContractDisconnection.ts';

type FrameMainColumnInputs = FramedScreenAreaInputs & {
  readonly ports: ScreenFramePorts;
  readonly isWorkLineHidden: boolean;
};

/** The opened screen, below all that the frame has to tell. */
export function FrameMainColumn(inputs: FrameMainColumnInputs) {
  const disconnection = useServerContractDisconnection();
  return (
    <div className="flex min-h-0 min-w-0 flex-1 flex-col">
      {disconnection ? (
        <div className="p-4">
          <ScreenNoticeLine notice={noticeOfListingScreenDisconnection(disconnection)} />
        </div>
      ) : (
        <FrameNoticeStackProvider>
          <NoticesAndScreen {...inputs} />
        </FrameNoticeStackProvider>
      )}
    </div>
  );
}

function NoticesAndScreen({ ports, isWorkLineHidden, ...screenInputs }: FrameMainColumnInputs) {
  const [isGuidanceShown, setIsGuidanceShown] = useState(ports.firstUseGuidance !== null);
  const [isGuidanceClosed, setIsGuidanceClosed] = useState(false);
  const maintenance = useFrameMaintenanceShowing();
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const screenArea = <FramedScreenArea key={maintenance.screenGeneration} {...screenInputs} />;
  return (
    <>
      {ports.firstUseGuidance && (
        <FirstUseGuidanceWindow
          ports={ports.firstUseGuidance}
          onShownChange={setIsGuidanceShown}
          onClosed={() => setIsGuidanceClosed(true)}
        />
      )}
      {ports.unaddedAccountNotice && (
        <UnaddedAccountNoticeWindow
          ports={ports.unaddedAccountNotice}
          declaredPlatforms={declaredPlatforms}
          isHeldBack={isGuidanceShown || maintenance.isNoticeShown}
        />
      )}
      <FrameStackedNoticeLine />
      {ports.announcementBanner && <FrameAnnouncementBanner ports={ports.announcementBanner} />}
      {ports.platformChangeBand && !maintenance.isNoticeShown && (
        <PlatformChangeBand ports={ports.platformChangeBand} />
      )}
      {maintenance.isNoticeShown && <ServerMaintenanceNotice onReread={maintenance.rereadScreen} />}
      <div
        key={String(isGuidanceClosed)}
        // Hidden, but not taken away: what the seller has typed is there again afterwards.
        hidden={maintenance.isNoticeShown}
        className="flex min-h-0 flex-1 flex-col"
      >
        {ports.frameBands ? (
          <FrameBands
            ports={ports.frameBands}
            historyPath={BULK_HISTORY_SCREEN_PATH_IN_FRAME}
            isWorkLineHidden={isWorkLineHidden}
          >
            {screenArea}
          </FrameBands>
        ) : (
          screenArea
        )}
      </div>
    </>
  );
}
