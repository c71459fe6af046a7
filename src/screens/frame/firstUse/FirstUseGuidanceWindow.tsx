import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { noticeOfSettingsAnswer } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import { platformAccountMarksOf } from '../platformAccounts/platformAccountMarksPolicy.ts';
import { type FirstUseGuidanceOffer, firstUseGuidanceOfferOf } from './firstUseGuidanceOffer.ts';
import {
  canLeaveSelectionStep,
  FirstUseGuidanceStep,
  platformChoicesOf,
  platformCodesToAddOf,
  platformLoginLinesOf,
  stepAfter,
  stepBefore,
} from './firstUseGuidancePolicy.ts';
import type { FirstUseGuidancePorts, GuidanceSettings } from './firstUseGuidancePorts.ts';
import { PlatformLoginStep } from './PlatformLoginStep.tsx';
import { PlatformSelectionStep } from './PlatformSelectionStep.tsx';
import { useFirstUseLoginWaiting } from './useFirstUseLoginWaiting.ts';
import { WelcomeStep } from './WelcomeStep.tsx';

type FirstUseGuidanceWindowInputs = {
  readonly ports: FirstUseGuidancePorts;
  /** Also called when the guidance turns out not to be needed. */
  readonly onShownChange?: (isShown: boolean) => void;
  /** Has the open screen read again: the guidance may have changed what it shows. */
  readonly onClosed?: () => void;
};

/** Leads a seller without any marketplace through the first choices, until it was closed once on this PC. */
export function FirstUseGuidanceWindow({
  ports,
  onShownChange,
  onClosed,
}: FirstUseGuidanceWindowInputs) {
  const [offer, setOffer] = useState<FirstUseGuidanceOffer | null>(null);
  const [isClosed, setIsClosed] = useState(false);
  const latestOnShownChange = useLatestValue(onShownChange);
  useEffect(() => {
    let isNeeded = true;
    firstUseGuidanceOfferOf(ports).then((decided) => {
      if (!isNeeded) return;
      setOffer(decided);
      if (!decided) latestOnShownChange.current?.(false);
    });
    return () => {
      isNeeded = false;
    };
  }, [ports, latestOnShownChange]);

  const isShown = offer !== null && !isClosed;
  useEffect(() => {
    if (!isShown) return;
    latestOnShownChange.current?.(true);
    return () => latestOnShownChange.current?.(false);
  }, [isShown, latestOnShownChange]);

  const close = () => {
    ports.closing.markClosed();
    setIsClosed(true);
    onClosed?.();
  };
  return (
    offer && (
      <OperationWindow isOpen={isShown} onClose={close} title="初期設定">
        <GuidanceSteps {...offer} onClose={close} />
      </OperationWindow>
    )
  );
}

const STEP_LABELS: Readonly<Record<FirstUseGuidanceStep, string>> = {
  [FirstUseGuidanceStep.SELECT_PLATFORMS]: '① フリマを選ぶ',
  [FirstUseGuidanceStep.LOGIN_TO_PLATFORMS]: '② ログインする',
  [FirstUseGuidanceStep.WELCOME]: '③ 完了',
};

export function StepIndicator({ step }: { readonly step: FirstUseGuidanceStep }) {
  return (
    <fieldset aria-label="手順" className="mb-4 flex flex-wrap gap-x-4 gap-y-1 text-xs">
      {Object.values(FirstUseGuidanceStep).map((listed) => (
        <span
          key={listed}
          aria-current={listed === step ? 'step' : undefined}
          className={listed === step ? 'font-semibold' : 'text-ink-faint'}
        >
          {STEP_LABELS[listed]}
        </span>
      ))}
    </fieldset>
  );
}

