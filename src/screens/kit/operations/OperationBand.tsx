import { ChevronDownIcon } from 'lucide-react';
import { type RefObject, useEffect, useId, useRef, useState } from 'react';

import {
  BandOperationMark,
  BandOperationTone,
  isOtherOperationsButtonShown,
  type OperationGroups,
  operationGroupsOf,
  shownOperationCountOf,
} from '#screens/catalogue/bands/operationBandPolicy.ts';
import {
  buttonSecondaryClass,
  buttonSecondaryDangerClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { useElementWidth } from '#screens/kit/conditions/useElementWidth.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { BandOperationButton } from './BandOperationButton.tsx';
import { BandOperationIcon } from './BandOperationIcon.tsx';
import { runFromMenu } from './runFromMenu.ts';

export type BandOperation = {
  /** Unique in the band. */
  readonly operationName: string;
  readonly label: string;
  readonly onPress: () => void;
  readonly unavailableReason?: string;
  readonly tone?: BandOperationTone;
  readonly mark?: BandOperationMark;
};

/** A link after the other operations. */
export type OtherOperationsEnding = {
  readonly label: string;
  readonly destinationPath: string;
  readonly mark?: BandOperationMark;
};

export type OperationBandInputs = {
  readonly operations: readonly BandOperation[];
  readonly bandLabel: string;
  readonly otherOperationsLabel: string;
  readonly otherOperationsTitle: string;
  readonly otherOperationsEnding?: OtherOperationsEnding;
};

/** The operations on what the seller has chosen: as many as fit, the others behind a button. */
export function OperationBand(inputs: OperationBandInputs) {
  const isPhoneWidth = useIsPhoneWidth();
  if (inputs.operations.length === 0) return null;
  return isPhoneWidth ? <PhoneBand {...inputs} /> : <WideBand {...inputs} />;
}

type BandGroups = OperationGroups<BandOperation> & { readonly hasOtherOperationsButton: boolean };

function bandGroupsOf(
  { operations, otherOperationsLabel, otherOperationsEnding }: OperationBandInputs,
  measured: { readonly operationAreaWidth: number | null; readonly isPhoneWidth: boolean },
): BandGroups {
  const hasOtherOperationsEnding = Boolean(otherOperationsEnding);
  const shownCount = shownOperationCountOf({
    ...measured,
    operationLabels: operations.map((operation) => operation.label),
    otherOperationsLabel,
    hasOtherOperationsEnding,
  });
  return {
    ...operationGroupsOf(operations, shownCount),
    hasOtherOperationsButton: isOtherOperationsButtonShown(
      operations.length,
      shownCount,
      hasOtherOperationsEnding,
    ),
  };
}

function WideBand(inputs: OperationBandInputs) {
  const band = useRef<HTMLFieldSetElement>(null);
  const groups = bandGroupsOf(inputs, {
    operationAreaWidth: useElementWidth(band),
    isPhoneWidth: false,
  });
  return (
    <fieldset
      ref={band}
      aria-label={inputs.bandLabel}
      data-operation-band=""
      className="relative flex min-w-0 flex-1 justify-end gap-2"
    >
      {groups.shownOperations.map((operation) => (
        <BandOperationButton
          key={operation.operationName}
          {...operation}
          className={cn(
            operation.tone === BandOperationTone.DANGER
              ? buttonSecondaryDangerClass
              : buttonSecondaryClass,
            buttonSizeClass.medium,
          )}
        />
      ))}
      {groups.hasOtherOperationsButton && (
        <OtherOperationsMenu {...inputs} {...groups} band={band} />
      )}
    </fieldset>
  );
}

function OtherOperationsMenu({
  band,
  plainOtherOperations,
  dangerOtherOperations,
  otherOperationsLabel,
  otherOperationsTitle,
  otherOperationsEnding,
}: OperationBandInputs & BandGroups & { readonly band: RefObject<HTMLElement | null> }) {
  const [isOpen, setIsOpen] = useState(false);
  const menuButton = useRef<HTMLButtonElement>(null);
  const menuId = useId();
  const close = () => setIsOpen(false);

  useEffect(() => {
    if (!isOpen) return;
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    document.addEventListener(
      'pointerdown',
      ({ target }) => {
        if (!(target instanceof Node && band.current?.contains(target))) setIsOpen(false);
      },
      options,
    );
    document.addEventListener(
      'keydown',
      ({ key }) => {
        if (key !== 'Escape') return;
        if (document.activeElement?.closest('[data-other-operations]')) {
          menuButton.current?.focus({ preventScroll: true });
        }
        setIsOpen(false);
      },
      options,
    );
    return () => listening.abort();
  }, [isOpen, band]);

  const lineOf = (operation: BandOperation) => (
    <BandOperationButton
      key={operation.operationName}
      {...operation}
      onPress={() => runFromMenu(close, menuButton.current, operation.onPress)}
      className={menuLineClass}
    />
  );
  return (
    <>
      <button
        ref={menuButton}
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? menuId : undefined}
        // The second click of a double click leaves it open.
        onClick={({ detail }) => setIsOpen(!isOpen || detail > 1)}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      >
        {otherOperationsLabel}
        <ChevronDownIcon aria-hidden="true" />
      </button>
      {isOpen && (
        <fieldset
          id={menuId}
          aria-label={otherOperationsTitle}
          data-other-operations=""
          className="absolute top-full right-0 z-menu mt-1 min-w-55 animate-appear rounded-xl border border-line bg-white p-1 shadow-md"
        >
          {plainOtherOperations.map(lineOf)}
          {plainOtherOperations.length > 0 && dangerOtherOperations.length > 0 && <Separator />}
          {dangerOtherOperations.map(lineOf)}
          {otherOperationsEnding && (
            <>
              {plainOtherOperations.length + dangerOtherOperations.length > 0 && <Separator />}
              <Ending ending={otherOperationsEnding} onFollow={close} className={menuLineClass} />
            </>
          )}
        </fieldset>
      )}
    </>
  );
}

