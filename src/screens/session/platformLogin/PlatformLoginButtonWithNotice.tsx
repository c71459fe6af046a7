import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { platformLoginButtonOf } from './platformLogin.ts';
import { useLoginWindowOpening } from './useLoginWindowOpening.ts';

type PlatformLoginButtonInputs = {
  readonly loginPort: PlatformLoginPort;
  readonly platformCode: string;
  readonly onLoginOpened?: () => void;
};

export function PlatformLoginButtonWithNotice({
  loginPort,
  platformCode,
  onLoginOpened,
}: PlatformLoginButtonInputs) {
  const { isOpening, notice, openLogin } = useLoginWindowOpening(loginPort, platformCode);
  const { label, isDisabled } = platformLoginButtonOf(isOpening);
  return (
    <div className="flex flex-col items-start gap-1">
      <button
        type="button"
        disabled={isDisabled}
        onClick={async () => {
          if (await openLogin()) onLoginOpened?.();
        }}
        className={cn(buttonSecondaryClass, buttonSizeClass.small)}
      >
        {label}
      </button>
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