function GuidanceSteps(offer: FirstUseGuidanceOffer & { readonly onClose: () => void }) {
  const { ports, declaredPlatforms, onClose } = offer;
  const { settings, notice, reread, addPlatforms } = useGuidanceSettings(offer);
  const [step, setStep] = useState(FirstUseGuidanceStep.SELECT_PLATFORMS);
  const [chosenPlatformCodes, setChosenPlatformCodes] = useState<readonly string[]>([]);
  const [isSending, setIsSending] = useState(false);
  const reportedLoginByPlatformCode = useReportedPlatformLogins(ports.loggedInAccountPort);
  const selectedPlatformCodes = settings.selectedPlatforms.map((platform) => platform.platformCode);
  const selection = [declaredPlatforms, selectedPlatformCodes, chosenPlatformCodes] as const;
  const goBack = () => setStep((current) => stepBefore(current) ?? current);
  const goOn = () => setStep((current) => stepAfter(current) ?? current);

  const addChosenAndGoOn = async () => {
    const platformCodes = platformCodesToAddOf(...selection);
    if (platformCodes.length === 0) return goOn();
    setIsSending(true);
    const isAdded = await addPlatforms(platformCodes);
    setIsSending(false);
    if (isAdded) goOn();
  };

  const drawStep = () => {
    switch (step) {
      case FirstUseGuidanceStep.SELECT_PLATFORMS:
        return (
          <PlatformSelectionStep
            platformChoices={platformChoicesOf(...selection)}
            canLeaveStep={canLeaveSelectionStep(...selection)}
            isSending={isSending}
            notice={notice}
            onToggle={(platformCode) =>
              setChosenPlatformCodes((codes) =>
                codes.includes(platformCode)
                  ? codes.filter((code) => code !== platformCode)
                  : [...codes, platformCode],
              )
            }
            onNext={addChosenAndGoOn}
            onLater={onClose}
          />
        );
      case FirstUseGuidanceStep.LOGIN_TO_PLATFORMS:
        return (
          <LoginStep
            ports={ports}
            settings={settings}
            notice={notice}
            onReread={reread}
            onBack={goBack}
            onNext={goOn}
          />
        );
      case FirstUseGuidanceStep.WELCOME:
        return (
          <WelcomeStep
            marks={platformAccountMarksOf({
              ...settings,
              sellerAttentions: [],
              isOperatingDeviceElsewhere: false,
              reportedLoginByPlatformCode,
            })}
            onFinish={onClose}
          />
        );
    }
  };

  return (
    <>
      <StepIndicator step={step} />
      {drawStep()}
    </>
  );
}

function useGuidanceSettings({ ports, settingsReading, openingSettings }: FirstUseGuidanceOffer) {
  const latest = useSyncExternalStore(settingsReading.listenForChange, settingsReading.latest);
  const [additionNotice, setAdditionNotice] = useState<CustomerNotice | null>(null);

  /** Gives whether the settings are read as they are now. */
  const reread = useCallback(async (): Promise<boolean> => {
    const firstSufficientNumber = nextReadingNumber();
    await settingsReading.reread();
    setAdditionNotice(null);
    return settingsReading.latest().readingNumber >= firstSufficientNumber;
  }, [settingsReading]);

  const addPlatforms = async (platformCodes: readonly string[]): Promise<boolean> => {
    const answer = await ports.serverPort.addSelectedPlatforms(
      platformCodes,
      ScreenOperation.CHOOSE_PLATFORMS_IN_FIRST_USE,
    );
    if (answer.kind === ServerAnswerKind.DONE) return reread();
    setAdditionNotice(noticeOfSettingsAnswer(answer));
    return false;
  };

  return {
    settings: latest.record ?? openingSettings,
    notice: additionNotice ?? latest.notice,
    reread,
    addPlatforms,
  };
}

type LoginStepInputs = {
  readonly ports: FirstUseGuidancePorts;
  readonly settings: GuidanceSettings;
  readonly notice: CustomerNotice | null;
  readonly onReread: () => Promise<boolean>;
  readonly onBack: () => void;
  readonly onNext: () => void;
};

/** Waits for logins only as long as the step is shown. */
function LoginStep({ ports, settings, ...inputs }: LoginStepInputs) {
  const loginLines = platformLoginLinesOf(
    settings.selectedPlatforms,
    settings.platformAccounts,
    ports.platformLoginPort !== undefined,
  );
  const { loginWindowProgressOf, markLoginOpened } = useFirstUseLoginWaiting(
    ports.loggedInAccountPort,
    loginLines,
    inputs.onReread,
  );
  return (
    <PlatformLoginStep
      {...inputs}
      ports={ports}
      loginLines={loginLines}
      loginWindowProgressOf={loginWindowProgressOf}
      onLoginOpened={markLoginOpened}
    />
  );
}
