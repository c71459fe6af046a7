import { MonitorIcon, MonitorOffIcon } from 'lucide-react';
import { useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { PlatformOperatingDevice } from '#screens/catalogue/settings/sellerSettings.ts';
import {
  buttonFullWidthOnNarrowPlacementClass,
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { OnOffToggle } from '#screens/kit/basics/OnOffToggle.tsx';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import { noticeOfSettingsAnswer } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import { isMainPcTakeoverConfirmed } from '#screens/session/screenHost/mainPcTakeover.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { ThisDevice } from '#screens/session/screenHost/screenHostKind.ts';
import { shortDeviceIdOf } from '#screens/session/screenHost/thisDeviceName.ts';
import { SettingsSurface } from '../SettingsSurface.tsx';
import { MissingLogins } from './MissingLogins.tsx';
import {
  describePlatformOperatingDevice,
  OperatingDeviceStanding,
} from './platformOperatingDevice.ts';
import { describeSleepPreventionSetting } from './sleepPrevention.ts';
import { type SleepPreventionPort, useSleepPrevention } from './useSleepPrevention.ts';

type ThisDeviceSectionInputs = {
  readonly ports: Pick<ScreenHost, 'platformLoginPort'> & {
    readonly serverPort: Pick<SelvioSettingsScreenServer, 'switchPlatformOperatingDevice'>;
    readonly deviceSettingsPort: SleepPreventionPort | null;
    readonly clock: { readonly now: () => Date };
  };
  readonly thisDevice: ThisDevice;
  readonly platformOperatingDevice: PlatformOperatingDevice | null;
  /** As the logins of this PC stand. */
  readonly platformCards: readonly PlatformCard[];
  /** Reads the settings again. */
  readonly onChanged: () => unknown;
};

/** Which PC works on the marketplaces, and whether this one stays awake for it. */
export function ThisDeviceSection(inputs: ThisDeviceSectionInputs) {
  const { ports, thisDevice, platformOperatingDevice } = inputs;
  return (
    <>
      <SettingsSurface heading="メイン PC">
        <p className="text-sm leading-6 text-ink-soft">
          メイン PC は、出品・取り下げ・コメントをフリマへ送る 1 台の PC です。
        </p>
        <OperatingDeviceCard {...inputs} />
      </SettingsSurface>
      <SettingsSurface heading={`この PC（${shortDeviceIdOf(thisDevice.deviceId)}）`}>
        <SleepPrevention deviceSettingsPort={ports.deviceSettingsPort} />
        <p className="text-xs text-ink-faint">
          {platformOperatingDevice?.deviceId === thisDevice.deviceId
            ? 'スマホに「メイン PC が止まっています」と出るときは、ON にしてください。'
            : 'この PC はメイン PC ではありません。スリープしても、出品と取り下げは止まりません。'}
        </p>
      </SettingsSurface>
    </>
  );
}

function OperatingDeviceCard(inputs: ThisDeviceSectionInputs) {
  const { ports, thisDevice, platformOperatingDevice, platformCards } = inputs;
  const { isSwitching, notice, switchToThisDevice } = useOperatingDeviceSwitch(inputs);
  const view = describePlatformOperatingDevice({
    platformOperatingDevice,
    thisDeviceId: thisDevice.deviceId,
    now: ports.clock.now(),
  });
  const Icon = view.isStopped ? MonitorOffIcon : MonitorIcon;
  return (
    <div className="@container/placement flex flex-col gap-3">
      <div className="flex items-center gap-3">
        <Icon aria-hidden="true" className="size-6 shrink-0 text-mark" />
        <div className="min-w-0 flex-1">
          <p className="font-semibold">{view.deviceName}</p>
          {view.stateText && (
            <p className={cn('text-xs', view.isStopped ? 'text-warning' : 'text-ink-faint')}>
              {view.stateText}
            </p>
          )}
        </div>
        {view.standing === OperatingDeviceStanding.THIS_DEVICE && (
          <StatusBadge label="メイン PC" tone="success" />
        )}
      </div>
      {view.consequenceText && <p className="text-sm leading-6">{view.consequenceText}</p>}
      {view.nextActionText && (
        <p className="text-sm leading-6 font-semibold">{view.nextActionText}</p>
      )}
      {view.standing === OperatingDeviceStanding.THIS_DEVICE && (
        <MissingLogins platformCards={platformCards} platformLoginPort={ports.platformLoginPort} />
      )}
      {view.switchLabel && (
        <button
          type="button"
          disabled={isSwitching}
          onClick={() => switchToThisDevice(view.standing === OperatingDeviceStanding.OTHER_DEVICE)}
          className={cn(
            view.isSwitchPrimary ? buttonPrimaryClass : buttonSecondaryClass,
            buttonSizeClass.large,
            buttonFullWidthOnNarrowPlacementClass,
            'self-start',
          )}
        >
          {view.switchLabel}
        </button>
      )}
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}

function useOperatingDeviceSwitch({ ports, thisDevice, onChanged }: ThisDeviceSectionInputs) {
  const [isSwitching, setIsSwitching] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const rereadFrameBands = useFrameBandsReadingRequest();

  const switchToThisDevice = async (shouldTakeOver: boolean): Promise<void> => {
    if (shouldTakeOver && !(await isMainPcTakeoverConfirmed())) return;
    setIsSwitching(true);
    const answer = await ports.serverPort.switchPlatformOperatingDevice(
      thisDevice,
      shouldTakeOver,
      ScreenOperation.SWITCH_TO_THIS_DEVICE_IN_SETTINGS,
    );
    setIsSwitching(false);
    setNotice(answer.kind === ServerAnswerKind.DONE ? null : noticeOfSettingsAnswer(answer));
    // Also after a failure: perhaps only the answer got lost.
    onChanged();
    // The frame may still say that this PC has stopped working on the marketplaces.
    rereadFrameBands();
  };

  return { isSwitching, notice, switchToThisDevice };
}

function SleepPrevention({
  deviceSettingsPort,
}: {
  readonly deviceSettingsPort: SleepPreventionPort | null;
}) {
  const { reading, changeNotice, change } = useSleepPrevention(deviceSettingsPort);
  if (!reading) return <p className="text-xs text-ink-faint">この PC の設定を確認中…</p>;
  const { isOn, unavailableReason } = describeSleepPreventionSetting(reading);
  return (
    <>
      <OnOffToggle
        label="Selvio が動いている間、この PC をスリープさせない"
        description="画面は消えます。"
        isOn={isOn}
        onToggle={change}
        unavailableReason={unavailableReason ?? undefined}
      />
      {changeNotice && <ScreenNoticeLine notice={changeNotice} />}
    </>
  );
}