function PhoneBand(inputs: OperationBandInputs) {
  const { otherOperationsLabel, otherOperationsTitle, otherOperationsEnding } = inputs;
  const groups = bandGroupsOf(inputs, { operationAreaWidth: null, isPhoneWidth: true });
  const [isOpen, setIsOpen] = useState(false);
  const menuButton = useRef<HTMLButtonElement>(null);
  const close = () => setIsOpen(false);
  return (
    <fieldset
      aria-label={inputs.bandLabel}
      data-operation-band=""
      className="grid w-full min-w-0 auto-cols-fr grid-flow-col"
    >
      {groups.shownOperations.map((operation) => (
        <BandOperationButton
          key={operation.operationName}
          {...operation}
          className={tileClass}
          markClassName="size-6"
        />
      ))}
      {groups.hasOtherOperationsButton && (
        <>
          <button
            ref={menuButton}
            type="button"
            aria-haspopup="dialog"
            aria-expanded={isOpen}
            onClick={() => setIsOpen(true)}
            className={tileClass}
          >
            <BandOperationIcon mark={BandOperationMark.MORE} className="size-6" />
            {otherOperationsLabel}
          </button>
          <ScreenWindow
            isOpen={isOpen}
            onOpenChange={setIsOpen}
            title={otherOperationsTitle}
            showsCloseMark
            centerWindowClassName="max-w-sm"
          >
            <div data-other-operations="" className="-mx-4">
              <div className="divide-y divide-line">
                {[...groups.plainOtherOperations, ...groups.dangerOtherOperations].map(
                  (operation) => (
                    <BandOperationButton
                      key={operation.operationName}
                      {...operation}
                      onPress={() => runFromMenu(close, menuButton.current, operation.onPress)}
                      className={windowLineClass}
                    />
                  ),
                )}
              </div>
              {otherOperationsEnding && (
                <div className="border-t-8 border-fill">
                  <Ending
                    ending={otherOperationsEnding}
                    onFollow={close}
                    className={windowLineClass}
                    markClassName="size-4.5 text-mark"
                  />
                </div>
              )}
            </div>
          </ScreenWindow>
        </>
      )}
    </fieldset>
  );
}

const lineClass = cn(
  'flex w-full items-center gap-2 text-left transition-colors duration-100 hover:bg-fill active:bg-pressed',
  focusRingInsideClass,
);
const menuLineClass = cn(lineClass, 'min-h-8.5 rounded-lg px-3 text-sm pointer-coarse:min-h-11');
const windowLineClass = cn(lineClass, 'min-h-12 px-4 text-base');
const tileClass = cn(
  'flex min-h-14 flex-col items-center justify-center gap-0.5 rounded-lg text-2xs whitespace-nowrap transition duration-100 hover:bg-fill motion-safe:active:scale-97',
  focusRingClass,
);

function Ending({
  ending: { label, destinationPath, mark },
  onFollow,
  className,
  markClassName,
}: {
  readonly ending: OtherOperationsEnding;
  readonly onFollow: () => void;
  readonly className: string;
  readonly markClassName?: string;
}) {
  return (
    <LinkConfirmingLeaving
      to={destinationPath}
      data-other-operations-ending=""
      onClick={onFollow}
      className={className}
    >
      {mark && markClassName && <BandOperationIcon mark={mark} className={markClassName} />}
      {label}
    </LinkConfirmingLeaving>
  );
}

function Separator() {
  return <hr className="my-1 border-line" />;
}
