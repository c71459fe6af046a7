import { useCallback, useState } from 'react';
import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import { useReadingUntilRead } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import { isMainPcTakeoverConfirmed } from '#screens/session/screenHost/mainPcTakeover.ts';
import type { ThisDevice } from '#screens/session/screenHost/screenHostKind.ts';
import {
  type DecidedOperatingDeviceView,
  decideOperatingDeviceView,
  OperatingDeviceView,
} from './operatingDeviceView.ts';

/** Tells when another PC works on the marketplaces, and lets this one take over. */
export function OperatingDeviceBanner({
  serverPort,
  thisDevice,
}: {
  readonly serverPort: Pick<ListingScreenServerPort, 'switchPlatformOperatingDevice'>;
  readonly thisDevice: ThisDevice;
}) {
  const [decided, setDecided] = useState<DecidedOperatingDeviceView | null>(null);
  const [isAsking, setIsAsking] = useState(false);
  const rereadFrameBands = useFrameBandsReadingRequest();

  const ask = useCallback(
    async (shouldTakeOver: boolean) => {
      if (shouldTakeOver && !(await isMainPcTakeoverConfirmed())) return undefined;
      setIsAsking(true);
      const answer = await serverPort.switchPlatformOperatingDevice(
        thisDevice,
        shouldTakeOver,
        shouldTakeOver
          ? ScreenOperation.SWITCH_TO_THIS_DEVICE
          : ScreenOperation.CONFIRM_THIS_DEVICE_ON_LISTING_SCREEN,
      );
      setDecided(decideOperatingDeviceView(answer));
      setIsAsking(false);
      return answer;
    },
    [serverPort, thisDevice],
  );
  useReadingUntilRead(useCallback(() => ask(false), [ask]));

  if (!decided || decided.view === OperatingDeviceView.THIS_DEVICE_OPERATING) return null;
  const canTakeOver = decided.view === OperatingDeviceView.OTHER_DEVICE_OPERATING;
  return (
    <NoticeBand
      tone={NoticeBandTone.ATTENTION}
      text={decided.notice.text}
      errorNumber={decided.notice.errorNumber}
      pressing={{
        kind: NoticeBandPressingKind.FOLLOW_UPS,
        followUps: [
          {
            kind: NoticeFollowUpKind.OPERATION,
            label: canTakeOver ? 'この PC をメイン PC にする' : 'もう一度試す',
            isInProgress: isAsking,
            // The frame may still say that this PC has stopped working on the marketplaces.
            onPress: () => void ask(canTakeOver).then(() => rereadFrameBands()),
          },
        ],
      }}
    />
  );
}
