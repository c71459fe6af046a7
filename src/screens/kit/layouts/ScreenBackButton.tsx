import { ArrowLeftIcon, ChevronLeftIcon } from 'lucide-react';
import { buttonQuietClass, topBarOperationClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useScreenBack } from '#screens/navigation/screenBack.tsx';
import { ScreenBackButtonLook } from '#screens/navigation/screenBackPolicy.ts';

type ScreenBackButtonInputs = {
  /** Where it leads when the window's history has no earlier screen. */
  readonly parentScreenPath: string;
  readonly look: ScreenBackButtonLook;
};

export function ScreenBackButton({ parentScreenPath, look }: ScreenBackButtonInputs) {
  const goBack = useScreenBack(parentScreenPath);
  const isInTopBand = look === ScreenBackButtonLook.TOP_BAND;
  const Icon = isInTopBand ? ChevronLeftIcon : ArrowLeftIcon;
  return (
    <button
      type="button"
      className={cn(
        isInTopBand ? topBarOperationClass : buttonQuietClass,
        'min-h-11 min-w-11 shrink-0 whitespace-nowrap',
      )}
      onClick={goBack}
    >
      <Icon className="size-4 shrink-0" aria-hidden="true" />
      戻る
    </button>
  );
}
