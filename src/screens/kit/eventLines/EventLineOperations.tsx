import { EventOperationWeight } from '#screens/catalogue/lists/eventLinePolicy.ts';
import {
  buttonLinkClass,
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSecondaryDangerClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';

export type EventLineOperationsInputs = {
  readonly primaryOperation: {
    readonly label: string;
    readonly weight: EventOperationWeight;
    readonly onPress: () => void;
    readonly isSending?: boolean;
    /** Why the operation can't be carried out now. */
    readonly unavailableReason?: string | null;
  };
  readonly quietOperation: {
    readonly label: string;
    readonly isDanger?: boolean;
    readonly onPress: () => void;
  } | null;
};

export function EventLineOperations({
  primaryOperation: { label, weight, onPress, isSending, unavailableReason },
  quietOperation,
}: EventLineOperationsInputs) {
  return (
    <div
      data-event-operations=""
      className="col-start-2 mt-2 flex flex-wrap items-center gap-2 @min-[40rem]/screen:col-start-3 @min-[40rem]/screen:row-start-1 @min-[40rem]/screen:mt-0 @min-[40rem]/screen:flex-nowrap"
    >
      <OperationButton
        data-event-operation={weight}
        onPress={onPress}
        isSending={isSending}
        unavailableReason={unavailableReason ?? undefined}
        className={cn(LOOK_OF_WEIGHT[weight], buttonSizeClass.medium, 'pointer-coarse:px-4')}
      >
        {label}
      </OperationButton>
      {quietOperation && (
        <button
          type="button"
          onClick={quietOperation.onPress}
          className={
            quietOperation.isDanger
              ? cn(buttonSecondaryDangerClass, buttonSizeClass.medium)
              : cn(buttonLinkClass, 'min-h-8')
          }
        >
          {quietOperation.label}
        </button>
      )}
    </div>
  );
}

const LOOK_OF_WEIGHT: Readonly<Record<EventOperationWeight, string>> = {
  [EventOperationWeight.SETTLING]: buttonPrimaryClass,
  [EventOperationWeight.MOVING]: buttonSecondaryClass,
};
