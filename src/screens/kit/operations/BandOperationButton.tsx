import {
  type BandOperationMark,
  BandOperationTone,
} from '#screens/catalogue/bands/operationBandPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { BandOperationIcon } from './BandOperationIcon.tsx';
import { OperationButton } from './OperationButton.tsx';

export type BandOperationButtonInputs = {
  readonly operationName: string;
  readonly label: string;
  readonly onPress: () => void;
  readonly unavailableReason?: string;
  readonly tone?: BandOperationTone;
  readonly mark?: BandOperationMark;
  readonly className: string;
  /** Without it no mark is drawn. */
  readonly markClassName?: string;
};

/** An operation of a band, on the band itself or in the menu of the others. */
export function BandOperationButton({
  operationName,
  label,
  onPress,
  unavailableReason,
  tone = BandOperationTone.PLAIN,
  mark,
  className,
  markClassName,
}: BandOperationButtonInputs) {
  return (
    <OperationButton
      data-band-operation={operationName}
      data-operation-tone={tone}
      unavailableReason={unavailableReason}
      onPress={onPress}
      className={cn(tone === BandOperationTone.DANGER && 'text-danger', className)}
    >
      {mark && markClassName && <BandOperationIcon mark={mark} className={markClassName} />}
      {label}
    </OperationButton>
  );
}
