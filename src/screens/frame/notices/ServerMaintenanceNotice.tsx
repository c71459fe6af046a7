import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useLocation } from 'react-router';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import { useConfirmedLeaving } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { useUnsavedWorkKinds } from '#screens/navigation/leaving/unsavedWork.tsx';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  isServerMaintenanceNoticeShownAt,
  SERVER_MAINTENANCE_NOTICE,
} from './maintenanceAndJobNotices.ts';

/** Stands in the place of the screen, whose requests all fail. */
export function ServerMaintenanceNotice({ onReread }: { readonly onReread: () => void }) {
  return (
    <div className="p-4">
      <ScreenNoticeLine
        notice={SERVER_MAINTENANCE_NOTICE}
        tone="warning"
        textSize="reading"
        followUps={[{ kind: NoticeFollowUpKind.OPERATION, label: '再読み込み', onPress: onReread }]}
      />
    </div>
  );
}

type FrameMaintenanceShowing = {
  readonly isNoticeShown: boolean;
  /**
   * The identity of the screen: with a new one it begins and reads anew. The bands around it go on, for
   * they know what has failed and what was under way before.
   */
  readonly screenGeneration: number;
  readonly rereadScreen: () => void;
};

export function useFrameMaintenanceShowing(): FrameMaintenanceShowing {
  const { serverMaintenance } = useScreenHost();
  const { pathname } = useLocation();
  const isUnderMaintenance = useSyncExternalStore(
    serverMaintenance?.listenForChange ?? listenToNothing,
    () => serverMaintenance?.isUnderMaintenance() ?? false,
  );
  const [screenGeneration, setScreenGeneration] = useState(0);
  const savingAccounts = useSavingAccounts();
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  const latestPathname = useLatestValue(pathname);
  const isRereadBySeller = useRef(false);
  useEffect(
    () =>
      serverMaintenance?.listenForChange(() => {
        if (serverMaintenance.isUnderMaintenance()) return;
        const wasHidden = isServerMaintenanceNoticeShownAt(true, latestPathname.current);
        // A screen with unsaved work is shown again as it was, unless the seller gave the work up.
        const isKeptForWork =
          savingAccounts.isTyping() ||
          (readUnsavedWorkKinds().length > 0 && !isRereadBySeller.current);
        if (wasHidden && !isKeptForWork) setScreenGeneration((generation) => generation + 1);
      }),
    [serverMaintenance, latestPathname, savingAccounts, readUnsavedWorkKinds],
  );
  const confirmLeaving = useConfirmedLeaving();
  const rereadScreen = () =>
    confirmLeaving(() => {
      isRereadBySeller.current = true;
      serverMaintenance?.endMaintenanceToReread();
      isRereadBySeller.current = false;
    });
  return {
    isNoticeShown: isServerMaintenanceNoticeShownAt(isUnderMaintenance, pathname),
    screenGeneration,
    rereadScreen,
  };
}

const listenToNothing = () => () => {};
