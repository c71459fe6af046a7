import { ScissorsIcon } from 'lucide-react';
import { DecidingBandPinning } from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { BandOperationTone } from '#screens/catalogue/bands/operationBandPolicy.ts';
import {
  type DecidingOperation,
  DecidingOperationBand,
} from '#screens/kit/bands/DecidingOperationBand.tsx';
import {
  buttonSecondaryClass,
  buttonSecondaryDangerClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ActionButton } from '#screens/kit/operations/ActionButton.tsx';
import {
  type PhotoUploadBand as Band,
  PhotoUploadBandShape,
  type PhotoUploadOperation,
  PhotoUploadOperationKind,
  type SelectedPhotoBand,
} from './photoUploadBand.ts';

type PressOperation = (operationKind: PhotoUploadOperationKind) => void;

export function PhotoUploadBand({
  band,
  onPress,
}: {
  readonly band: Band;
  readonly onPress: PressOperation;
}) {
  if (band.shape === PhotoUploadBandShape.SELECTED_PHOTO) {
    return <OperationsOfSelectedPhoto band={band} onPress={onPress} />;
  }
  const { statusText, statusSupplement, statusTone, primary, secondaries } = band;
  const decidingOperationOf = (operation: PhotoUploadOperation): DecidingOperation => ({
    label: operation.label,
    isSending: operation.isSending,
    onPress: () => onPress(operation.operationKind),
    ...(operation.unavailableReason && { unavailableReason: operation.unavailableReason }),
    ...(operation.icon && { icon: operation.icon }),
  });
  return (
    <DecidingOperationBand
      status={
        statusText === null
          ? null
          : {
              text: statusText,
              ...(statusSupplement && { supplement: statusSupplement }),
              ...(statusTone && { tone: statusTone }),
            }
      }
      primaryOperation={decidingOperationOf(primary)}
      secondaryOperations={secondaries.map(decidingOperationOf)}
      arrangement={band.arrangement}
      pinning={DecidingBandPinning.NONE}
      progress={band.progress}
    />
  );
}

function OperationsOfSelectedPhoto({
  band: { operations },
  onPress,
}: {
  readonly band: SelectedPhotoBand;
  readonly onPress: PressOperation;
}) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would put its legend on its frame
    <div
      role="group"
      aria-label="選んだ写真の操作"
      className="grid grid-cols-[1.7fr_1fr_0.8fr] gap-2 border-t border-line bg-white px-4 py-2.5"
    >
      {operations.map(({ operationKind, label, tone, unavailableReason }) => (
        <ActionButton
          key={operationKind}
          {...(unavailableReason && { blockedReason: unavailableReason })}
          onClick={() => onPress(operationKind)}
          className={cn(
            tone === BandOperationTone.DANGER ? buttonSecondaryDangerClass : buttonSecondaryClass,
            buttonSizeClass.large,
            'min-w-0 px-1 pointer-coarse:min-h-12',
          )}
        >
          {operationKind === PhotoUploadOperationKind.SPLIT_HERE && (
            <ScissorsIcon aria-hidden="true" />
          )}
          {label}
        </ActionButton>
      ))}
    </div>
  );
}
